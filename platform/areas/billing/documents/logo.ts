// The clinic's logo, if it is of a kind that PDF and Word files can hold: PNG or JPEG, but not WebP.
import type { Platform } from "../../../core/platform.ts";
import { findUpload } from "../../../core/uploads.ts";

export type Logo = { type: "png" | "jpg"; bytes: Buffer; width: number; height: number };

export function readLogo(platform: Platform, mediaId: string): Logo | null {
  const upload = findUpload(platform, mediaId);
  const type =
    upload?.contentType === "image/png" ? "png" : upload?.contentType === "image/jpeg" ? "jpg" : null;
  if (!upload || !type || platform.files.size(upload.key) === null) return null;
  const bytes = Buffer.from(platform.files.read(upload.key));
  const size = type === "png" ? pngSize(bytes) : jpegSize(bytes);
  return size && { type, bytes, ...size };
}

type Size = { width: number; height: number };

const pngSize = (bytes: Buffer): Size | null =>
  bytes.length < 24 ? null : { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };

/** Goes from segment to segment until the one that begins the picture. */
function jpegSize(bytes: Buffer): Size | null {
  let place = 2;
  while (place + 9 < bytes.length) {
    const mark = bytes.readUInt8(place + 1);
    const beginsPicture = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (beginsPicture) return { height: bytes.readUInt16BE(place + 5), width: bytes.readUInt16BE(place + 7) };
    place += 2 + bytes.readUInt16BE(place + 2);
  }
  return null;
}
