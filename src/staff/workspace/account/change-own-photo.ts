// Uploads and removes the signed-in person's photo. To upload one, the API signs an address in the storage, the file is
// sent there, and then the API is told that it has arrived. Until then the old photo stays.
import { isApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { putFile } from "../../../data/requests/put-file.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { PICTURE_TYPES, STAFF_PHOTO_MAX_BYTES } from "../../../data/tables/upload-limits.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { wordsOfRefusal } from "../words-of-refusal.ts";
import { PHOTO_PATH, photoUrlIn } from "./own-photo.ts";
import type { PhotoChange } from "./use-own-photo.ts";

export class AvatarUploadError extends Error {
  override readonly name = "AvatarUploadError";
  readonly code: "type" | "size" | "upload";

  constructor(code: AvatarUploadError["code"], message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}

/** Returns the new photo's address, or null when the server doesn't tell it. */
export async function uploadAvatarPhoto(file: File): Promise<string | null> {
  if (!PICTURE_TYPES.includes(file.type)) throw new AvatarUploadError("type", "unsupported type");
  if (file.size < 1 || file.size > STAFF_PHOTO_MAX_BYTES) throw new AvatarUploadError("size", "too large");

  const signed = await ask("sign", "POST", { contentType: file.type, bytes: file.size });
  const { url, key } = (await signed.json().catch(() => null)) ?? {};
  if (typeof url !== "string" || !url || typeof key !== "string" || !key) {
    throw new AvatarUploadError("upload", `sign → ${signed.status}`);
  }
  await transfer(url, file);
  return photoUrlIn(await ask("commit", "PUT", { key }));
}

async function ask(step: string, method: string, body: object): Promise<Response> {
  const headers = { "content-type": "application/json" };
  const init = { method, headers, body: JSON.stringify(body) };
  const response = await staffFetch(PHOTO_PATH, init).catch((error) => {
    throw new AvatarUploadError("upload", `${step} → ${error.message}`);
  });
  if (!response.ok) throw new AvatarUploadError("upload", `${step} → ${response.status}`);
  return response;
}

async function transfer(url: string, file: File): Promise<void> {
  try {
    await putFile({ url, contentType: file.type }, file);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    if (!isApiNetworkError(error)) {
      // The refusal's body alone: it has words for people, and never the address.
      const { cause } = error instanceof Error ? error : {};
      throw new AvatarUploadError("upload", message, { cause });
    }
    console.error("[uploadAvatarPhoto] PUT threw (network/CORS?):", message);
    throw new AvatarUploadError("upload", `PUT threw: ${message}`);
  }
}

/** Returns whether the photo was removed. */
export async function removeAvatarPhoto(): Promise<boolean> {
  try {
    return (await staffFetch(PHOTO_PATH, { method: "DELETE" })).ok;
  } catch {
    return false;
  }
}

const FAILURES: Record<AvatarUploadError["code"], keyof StaffTexts & `photo${string}`> = {
  type: "photoTypeError",
  size: "photoSizeError",
  upload: "photoFailed",
};

/** Says how it went, and so does `removePhoto`. */
export const uploadPhoto =
  (file: File): PhotoChange =>
  async ({ t, lang, showToast, showFailure }, show) => {
    try {
      show(await uploadAvatarPhoto(file));
      showToast(t.photoUpdated);
    } catch (error) {
      const text = t[error instanceof AvatarUploadError ? FAILURES[error.code] : "photoFailed"];
      showFailure(wordsOfRefusal(error, lang) ?? text);
    }
  };

export const removePhoto: PhotoChange = async ({ t, showToast, showFailure }, show) => {
  const isGone = await removeAvatarPhoto();
  if (isGone) show(null);
  if (isGone) showToast(t.photoRemoved);
  else showFailure(t.photoFailed);
};
