// Knows a file's format by its first bytes, whatever its name says.
import { MAX_MEDIA_BYTES, MEDIA_FORMATS, type MediaFormat } from "./media-formats.ts";

/**
 * `head` is the start of a file, as a rule its first `MAGIC_HEAD_BYTES`. QuickTime comes out as MP4: both are built
 * alike, and only the name tells them apart.
 */
export function sniffMediaFormat(head: Uint8Array): MediaFormat | null {
  const name = formatName(head);
  return MEDIA_FORMATS.find(({ format }) => format === name) ?? null;
}

function formatName(head: Uint8Array): string | null {
  /** A mark has one character for each byte. */
  const has = (offset: number, ...marks: string[]) =>
    marks.some((mark) => [...mark].every((char, i) => head[offset + i] === char.charCodeAt(0)));

  if (has(0, "%PDF-")) return "pdf";
  if (has(0, "\xff\xd8\xff")) return "jpeg";
  if (has(0, "\x89PNG\r\n\x1a\n")) return "png";
  if (has(0, "RIFF") && has(8, "WEBP")) return "webp";
  if (has(0, "GIF87a", "GIF89a")) return "gif";
  if (has(0, "BM") && hasBitmapHeader(head)) return "bmp";

  const inBoxes = startsWithBoxSize(head);
  if (inBoxes && has(4, "ftyp")) {
    if (has(8, "avif", "avis")) return "avif";
    if (has(8, "heic", "heix", "hevc", "mif1")) return "heif";
  }
  if (has(128, "DICM") || isBareDicom(head)) return "dicom";
  if (has(0, "II*\0", "MM\0*")) return "tiff";
  if (has(0, "\0\0\0\x0cjP  \r\n\x87\n", "\xff\x4f\xff\x51")) return "jp2";
  if (has(0, "\x1a\x45\xdf\xa3")) return "webm";
  if (inBoxes && has(4, "ftyp", "wide", "mdat", "moov", "free", "skip")) return "mp4";
  return null;
}

/** "BM" alone also begins many a text, so the numbers behind it have to make sense. */
function hasBitmapHeader(head: Uint8Array): boolean {
  if (head.length < 14) return false;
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

/** MP4 and its relatives are a row of boxes, each with its size first; 0 and 1 mean "to the end" and "see below". */
function startsWithBoxSize(head: Uint8Array): boolean {
  if (head.length < 8) return false;
  const size = view(head).getUint32(0);
  return size === 0 || size === 1 || (size >= 8 && size <= MAX_MEDIA_BYTES);
}

const dicomValueTypes = new Set(
  "AE AS AT CS DA DS DT FD FL IS LO LT OB OD OF OW PN SH SL SQ SS ST TM UI UL UN US UT".split(" "),
);

/** Some devices leave out the free bytes and the mark, and begin with the first data element. */
function isBareDicom(head: Uint8Array): boolean {
  if (head.length < 8) return false;
  const group = view(head).getUint16(0, true);
  const valueType = String.fromCharCode(...head.subarray(4, 6));
  return (group === 2 || group === 8) && dicomValueTypes.has(valueType);
}

function view(head: Uint8Array): DataView {
  return new DataView(head.buffer, head.byteOffset, head.byteLength);
}
