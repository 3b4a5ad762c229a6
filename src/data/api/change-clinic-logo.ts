// Replaces and removes the clinic's logo.
import { isApiNetworkError } from "../requests/api-fetch.ts";
import { putFile } from "../requests/put-file.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { LOGO_TYPES, SITE_IMAGE_MAX_BYTES } from "../tables/upload-limits.ts";
import { announceLogo, LOGO_PATH, logoUrlOf } from "./clinic-logo.ts";

export type ClinicLogoErrorCode = "type" | "size" | "denied" | "upload";

/** `refusal` is the body of the platform's answer, which may have words for people. */
export class ClinicLogoError extends Error {
  override readonly name = "ClinicLogoError";
  readonly code: ClinicLogoErrorCode;

  /**
   * Without a refusal, or with null for a body that couldn't be read, the error gets no `cause` at
   * all.
   */
  constructor(code: ClinicLogoErrorCode, message: string, refusal?: unknown) {
    super(message, refusal ? { cause: refusal } : undefined);
    this.code = code;
  }
}

/** The old logo stays until the last step. Throws a `ClinicLogoError`, or without a network an `ApiNetworkError`. */
export async function uploadClinicLogo(file: Blob): Promise<string | null> {
  if (!LOGO_TYPES.includes(file.type)) throw new ClinicLogoError("type", "unsupported type");
  // An empty file gets the same code as one over the limit. A file of exactly the limit passes.
  if (file.size < 1 || file.size > SITE_IMAGE_MAX_BYTES) throw new ClinicLogoError("size", "too large");

  // The order matters: signing gives the address to send the file to and the `mediaId` that the
  // commit names. Each step throws when it fails, so a commit is never sent for a file that didn't
  // arrive.
  const { url, mediaId } = await signUpload(file);
  await transfer(url, file);
  const committed = await sendJson("PUT", { mediaId });
  // The body is read before the status is judged, because a refusal's body goes along as the
  // error's `cause`.
  const answer = await committed.json().catch(() => null);
  if (!committed.ok) throw new ClinicLogoError("upload", `commit → ${committed.status}`, answer);

  const logoUrl = logoUrlOf(answer);
  // The page is told only after the commit has succeeded, and may be told null when the answer has
  // no logo.
  announceLogo(logoUrl);
  return logoUrl;
}

/** True when the logo was removed. */
export async function removeClinicLogo(): Promise<boolean> {
  // A request that fails without an answer counts as not removed, and the page isn't told.
  const response = await staffFetch(LOGO_PATH, { method: "DELETE" }).catch(() => null);
  if (!response?.ok) return false;
  announceLogo(null);
  return true;
}

async function signUpload(file: Blob): Promise<{ url: string; mediaId: string }> {
  const response = await sendJson("POST", { contentType: file.type, bytes: file.size });
  const signed = await response.json().catch(() => null);
  // A good status isn't enough: a 200 without `mediaId` fails here as "sign → 200", before
  // anything is uploaded.
  if (!response.ok || !signed?.url || !signed.mediaId) {
    throw new ClinicLogoError("upload", `sign → ${response.status}`);
  }
  return signed;
}

async function sendJson(method: "POST" | "PUT", body: object): Promise<Response> {
  const headers = { "content-type": "application/json" };
  const response = await staffFetch(LOGO_PATH, { method, headers, body: JSON.stringify(body) });
  // Signing and committing share this meaning of 403. Other statuses go back to the caller, which
  // names its own step in the message.
  if (response.status === 403) throw new ClinicLogoError("denied", "not an editor");
  return response;
}

async function transfer(url: string, file: Blob): Promise<void> {
  try {
    // The type is the one that was declared when signing.
    await putFile({ url, contentType: file.type }, file);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    // An answer that refuses the file keeps its message and cause. A broken connection is logged
    // and also becomes an "upload" error, unlike in the signing and commit steps, where the
    // network error passes through unchanged.
    if (!isApiNetworkError(error)) {
      throw new ClinicLogoError("upload", message, (error as Error).cause);
    }
    console.error("[clinic-logo] upload failed", error);
    throw new ClinicLogoError("upload", `PUT threw: ${message}`);
  }
}
