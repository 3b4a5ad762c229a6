import { expect, test } from "vitest";
import { sniffMediaFormat } from "./sniff-media.ts";

const preamble = "\0".repeat(128);
const bitmap = (fileSize: string) => `BM${fileSize}\0\0\0\0\x36\0\0\0`;

test.each([
  ["%PDF-1.7", "pdf"],
  ["\xff\xd8\xff\xe0", "jpeg"],
  ["\x89PNG\r\n\x1a\n", "png"],
  ["RIFF\x24\0\0\0WEBPVP8 ", "webp"],
  ["GIF89a", "gif"],
  [bitmap("\x40\0\0\0"), "bmp"],
  ["\0\0\0\x20ftypavif", "avif"],
  ["\0\0\0\x18ftypheic", "heif"],
  [`${preamble}DICM`, "dicom"],
  // The free bytes may hold the marks of another format.
  [`II*\0${preamble.slice(4)}DICM`, "dicom"],
  [`\0\0\0\x08skip${preamble.slice(8)}DICM`, "dicom"],
  ["\x08\0\x05\0CS\x0a\0ISO_IR 100", "dicom"],
  ["II*\0\x08\0\0\0", "tiff"],
  ["MM\0*\0\0\0\x08", "tiff"],
  ["\0\0\0\x0cjP  \r\n\x87\n", "jp2"],
  ["\xff\x4f\xff\x51", "jp2"],
  ["\x1a\x45\xdf\xa3", "webm"],
  ["\0\0\0\x20ftypisom", "mp4"],
  ["\0\0\0\x14ftypqt  ", "mp4"],
  ["\0\0\0\x01mdat", "mp4"],
  ["\x05\0\0\0moov", "mp4"],

  ["", null],
  ["\xff\xd8", null],
  ["RIFF\x24\0\0\0WAVEfmt ", null],
  ["BMW service book", null],
  // The file would end before its own picture begins.
  [bitmap("\x35\0\0\0"), null],
  [preamble, null],
  // Boxes of 7 bytes and of more than 80 MiB.
  ["\0\0\0\x07ftypisom", null],
  ["\x05\0\0\x01ftypisom", null],
  ["<!doctype html>", null],
])("%j is %s", (start, format) => {
  // A view into a bigger buffer, as a reader may hand out.
  const bytes = Uint8Array.from(`??${start}`, (char) => char.charCodeAt(0)).subarray(2);
  expect(sniffMediaFormat(bytes)?.format ?? null).toBe(format);
});
