// Reads, replaces and removes the clinic's logo. Every change is announced by a window event, so that the header shows
// it at once.
import { isApiNetworkError } from "../requests/api-fetch.ts";
import { putFile } from "../requests/put-file.ts";
import { shareRead } from "../requests/shared-reads.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { PICTURE_TYPES, SITE_IMAGE_MAX_BYTES } from "../tables/upload-limits.ts";

/** `detail.url` is the new logo's address, null when there is none. */
export const CLINIC_LOGO_EVENT = "dc-clinic-logo-changed";

const LOGO_PATH = "/api/staff/clinic-logo";

export type ClinicLogoErrorCode = "type" | "size" | "denied" | "upload";

/** `refusal` is the body of the platform's answer, which may have words for people. */
export class ClinicLogoError extends Error {
  override readonly name = "ClinicLogoError";
  readonly code: ClinicLogoErrorCode;

  constructor(code: ClinicLogoErrorCode, message: string, refusal?: unknown) {
    super(message, refusal ? { cause: refusal } : undefined);
    this.code = code;
  }
}

/** Null when there is no logo, undefined when the server could not be asked. */
export const fetchClinicLogoUrl = (): Promise<string | null | undefined> =>
  shareRead(LOGO_PATH, readLogoUrl).catch(() => undefined);

/** For changes that are made elsewhere. When the server can't be asked, the logo that shows stays. */
export const announceStoredLogo = (): Promise<void> => readLogoUrl().then(announce, () => {});

async function readLogoUrl(): Promise<string | null> {
  const response = await staffFetch(LOGO_PATH, { cache: "no-store" });
  if (!response.ok) throw new Error(`${LOGO_PATH} → ${response.status}`);
  return logoUrlOf(await response.json());
}

/** The old logo stays until the last step. Throws a `ClinicLogoError`, or without a network an `ApiNetworkError`. */
export async function uploadClinicLogo(file: Blob): Promise<string | null> {
  if (!PICTURE_TYPES.includes(file.type)) throw new ClinicLogoError("type", "unsupported type");
  if (file.size < 1 || file.size > SITE_IMAGE_MAX_BYTES) throw new ClinicLogoError("size", "too large");

  const { url, mediaId } = await signUpload(file);
  await transfer(url, file);
  const committed = await sendJson("PUT", { mediaId });
  const answer = await committed.json().catch(() => null);
  if (!committed.ok) throw new ClinicLogoError("upload", `commit → ${committed.status}`, answer);

  const logoUrl = logoUrlOf(answer);
  announce(logoUrl);
  return logoUrl;
}

/** True when the logo was removed. */
export async function removeClinicLogo(): Promise<boolean> {
  const response = await staffFetch(LOGO_PATH, { method: "DELETE" }).catch(() => null);
  if (!response?.ok) return false;
  announce(null);
  return true;
}

async function signUpload(file: Blob): Promise<{ url: string; mediaId: string }> {
  const response = await sendJson("POST", { contentType: file.type, bytes: file.size });
  const signed = await response.json().catch(() => null);
  if (!response.ok || !signed?.url || !signed.mediaId) {
    throw new ClinicLogoError("upload", `sign → ${response.status}`);
  }
  return signed;
}

async function sendJson(method: "POST" | "PUT", body: object): Promise<Response> {
  const headers = { "content-type": "application/json" };
  const response = await staffFetch(LOGO_PATH, { method, headers, body: JSON.stringify(body) });
  if (response.status === 403) throw new ClinicLogoError("denied", "not an editor");
  return response;
}

async function transfer(url: string, file: Blob): Promise<void> {
  try {
    await putFile({ url, contentType: file.type }, file);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    if (!isApiNetworkError(error)) {
      throw new ClinicLogoError("upload", message, (error as Error).cause);
    }
    console.error("[clinic-logo] upload failed", error);
    throw new ClinicLogoError("upload", `PUT threw: ${message}`);
  }
}

function logoUrlOf(answer: { logoUrl?: unknown } | null): string | null {
  return typeof answer?.logoUrl === "string" ? answer.logoUrl : null;
}

function announce(url: string | null): void {
  window.dispatchEvent(new CustomEvent(CLINIC_LOGO_EVENT, { detail: { url } }));
}
