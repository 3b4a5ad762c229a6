// Knows a file's format by its first bytes, whatever its name says: first the kind of file, then the format.
import { MAX_MEDIA_BYTES, MEDIA_FORMATS, type MediaFormat, type MediaKind } from "./media-formats.ts";

// A mark has one character for each byte.
const JPEG = "\xff\xd8\xff";
const PNG = "\x89PNG\r\n\x1a\n";
const GIF = ["GIF87a", "GIF89a"];
const TIFF = ["II*\0", "MM\0*"];
const JPEG_2000 = ["\0\0\0\x0cjP  \r\n\x87\n", "\xff\x4f\xff\x51"];
const WEBM = "\x1a\x45\xdf\xa3";

/**
 * `head` is the start of a file, as a rule its first `MAGIC_HEAD_BYTES`. QuickTime comes out as MP4: both are built
 * alike, and only the name tells them apart.
 */
export function sniffMediaFormat(head: Uint8Array): MediaFormat | null {
  const kind = kindOf(head);
  const name = kind && formatName(head, kind);
  return MEDIA_FORMATS.find(({ format }) => format === name) ?? null;
}

function kindOf(head: Uint8Array): MediaKind | null {
  if (has(head, 0, "%PDF-")) return "pdf";
  if (has(head, 0, JPEG, PNG, ...GIF) || isWebp(head) || isBitmap(head)) return "image";
  if (startsWithBox(head, "ftyp")) {
    if (has(head, 8, "avif", "avis")) return "image";
    return has(head, 8, "heic", "heix", "hevc", "mif1") ? "diagnostic" : "video";
  }
  if (startsWithBox(head, "wide", "mdat", "moov", "free", "skip") || has(head, 0, WEBM)) return "video";
  if (isDicom(head) || has(head, 0, ...TIFF, ...JPEG_2000)) return "diagnostic";
  return null;
}

function formatName(head: Uint8Array, kind: MediaKind): string {
  if (kind === "pdf") return "pdf";
  if (has(head, 0, JPEG)) return "jpeg";
  if (has(head, 0, PNG)) return "png";
  if (isWebp(head)) return "webp";
  if (has(head, 0, ...GIF)) return "gif";
  if (isBitmap(head)) return "bmp";
  if (kind === "image") return "avif";
  if (kind === "diagnostic" && startsWithBox(head, "ftyp")) return "heif";
  if (isDicom(head)) return "dicom";
  if (kind === "diagnostic") return has(head, 0, ...TIFF) ? "tiff" : "jp2";
  return has(head, 0, WEBM) ? "webm" : "mp4";
}

function has(head: Uint8Array, offset: number, ...marks: string[]): boolean {
  return marks.some((mark) => [...mark].every((char, i) => head[offset + i] === char.charCodeAt(0)));
}

const isWebp = (head: Uint8Array) => has(head, 0, "RIFF") && has(head, 8, "WEBP");

/** Texts may begin with "BM" too, so the numbers after it must make sense. */
function isBitmap(head: Uint8Array): boolean {
  if (head.length < 14 || !has(head, 0, "BM")) return false;
  const numbers = view(head);
  const fileSize = numbers.getUint32(2, true);
  const reserved = numbers.getUint32(6, true);
  const pixelsAt = numbers.getUint32(10, true);
  return (
    reserved === 0 &&
    pixelsAt >= 26 &&
    pixelsAt <= 4096 &&
    (fileSize === 0 || (fileSize >= pixelsAt && fileSize <= MAX_MEDIA_BYTES))
  );
}

/** MP4 and similar files are a row of boxes. Each begins with its size; 0 is "to the end", 1 "the size comes later". */
function startsWithBox(head: Uint8Array, ...names: string[]): boolean {
  if (!has(head, 4, ...names)) return false;
  const size = view(head).getUint32(0);
  return size === 0 || size === 1 || (size >= 8 && size <= MAX_MEDIA_BYTES);
}

const dicomValueTypes = new Set(
  "AE AS AT CS DA DS DT FD FL IS LO LT OB OD OF OW PN SH SL SQ SS ST TM UI UL UN US UT".split(" "),
);

/** Some devices leave out the 128 free bytes and the mark after them, and begin with the first data element. */
function isDicom(head: Uint8Array): boolean {
  if (has(head, 128, "DICM")) return true;
  if (head.length < 8) return false;
  const group = view(head).getUint16(0, true);
  const valueType = String.fromCharCode(...head.subarray(4, 6));
  return (group === 2 || group === 8) && dicomValueTypes.has(valueType);
}

function view(head: Uint8Array): DataView {
  return new DataView(head.buffer, head.byteOffset, head.byteLength);
}
