// Photos tell where and when they were taken and with which device, and some bring a second picture or a short film along.
// `cleanPicture` keeps only what makes the picture look as it does: the picture itself, its colours, and which way up it is.
// What it doesn't know is left out.
import { crc32 } from "node:zlib";
import { sniffMediaFormat } from "../../src/data/tables/sniff-media.ts";
import type { PICTURE_FORMATS } from "../../src/data/tables/upload-limits.ts";

/** Real pictures have far fewer. A file made of tiny ones would keep everybody waiting. */
const MAX_PARTS = 100_000;

/** Stands for a part that isn't kept, because these count too. */
const LEFT_OUT = Buffer.alloc(0);

/** What people are told of a file that is no picture, or only a part of one. */
export const DAMAGED_PICTURE = {
  messageEn: "This file can’t be opened as a picture. Choose another one.",
  messageAr: "تعذّر فتح هذا الملف كصورة. اختر ملفاً آخر.",
};

/**
 * Null for a damaged picture, and for a file that is none. Of a picture that breaks off the upper part can still be seen, so it
 * is kept unless `mustBeWhole`.
 */
export function cleanPicture(picture: Uint8Array, mustBeWhole = false): Buffer | null {
  const bytes = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  const format = sniffMediaFormat(bytes)?.format ?? "";
  if (!isKnown(format)) return null;
  // Longer only where the picture's end was missing.
  const clean = Buffer.alloc(bytes.length + 100);
  let length = 0;
  let parts = 0;
  try {
    for (const part of partsOf[format](bytes, mustBeWhole)) {
      if (++parts > MAX_PARTS) return null;
      clean.set(part, length);
      length += part.length;
    }
  } catch (error) {
    // The file ends too soon, or there is no picture in it.
    if (error instanceof RangeError) return null;
    throw error;
  }
  if (format === "webp") clean.writeUInt32LE(length - 8, 4);
  return clean.subarray(0, length);
}

type Parts = Generator<Uint8Array, void>;

const partsOf: Record<(typeof PICTURE_FORMATS)[number], typeof jpegParts> = {
  jpeg: jpegParts,
  png: pngParts,
  webp: webpParts,
};

const isKnown = (format: string): format is keyof typeof partsOf => Object.hasOwn(partsOf, format);

const noPicture = () => new RangeError("there is no picture in the file, or not all of it");

const startsWith = (bytes: Buffer, text: string) => bytes.toString("latin1", 0, text.length) === text;

const [PICTURE_DATA, LAST_OF_PICTURE, START, END] = [218, 223, 216, 217];

/** What is kept of the segments that programs add to a picture, by their marks and by how they begin. */
const ADDED: Record<number, [name: string, kept: (content: Buffer) => Uint8Array[]]> = {
  // A small picture may follow, which shows what somebody has cut off.
  224: ["JFIF\0", (content) => [content.subarray(0, 12), Buffer.of(0, 0)]],
  225: ["Exif\0", (content) => [content.subarray(0, 6), onlyOrientation(content.subarray(6))]],
  226: ["ICC_PROFILE\0", (content) => [content]],
  // Says how the colours are stored.
  238: ["Adobe", (content) => [content]],
};

/** A JPEG is a row of segments, each behind a mark. The picture's data follow some of them, up to the next mark. */
function* jpegParts(bytes: Buffer, mustBeWhole: boolean): Parts {
  yield Buffer.of(255, START);
  let hasPicture = false;
  let place = nextMark(bytes, 2);
  while (place + 4 <= bytes.length) {
    const mark = bytes.readUInt8(place + 1);
    const end = place + 2 + bytes.readUInt16BE(place + 2);
    if (mark < 192 || mark === START || mark === END || end > bytes.length) break;
    const next = nextMark(bytes, end);
    const content = bytes.subarray(place + 4, end);
    const [name, kept] = ADDED[mark] ?? [];
    if (mark === PICTURE_DATA) yield bytes.subarray(place, next);
    else if (mark <= LAST_OF_PICTURE) yield bytes.subarray(place, end);
    else if (name && kept && startsWith(content, name)) yield jpegSegment(mark, kept(content));
    else yield LEFT_OUT;
    hasPicture ||= mark === PICTURE_DATA;
    place = next;
  }
  const isWhole = bytes[place + 1] === END;
  if (!hasPicture || (mustBeWhole && !isWhole)) throw noPicture();
  yield Buffer.of(255, END);
}

/** The place of the next mark. Other bytes 255 belong to the picture's data, or fill up. */
function nextMark(bytes: Buffer, from: number): number {
  for (let place = from; place < bytes.length; place++) {
    if (bytes[place] !== 255) continue;
    const code = bytes[place + 1] ?? 0;
    if (code !== 0 && code !== 255 && (code < 208 || code > 215)) return place;
  }
  return bytes.length;
}

function jpegSegment(mark: number, content: Uint8Array[]): Buffer {
  const segment = Buffer.concat([Buffer.of(255, mark, 0, 0), ...content]);
  segment.writeUInt16BE(segment.length - 2, 2);
  return segment;
}

/** The picture, how its colours are meant, and how it moves. */
const PNG_CHUNKS = [
  ...["IHDR", "PLTE", "tRNS", "IDAT"],
  ...["cHRM", "gAMA", "iCCP", "sBIT", "sRGB", "cICP", "mDCV", "cLLI"],
  ...["acTL", "fcTL", "fdAT"],
];

function* pngParts(bytes: Buffer, mustBeWhole: boolean): Parts {
  yield bytes.subarray(0, 8);
  let hasPicture = false;
  let isWhole = false;
  for (let place = 8; place + 12 <= bytes.length; ) {
    const end = place + 12 + bytes.readUInt32BE(place);
    const type = bytes.toString("latin1", place + 4, place + 8);
    isWhole = type === "IEND";
    if (isWhole || end > bytes.length) break;
    if (PNG_CHUNKS.includes(type)) yield bytes.subarray(place, end);
    else if (type === "eXIf") yield pngChunk(type, onlyOrientation(bytes.subarray(place + 8, end - 4)));
    else yield LEFT_OUT;
    hasPicture ||= type === "IDAT";
    place = end;
  }
  if (!hasPicture || (mustBeWhole && !isWhole)) throw noPicture();
  yield pngChunk("IEND", Buffer.alloc(0));
}

function pngChunk(type: string, content: Uint8Array): Buffer {
  const chunk = Buffer.concat([Buffer.alloc(4), Buffer.from(type), content, Buffer.alloc(4)]);
  chunk.writeUInt32BE(content.length);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), chunk.length - 4);
  return chunk;
}

const WEBP_PICTURES = ["VP8 ", "VP8L", "ANMF"];
const WEBP_CHUNKS = [...WEBP_PICTURES, "ALPH", "ANIM", "ICCP"];

/** In the first byte of the head: there are notes about the picture, which may name places and people. */
const HAS_NOTES = 0x04;

/** The file's length, in its bytes 4 to 7, is set once it is known. */
function* webpParts(bytes: Buffer, mustBeWhole: boolean): Parts {
  yield bytes.subarray(0, 12);
  const wantedEnd = 8 + bytes.readUInt32LE(4);
  const fileEnd = Math.min(bytes.length, wantedEnd);
  let hasPicture = false;
  for (let place = 12; place + 8 <= fileEnd; ) {
    const length = bytes.readUInt32LE(place + 4);
    const end = place + 8 + length;
    const type = bytes.toString("latin1", place, place + 4);
    if (end > fileEnd) break;
    const content = bytes.subarray(place + 8, end);
    if (WEBP_CHUNKS.includes(type)) yield webpChunk(type, content);
    else if (type === "VP8X") {
      yield webpChunk(type, Buffer.of(content.readUInt8() & ~HAS_NOTES), content.subarray(1));
    } else if (type === "EXIF") {
      yield webpChunk(type, onlyOrientation(content.subarray(startsWith(content, "Exif\0") ? 6 : 0)));
    } else yield LEFT_OUT;
    hasPicture ||= WEBP_PICTURES.includes(type);
    place = end + (length % 2);
  }
  // Some programs leave out the last byte, which only fills up.
  const isWhole = bytes.length >= wantedEnd - 1;
  if (!hasPicture || (mustBeWhole && !isWhole)) throw noPicture();
}

function webpChunk(type: string, ...content: Uint8Array[]): Buffer {
  const length = content.reduce((sum, part) => sum + part.length, 0);
  const chunk = Buffer.concat([Buffer.from(type), Buffer.alloc(4), ...content, Buffer.alloc(length % 2)]);
  chunk.writeUInt32LE(length, 4);
  return chunk;
}

const ORIENTATION = 0x0112;

/** Exif data that say which way up the photo is, and nothing else. */
function onlyOrientation(exif: Buffer): Buffer {
  const orientation = readOrientation(exif);
  // One entry, a number of two bytes, and no further list.
  const only = Buffer.from("MM\0*\0\0\0\x08\0\x01\0\0\0\x03\0\0\0\x01\0\0\0\0\0\0\0\0", "latin1");
  only.writeUInt16BE(ORIENTATION, 10);
  only.writeUInt16BE(orientation, 18);
  return only;
}

/** Which way up a photo is, by its Exif data: 1 to 8. Most lie as they are seen, which is 1. */
export function readOrientation(exif: Buffer): number {
  const isLittle = startsWith(exif, "II");
  const short = (at: number) => (isLittle ? exif.readUInt16LE(at) : exif.readUInt16BE(at));
  try {
    const list = isLittle ? exif.readUInt32LE(4) : exif.readUInt32BE(4);
    for (let index = 0; index < short(list); index++) {
      const entry = list + 2 + 12 * index;
      const value = short(entry) === ORIENTATION && short(entry + 8);
      if (value && value <= 8) return value;
    }
  } catch {
    // The data end too soon.
  }
  return 1;
}
