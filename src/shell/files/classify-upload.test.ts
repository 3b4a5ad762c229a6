/*
 * Checks what a picked file is taken for, why it is refused and how it would be sent. Files are
 * built from a name, some leading bytes and a browser type, then run through the real
 * classification. The sending plan is tested on those results, not on handmade ones.
 */
import { expect, test } from "vitest";
import { classifyUpload, guessDiagnostic, resolveForLane } from "./classify-upload.ts";

const JPEG = "\xff\xd8\xff\xe0";
const PNG = "\x89PNG\r\n\x1a\n";
const MP4 = "\0\0\0\x20ftypisom";

/**
 * Each character of `start` becomes one byte, so its codes must stay below 256. The rest up to
 * `size` is zeros, and a `size` shorter than `start` would throw.
 */
const pick = (name: string, start: string, type = "", size = start.length) => {
  const bytes = new Uint8Array(size);
  bytes.set(Uint8Array.from(start, (char) => char.charCodeAt(0)));
  return classifyUpload(new File([bytes], name, { type }));
};

// The name's ending is kept only if the detected format has it: `x.jpg` with PNG bytes becomes
// `png`. Among videos the name wins, then the browser's type, then the bytes.
test.each([
  ["x.JPG", JPEG, "", "image", "image/jpeg", "jpg"],
  ["x.jpeg", JPEG, "", "image", "image/jpeg", "jpeg"],
  ["x.jpg", PNG, "image/jpeg", "image", "image/png", "png"],
  ["photo", PNG, "", "image", "image/png", "png"],
  ["scan.img", "\x01\x02", "", "attachment", "application/octet-stream", "img"],
  ["scan.img", JPEG, "", "image", "image/jpeg", "jpg"],
  ["clip.mov", MP4, "video/mp4", "video", "video/quicktime", "mov"],
  ["clip.mp4", MP4, "video/quicktime", "video", "video/mp4", "mp4"],
  ["clip", MP4, "video/quicktime", "video", "video/quicktime", "mov"],
  ["clip", MP4, "", "video", "video/mp4", "mp4"],
])("%s that begins with %j and says %j is taken as %s", async (name, start, type, kind, contentType, ext) => {
  expect(await pick(name, start, type)).toMatchObject({ kind, contentType, ext, refusal: null });
});

// The label has an arrow only when the bytes are recognised as another kind. The empty `scan.raw`
// must be refused before its name is believed, or it would pass as raw image data.
test.each([
  ["x.jpg", "%PDF-1.7", "bytes-mismatch", "JPEG → PDF"],
  ["clip.mp4", PNG, "bytes-mismatch", "MP4 → PNG"],
  ["x.pdf", "<!doctype html>", "bytes-mismatch", "PDF"],
  ["notes.txt", "hello", "unknown-format", ".txt"],
  ["notes", "hello", "unknown-format", ""],
  ["x.jpg", "", "unreadable", "JPEG"],
  ["scan.raw", "", "unreadable", "raw image data"],
])("%s that begins with %j is refused", async (name, start, refusal, label) => {
  expect(await pick(name, start, "image/jpeg")).toMatchObject({ kind: null, maxBytes: 0, refusal, label });
});

test("a file that the device can't read any more is refused, not thrown", async () => {
  const gone = new File([JPEG], "x.jpg");
  gone.slice = () => {
    throw new DOMException("gone", "NotReadableError");
  };
  expect(await classifyUpload(gone)).toMatchObject({ refusal: "unreadable", label: "JPEG" });
});

// A file that is too large still reports its kind's limit, such as 10 × 1024² = 10485760 bytes for
// the PDF, while a format refusal reports 0.
test.each([
  ["x.jpg", JPEG, 20],
  ["x.pdf", "%PDF-1.7", 10],
  ["x.dcm", `${"\0".repeat(128)}DICM`, 80],
])("%s may have its kind's size, and not one byte more", async (name, start, megabytes) => {
  const limit = megabytes * 1024 ** 2;
  expect(await pick(name, start, "", limit)).toMatchObject({ refusal: null, maxBytes: limit });
  expect(await pick(name, start, "", limit + 1)).toMatchObject({ refusal: "too-large", maxBytes: limit });
});

test("only a photo is made smaller, what else was picked goes as it is", async () => {
  const photo = await pick("x.jpeg", JPEG);
  const asItIs = { reEncode: false, kind: "image", contentType: "image/jpeg", ext: "jpeg" };
  expect(resolveForLane(photo, "general")).toEqual({
    reEncode: true,
    kind: "image",
    contentType: "image/webp",
    ext: "webp",
  });
  expect(resolveForLane(photo, "diagnostic")).toEqual(asItIs);
  expect(resolveForLane(photo, null)).toEqual(asItIs);
  for (const other of [await pick("x.pdf", "%PDF-"), await pick("turns.gif", "GIF89a")]) {
    expect(resolveForLane(other, "general")).toMatchObject({ reEncode: false });
  }
});

// An underscore counts as a word character, so `pano_opg` has no word boundary before `opg`, while
// `PA_12` starts at one and matches.
test.each([
  ...["OPG.jpg", "panoramic.jpg", "PA_12.jpg", "bw-left.png", "X_Ray.png", "xray3.png", "Diagnosis.png"].map(
    (name) => [name, true] as const,
  ),
  ...["smile.jpg", "pano_opg.jpg", "my_ceph.png", "spa.jpg", ""].map((name) => [name, false] as const),
])("%s looks like a radiograph's name: %s", (name, expected) => {
  expect(guessDiagnostic(name)).toBe(expected);
});
