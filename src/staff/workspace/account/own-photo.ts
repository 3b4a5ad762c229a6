// The signed-in person's photo. To upload one, the API signs an address in the storage, the file is sent there, and
// then the API is told that it has arrived. Until then the old photo stays.
import { isApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { putFile } from "../../../data/requests/put-file.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { PICTURE_TYPES, STAFF_PHOTO_MAX_BYTES } from "../../../data/tables/upload-limits.ts";

const PATH = "/api/staff/avatar";

export class AvatarUploadError extends Error {
  override readonly name = "AvatarUploadError";
  readonly code: "type" | "size" | "upload";

  constructor(code: AvatarUploadError["code"], message: string) {
    super(message);
    this.code = code;
  }
}

type Answer = { url?: unknown; key?: unknown };

/** Returns the new photo's address, or null when the server doesn't tell it. */
export async function uploadAvatarPhoto(file: File): Promise<string | null> {
  if (!PICTURE_TYPES.includes(file.type)) throw new AvatarUploadError("type", "unsupported type");
  if (file.size < 1 || file.size > STAFF_PHOTO_MAX_BYTES) throw new AvatarUploadError("size", "too large");

  const signed = await ask("sign", "POST", { contentType: file.type, bytes: file.size });
  const { url, key } = signed.answer;
  if (typeof url !== "string" || !url || typeof key !== "string" || !key) {
    throw new AvatarUploadError("upload", `sign → ${signed.status}`);
  }
  await transfer(url, file);
  const committed = await ask("commit", "PUT", { key });
  return textOrNull(committed.answer.url);
}

async function ask(step: string, method: string, body: object): Promise<{ status: number; answer: Answer }> {
  const headers = { "content-type": "application/json" };
  const response = await staffFetch(PATH, { method, headers, body: JSON.stringify(body) }).catch((error) => {
    throw new AvatarUploadError("upload", `${step} → ${error.message}`);
  });
  if (!response.ok) throw new AvatarUploadError("upload", `${step} → ${response.status}`);
  return { status: response.status, answer: await readFields(response) };
}

async function transfer(url: string, file: File): Promise<void> {
  try {
    await putFile({ url, contentType: file.type }, file);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    if (!isApiNetworkError(error)) throw new AvatarUploadError("upload", message);
    console.error("[uploadAvatarPhoto] PUT threw (network/CORS?):", message);
    throw new AvatarUploadError("upload", `PUT threw: ${message}`);
  }
}

/** Null when there is no photo or the request fails. */
export async function fetchAvatarUrl(): Promise<string | null> {
  try {
    const response = await staffFetch(PATH, { cache: "no-store" });
    return response.ok ? textOrNull((await readFields(response)).url) : null;
  } catch {
    return null;
  }
}

/** Returns whether the photo was removed. */
export async function removeAvatarPhoto(): Promise<boolean> {
  try {
    return (await staffFetch(PATH, { method: "DELETE" })).ok;
  } catch {
    return false;
  }
}

const readFields = async (response: Response): Promise<Answer> =>
  (await response.json().catch(() => null)) ?? {};

const textOrNull = (value: unknown): string | null => (typeof value === "string" && value ? value : null);
