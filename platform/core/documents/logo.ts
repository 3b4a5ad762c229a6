// The clinic's logo, if PDF and Word files can hold it: they know PNG and JPEG, but not WebP.
import { sniffMediaFormat } from "../../../src/data/tables/sniff-media.ts";
import { MEBIBYTE } from "../file-kinds.ts";
import type { Platform } from "../platform.ts";
import { findUpload } from "../uploads.ts";

export type Logo = { type: "png" | "jpg"; bytes: Uint8Array; width: number; height: number };

/** A larger one would make every invoice too large to be sent to a patient. */
const MAX_BYTES = 3 * MEBIBYTE;
/** A small file can hold a picture that fills the memory when it is unpacked. */
const MAX_PIXELS = 25_000_000;

/** Null when there is none that can be used. Many a picture is of another format than its name says. */
export function readLogo(platform: Platform, mediaId: string): Logo | null {
  const upload = findUpload(platform, mediaId);
  const size = upload && platform.files.size(upload.key);
  if (!upload || !size || size > MAX_BYTES) return null;
  const bytes = Buffer.from(platform.files.read(upload.key));
  const format = sniffMediaFormat(bytes)?.format;
  const measures = format === "png" ? pngMeasures(bytes) : format === "jpeg" ? jpegMeasures(bytes) : null;
  if (!measures || measures.width * measures.height > MAX_PIXELS) return null;
  return { type: format === "png" ? "png" : "jpg", bytes, ...measures };
}

type Measures = { width: number; height: number };

const pngMeasures = (bytes: Buffer): Measures | null =>
  bytes.length < 24 ? null : { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };

/** Goes from segment to segment until the one that begins the picture. */
function jpegMeasures(bytes: Buffer): Measures | null {
  let place = 2;
  while (place + 9 < bytes.length) {
    const mark = bytes.readUInt8(place + 1);
    const beginsPicture = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (beginsPicture) return { height: bytes.readUInt16BE(place + 5), width: bytes.readUInt16BE(place + 7) };
    place += 2 + bytes.readUInt16BE(place + 2);
  }
  return null;
}
