// The format and the size of a picture, and which way up it is, read from its first bytes, before anything unpacks it. Many a
// picture is of another format than its name says.
import { sniffMediaFormat } from "../../../src/data/tables/sniff-media.ts";
import { readOrientation } from "../clean-picture.ts";

/** In pixels. */
export type Size = { width: number; height: number };

/** A small file can hold a picture that fills the memory when it is unpacked. */
const MAX_PIXELS = 25_000_000;

const SIZES = {
  png: (bytes: Buffer): Size => ({ width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }),
  jpeg: jpegSize,
  webp: webpSize,
  gif: (bytes: Buffer): Size => ({ width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) }),
  bmp: (bytes: Buffer): Size => ({ width: bytes.readInt32LE(18), height: Math.abs(bytes.readInt32LE(22)) }),
};

type PictureFormat = keyof typeof SIZES;

type Head = Size & { format: PictureFormat };

/** Null for a picture that is damaged, too large, or of another format. */
export function pictureHead(bytes: Buffer): Head | null {
  const head = headOf(bytes);
  return head && !isTooLarge(head) ? head : null;
}

/** Whether only its size keeps a picture from being used. */
export function hasTooManyPixels(bytes: Buffer): boolean {
  const head = headOf(bytes);
  return head !== null && isTooLarge(head);
}

const isTooLarge = ({ width, height }: Size) => width * height > MAX_PIXELS;

/** Browsers unpack the whole picture, and a larger one ends those of many phones. */
const MOST_SHOWN_PIXELS = 100_000_000;

export function isTooLargeToShow(bytes: Buffer): boolean {
  const sizes = [headOf(bytes) ?? [], otherSizes(bytes)].flat();
  return sizes.some(({ width, height }) => width * height > MOST_SHOWN_PIXELS);
}

/** Of pictures that papers can't have, but browsers show: AVIF and moving WebP. */
function otherSizes(bytes: Buffer): Size[] {
  const sizes: Size[] = [];
  if (bytes.toString("latin1", 8, 16) === "WEBPVP8X" && bytes.length >= 30)
    sizes.push({ width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 });
  const mark = "\0\0\0\x14ispe";
  for (let at = bytes.indexOf(mark, 0, "latin1"); at >= 0; at = bytes.indexOf(mark, at + 1, "latin1"))
    if (at + 20 <= bytes.length)
      sizes.push({ width: bytes.readUInt32BE(at + 12), height: bytes.readUInt32BE(at + 16) });
  return sizes;
}

function headOf(bytes: Buffer): Head | null {
  const format = sniffMediaFormat(bytes)?.format ?? "";
  if (!isReadable(format)) return null;
  try {
    const size = SIZES[format](bytes);
    return size && { format, ...size };
  } catch {
    return null; // the file ends too soon
  }
}

const isReadable = (format: string): format is PictureFormat => Object.hasOwn(SIZES, format);

/** Goes from segment to segment until the one that begins the picture. Each begins with one byte 255 or several. */
function jpegSize(bytes: Buffer): Size | null {
  let place = 2;
  while (place + 9 < bytes.length && bytes[place] === 0xff) {
    const mark = bytes.readUInt8(place + 1);
    if (mark === 0xff) {
      place += 1;
      continue;
    }
    const beginsPicture = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (beginsPicture) return { height: bytes.readUInt16BE(place + 5), width: bytes.readUInt16BE(place + 7) };
    place += 2 + bytes.readUInt16BE(place + 2);
  }
  return null;
}

/**
 * Other parts can come before the picture, such as one with the size of all. What unpacks the picture goes by its own size,
 * which may be another. Moving pictures are not read.
 */
function webpSize(bytes: Buffer): Size | null {
  for (let place = 12; ; ) {
    switch (bytes.toString("latin1", place, place + 4)) {
      case "VP8 ":
        return {
          width: bytes.readUInt16LE(place + 14) & 0x3fff,
          height: bytes.readUInt16LE(place + 16) & 0x3fff,
        };
      case "VP8L": {
        const bits = bytes.readUInt32LE(place + 9);
        return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
      }
      case "ANMF":
        return null;
    }
    const length = bytes.readUInt32LE(place + 4);
    place += 8 + length + (length % 2);
  }
}

/** Phones store a photo as the camera was held, and with it a number that says how to turn it: degrees clockwise. */
const TURNS: Partial<Record<number, number>> = { 3: 180, 6: 90, 8: 270 };

/** Only for photos. Other pictures lie as they are seen. */
export function turnOf(picture: Buffer): number {
  if (sniffMediaFormat(picture)?.format !== "jpeg") return 0;
  const start = picture.subarray(0, 65_536).indexOf("Exif\0\0", 0, "latin1") + 6;
  return start < 6 ? 0 : (TURNS[readOrientation(picture.subarray(start))] ?? 0);
}
