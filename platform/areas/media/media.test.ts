/*
 * Takes patients' files through their whole life over the staff's addresses: asking for an upload
 * address, sending bytes, recording, downloading, captioning, sharing, reordering and removing.
 * The helpers of openFiles keep the order that the server demands, as record needs the key that
 * upload answers once the bytes have arrived. Uploaded bytes are only the beginnings of files,
 * since the server judges a format by these. Where the way in doesn't matter, putPhoto puts a
 * record there directly.
 */
import { expect, test } from "vitest";
import type { MediaItem } from "../../../src/data/records/media.ts";
import { openClinic } from "../../clinic-fixture.ts";
import type { PlatformSettings } from "../../core/platform.ts";
import { putPatient, putPhoto } from "../../records-fixture.ts";

/**
 * One byte for each character, so the text may hold codes up to 255 only; higher ones would wrap
 * around.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (char) => char.charCodeAt(0));
/**
 * These are 16 bytes, the size that a later test announces for a WebP file.
 */
const webp = bytesOf("RIFF\x04\0\0\0WEBPVP8 ");
const webm = bytesOf("\x1a\x45\xdf\xa3video");
const sign = "/api/staff/media/sign-upload";

/**
 * The settings replace the platform's own for one test, such as a small quota or no file storage.
 */
function openFiles(settings: Partial<PlatformSettings> = {}) {
  const clinic = openClinic(settings);
  const patientId = putPatient(clinic.platform);
  const reception = clinic.as("reception");
  /** Answers the key. */
  const upload = async (contentType: string, bytes: Uint8Array, ext = "", lane: string | null = null) => {
    const request = { filename: "x", contentType, patientId, lane, bytes: bytes.length, ext };
    const target = (await reception("POST", sign, request)).body;
    expect(target).toMatchObject({ lane, live: true, key: expect.stringMatching(/^clinic\//) });
    // The bytes are sent under the type that the server answered, which can differ from the one
    // asked for: image/jpg is stored as image/jpeg.
    const sent = await clinic.ask("PUT", target.url, bytes, { "content-type": target.contentType });
    expect(sent.status).toBe(200);
    return target.key as string;
  };
  // The answer's status is not looked at, so tests that expect a refusal send the request
  // themselves.
  const record = async (key: string, more: object = {}): Promise<MediaItem> =>
    (await reception("POST", "/api/staff/media", { key, patientId, ...more })).body;
  const list = async (): Promise<MediaItem[]> =>
    (await reception("GET", `/api/staff/patients/${patientId}/media`)).body;
  return { ...clinic, patientId, reception, upload, record, list };
}

// The columns are the type sent, the extension, the content, then the kind and type expected in
// the record, and the extension of the saved file. The last is null for a picture, which browsers
// show instead of saving. An empty extension becomes the usual one for the type, TIFF is put in
// lower case, and hdr is kept because the general type says nothing about the format.
test.each([
  ["image/jpg", "jpg", "\xff\xd8\xffphoto", "image", "image/jpeg", null],
  ["application/pdf", "", "%PDF-1.7", "pdf", "application/pdf", "pdf"],
  ["image/x-tiff", "TIFF", "II*\0scan", "diagnostic", "image/tiff", "tiff"],
  ["application/octet-stream", "hdr", "size 4", "attachment", "application/octet-stream", "hdr"],
])(
  "a file sent as %s is stored with its real type and size",
  async (sent, ext, text, type, stored, saved) => {
    const { as, upload, record, list } = openFiles();
    const bytes = bytesOf(text);
    const key = await upload(sent, bytes, ext);
    // The sender's size and type are not trusted.
    const item = await record(key, {
      type: "video",
      bytes: 1,
      previewUrl: "blob:x",
      contentType: "text/html",
    });
    expect(item).toMatchObject({ key, type, status: "ready", bytes: bytes.length, contentType: stored });
    expect(item).toMatchObject({ sharedToPatient: false, caption: "", posterUrl: null, segments: null });
    // Clients get the file's key, while the name of the stored upload stays on the server.
    expect(Object.keys(item)).not.toContain("uploadKey");
    expect(await list()).toEqual([item]);
    // Recording the same key again answers the first record, so a client may repeat a request
    // whose answer was lost.
    expect(await record(key)).toEqual(item);

    // The query names no part, so the whole file is sent and the rest of the query has no effect.
    const file = await as("dentist")("GET", `${item.thumbnailUrl}?retry=1`);
    expect([file.status, file.headers.get("content-type")]).toEqual([200, stored]);
    // A missing header reads as null, which is also what this expression gives when nothing is to
    // be saved.
    expect(file.headers.get("content-disposition")).toBe(
      saved && `attachment; filename="file-2025-03-09.${saved}"`,
    );
    expect((await as("secondOwner")("GET", item.thumbnailUrl as string)).status).toBe(404);
  },
);

test("a document is named after the date at the clinic", async () => {
  const { platform, patientId, reception } = openFiles();
  // Half past midnight in Baghdad.
  const report = putPhoto(platform, patientId, { type: "pdf", createdAt: "2025-03-08T21:30:00.000Z" });
  const { headers } = await reception("GET", `/api/staff/media/${report}/file`);
  // 21:30 UTC on 8 March is 00:30 on 9 March at the clinic, three hours ahead. The ending is taken
  // from the record's key, not from its type, hence jpg for a pdf.
  expect(headers.get("content-disposition")).toBe('attachment; filename="file-2025-03-09.jpg"');
});

const MIB = 1024 * 1024;

// Each row changes one good request or the settings, then gives the status and the part of the
// body that matters. Sizes are one byte over their limit. The type with a parameter must still
// count as a photo, or it would get the general limit instead of 20 MiB. The full clinic has room
// for 11 bytes and is asked for 12.
test.each<[string, object, Partial<PlatformSettings>, number, object]>([
  ["a photo over 20 MiB", { bytes: 20 * MIB + 1 }, {}, 413, { maxBytes: 20 * MIB }],
  ["one with a longer type", { contentType: "image/png; x=1", bytes: 20 * MIB + 1 }, {}, 413, {}],
  ["a report over 10 MiB", { contentType: "application/pdf", bytes: 10 * MIB + 1 }, {}, 413, {}],
  ["a video over 80 MiB", { contentType: "video/mp4", bytes: 80 * MIB + 1 }, {}, 413, {}],
  ["a web page", { contentType: "text/html" }, {}, 415, {}],
  ["a server without storage", {}, { fileStorage: false }, 501, {}],
  ["a full clinic", {}, { storageQuotaBytes: 11 }, 507, { usedBytes: 0, quotaBytes: 11 }],
  ["an unknown patient", { patientId: "pending:1" }, {}, 404, {}],
])("no upload address for %s", async (_name, changes, settings, status, body) => {
  const { reception, patientId } = openFiles(settings);
  const request = { filename: "x", contentType: "image/png", patientId, lane: null, bytes: 12, ext: "png" };
  expect(await reception("POST", sign, { ...request, ...changes })).toMatchObject({ status, body });
});

test("a file is recorded only when it has arrived, and only for the patient for whom it was sent", async () => {
  const { platform, reception, as, patientId, upload } = openFiles();
  const waiting = { contentType: "image/webp", patientId, bytes: 16 };
  const { key } = (await reception("POST", sign, waiting)).body;
  const arrived = await upload("image/webp", webp);
  const otherPatient = putPatient(platform);
  // In turn: a key whose bytes never came, no key at all, and an upload that was meant for another
  // patient. All get the same error.
  for (const body of [{ key, patientId }, { patientId }, { key: arrived, patientId: otherPatient }]) {
    expect(await reception("POST", "/api/staff/media", body)).toMatchObject({
      status: 400,
      body: { error: "unknown_upload" },
    });
  }
  // The patient is looked up before the key, so another clinic gets 404 and learns nothing about
  // the upload.
  const foreign = await as("secondOwner")("POST", "/api/staff/media", { key: arrived, patientId });
  expect(foreign.status).toBe(404);
});

/** How a picture of each type begins: with what it is, and how many pixels it has. */
const firstBytes = (width: number, height: number) => {
  // PNG keeps width and height as four bytes each, highest byte first, from bytes 16 and 20.
  const png = Buffer.from("89504e470d0a1a0a0000000d49484452000000000000000008060000", "hex");
  png.writeUInt32BE(width, 16);
  png.writeUInt32BE(height, 20);
  const movingWebp = Buffer.from("RIFF\x32\0\0\0WEBPVP8X\x0a\0\0\0\x02\0\0\0wwwhhhANMF\0\0\0\0", "latin1");
  // This form of WebP stores each side less one in three bytes, lowest byte first, so 10,000 is
  // written as 9,999.
  movingWebp.writeUIntLE(width - 1, 24, 3);
  movingWebp.writeUIntLE(height - 1, 27, 3);
  const avif = Buffer.from("\0\0\0\x10ftypavif\0\0\0\0\0\0\0\x14ispe\0\0\0\0wwwwhhhh", "latin1");
  // The sides replace the letters w and h, which begin at bytes 28 and 32.
  avif.writeUInt32BE(width, 28);
  avif.writeUInt32BE(height, 32);
  return { "image/png": png, "image/webp": movingWebp, "image/avif": avif };
};

test.each(["image/png", "image/webp", "image/avif"] as const)(
  "a picture of type %s with more than 100 megapixels is refused, because it would end many a phone's browser",
  async (contentType) => {
    const { reception, patientId, upload } = openFiles();
    const record = async (width: number) => {
      // Upload passes for both widths, as its own checks show; the refusal comes only when the
      // file is recorded.
      const key = await upload(contentType, firstBytes(width, 10_000)[contentType]);
      return reception("POST", "/api/staff/media", { key, patientId });
    };
    // 10,000 by 10,000 is exactly 100 megapixels and still allowed. One more column makes
    // 100,010,000 pixels.
    expect((await record(10_000)).status).toBe(200);
    expect(await record(10_001)).toMatchObject({
      status: 413,
      body: { error: "too_large", messageEn: expect.stringContaining("normal resolution") },
    });
  },
);

test("a poster may be JPEG too, because some browsers can't write WebP", async () => {
  const { reception, upload, record } = openFiles();
  // Four bytes are enough, because the poster is checked by how it begins and must match the type
  // that its address names.
  const posterUrl = `data:image/jpeg;base64,${Buffer.from("\xff\xd8\xff\xe0", "latin1").toString("base64")}`;
  const item = await record(await upload("video/webm", webm), { posterUrl });
  const poster = await reception("GET", item.posterUrl as string);
  expect(poster.headers.get("content-type")).toBe("image/jpeg");
});

test("a video that can't be made smaller soon counts as ready, stays as it was filmed, and has one part even if it was to be split", async () => {
  const { reception, upload, record, list } = openFiles();
  const videoMode = { mode: "optimize", quality: "480p", split: true };
  const posterUrl = `data:image/webp;base64,${Buffer.from(webp).toString("base64")}`;
  // Some browsers give WebM files this type.
  const key = await upload("video/mp4", webm, "mp4");
  const item = await record(key, { videoMode, posterUrl, previewUrl: posterUrl });
  expect(item).toMatchObject({ type: "video", status: "processing", segments: null, videoMode });
  // Nothing was split, so the only part is the film itself under the key it was uploaded with.
  const ready = { ...item, status: "ready", segments: [{ part: 1, key }] };
  expect((await reception("GET", `/api/staff/media/${item.id}`)).body).toEqual(ready);

  const poster = await reception("GET", item.posterUrl as string);
  // The body arrives as decoded text, so the expected bytes are decoded in the same way before
  // comparing.
  expect([poster.headers.get("content-type"), poster.body]).toEqual([
    "image/webp",
    new TextDecoder().decode(webp),
  ]);
  expect(item.thumbnailUrl).toBe(item.posterUrl);

  // In full mode the film never enters the queue: it is ready at once and has no list of parts.
  const full = await record(await upload("video/webm", webm), { videoMode: { mode: "full" } });
  expect(full).toMatchObject({ status: "ready", segments: null, posterUrl: null });
  expect(await list()).toEqual([ready, full]);
});

// The first has a type that posters may not have, the second holds other bytes than it claims, and
// the third is no data address, so it is not fetched. A bad poster never costs the clinic its
// video.
test.each([
  ["another kind of picture", `data:image/svg+xml,<svg onload="alert(1)"/>`],
  ["something named WebP", `data:image/webp;base64,${btoa("<script>alert(1)</script>")}`],
  ["an address", "https://elsewhere.example/frame.webp"],
])("a video is kept without its poster when that is %s", async (_name, posterUrl) => {
  const { upload, record } = openFiles();
  const item = await record(await upload("video/webm", webm), { posterUrl });
  expect(item).toMatchObject({ type: "video", posterUrl: null, thumbnailUrl: null });
});

test("all staff can write captions, only dentists can show files to the patient, and nobody can show videos", async () => {
  const { as, platform, patientId, reception } = openFiles();
  const photo = `/api/staff/media/${putPhoto(platform, patientId)}`;
  const video = `/api/staff/media/${putPhoto(platform, patientId, { type: "video" })}`;
  const share = { sharedToPatient: true };
  // The space at the end is kept, so captions are stored as typed.
  expect((await reception("PATCH", photo, { caption: "Before " })).body.caption).toBe("Before ");
  expect(await reception("PATCH", photo, share)).toMatchObject({
    status: 403,
    body: { error: "forbidden", messageAr: expect.any(String) },
  });
  const shared = await as("dentist")("PATCH", photo, share);
  expect(shared.body).toMatchObject({ caption: "Before ", sharedToPatient: true });
  // A dentist may share, so this 400 comes from the file being a video, not from the person.
  expect((await as("dentist")("PATCH", video, share)).status).toBe(400);
  expect((await as("secondOwner")("PATCH", photo, { caption: "" })).status).toBe(404);
});

test("files that are reordered swap places, and all others stay", async () => {
  const { platform, patientId, reception, list } = openFiles();
  const [a, b, c, d] = Array.from({ length: 4 }, () => putPhoto(platform, patientId));
  const foreign = putPhoto(platform, putPatient(platform));
  const path = `/api/staff/patients/${patientId}/media/reorder`;
  // The three files of this patient held places 1, 2 and 4. They share these out in the new order:
  // d first, a second, b fourth. The file c was not named and stays third, and the other patient's
  // file is passed over.
  const orderedIds = [d, foreign, a, b];
  expect((await reception("POST", path, { orderedIds })).body).toEqual({ ok: true });
  expect((await list()).map(({ id }) => id)).toEqual([d, a, c, b]);
  const added = putPhoto(platform, patientId);
  expect((await list()).at(-1)?.id).toBe(added);
});

test("a removed file is gone from the lists and makes room for others", async () => {
  const { platform, patientId, reception, list } = openFiles({ storageQuotaBytes: 1000 });
  const photo = `/api/staff/media/${putPhoto(platform, patientId)}`;
  const usage = async () => (await reception("GET", "/api/staff/storage-usage")).body;
  // The photo that putPhoto stores is 7 bytes long.
  expect(await usage()).toEqual({ usedBytes: 7, quotaBytes: 1000 });
  await reception("DELETE", photo);
  expect(await list()).toEqual([]);
  expect((await reception("GET", `${photo}/file`)).status).toBe(404);
  // Removing releases the upload too, so the quota counts it no more.
  expect(await usage()).toEqual({ usedBytes: 0, quotaBytes: 1000 });
});
