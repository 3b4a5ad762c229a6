// The clinic's logo, if PDF and Word files can hold it: they know PNG and JPEG, but not WebP.
import { MEBIBYTE } from "../file-kinds.ts";
import type { Platform } from "../platform.ts";
import { findUpload } from "../uploads.ts";
import { pictureHead, type Size } from "./picture-size.ts";

export type Logo = Size & { type: "png" | "jpg"; bytes: Uint8Array };

/** A larger one would make every invoice too large to be sent to a patient. */
const MAX_BYTES = 3 * MEBIBYTE;

/** Null when there is none that can be used. */
export function readLogo(platform: Platform, mediaId: string): Logo | null {
  const upload = findUpload(platform, mediaId);
  const size = upload && platform.files.size(upload.key);
  if (!upload || !size || size > MAX_BYTES) return null;
  const bytes = Buffer.from(platform.files.read(upload.key));
  const { format, width, height } = pictureHead(bytes) ?? {};
  if ((format !== "png" && format !== "jpeg") || !width || !height) return null;
  return { type: format === "png" ? "png" : "jpg", bytes, width, height };
}
