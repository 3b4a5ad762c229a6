// People's own photos, and with them the rules for all uploads.
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import type { PlatformSettings } from "../../core/platform.ts";

/**
 * Twelve bytes long: the sizes, ranges and quota below are counted from this.
 */
const png = Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1, 2, 3, 4]);
const request = { contentType: "image/png", bytes: png.length };
const type = { "content-type": "image/png" };

// Runs once for each form of upload address, since the steps after it must work alike with both.
test.each([
  ["absolute", /^http:\/\/127\.0\.0\.1:4310\/uploads\//],
  ["api", /^\/api\/uploads\//],
] as const)("a photo is uploaded to an address (%s), is shown, and can be removed", async (form, address) => {
  const { ask, as } = openClinic({ uploadAddresses: form });
  const dentist = as("dentist");
  expect((await dentist("GET", "/api/staff/avatar")).body).toEqual({ url: null });

  const { url, key } = (await dentist("POST", "/api/staff/avatar", request)).body;
  expect(url).toMatch(address);
  // The key is handed out before there is a file, so it can't become the photo until the bytes
  // have arrived.
  expect(await dentist("PUT", "/api/staff/avatar", { key })).toMatchObject({
    status: 400,
    body: { error: "unknown_upload" },
  });
  expect((await ask("PUT", url, png, type)).status).toBe(200);
  const photo = (await dentist("PUT", "/api/staff/avatar", { key })).body.url;
  expect((await dentist("GET", "/api/staff/avatar")).body).toEqual({ url: photo });

  // A query after the photo's address doesn't keep it from being found.
  const shown = await dentist("GET", `${photo}?retry=1`);
  expect(Object.fromEntries(shown.headers)).toMatchObject({
    "content-type": "image/png",
    "x-content-type-options": "nosniff",
    "content-length": "12",
    "cache-control": "private, no-cache",
  });
  // Both ends of a range count, so 1-3 gives three bytes. The last of the twelve is number 11, and
  // a range from 12 therefore starts past the end and gets 416.
  const part = await dentist("GET", photo, undefined, { range: "bytes=1-3" });
  expect([part.status, part.body, part.headers.get("content-range")]).toEqual([206, "PNG", "bytes 1-3/12"]);
  const beyond = await dentist("GET", photo, undefined, { range: "bytes=12-" });
  expect(beyond.status).toBe(416);

  // Other people can neither open the photo by its address nor take the dentist's key for a photo
  // of their own.
  expect((await as("reception")("GET", photo)).status).toBe(404);
  expect((await as("secondOwner")("PUT", "/api/staff/avatar", { key })).status).toBe(400);

  await dentist("DELETE", "/api/staff/avatar");
  expect((await dentist("GET", "/api/staff/avatar")).body).toEqual({ url: null });
  // Removing the photo also ends its old address, not just the link to it from the profile.
  expect((await dentist("GET", photo)).status).toBe(404);
});

// These are refused when the address is asked for, before a file is sent. Both sizes miss by a
// single byte: one more than 8 MiB, and a quota of 11 for a file of 12.
test.each<[string, object, Partial<PlatformSettings>, number]>([
  ["of another type", { ...request, contentType: "application/pdf" }, {}, 415],
  ["over the limit", { ...request, bytes: 8 * 1024 * 1024 + 1 }, {}, 413],
  ["without a size", { contentType: "image/png" }, {}, 400],
  ["where no files are stored", request, { fileStorage: false }, 501],
  ["into a full clinic", request, { storageQuotaBytes: 11 }, 507],
])("no address for a photo %s", async (_name, body, settings, status) => {
  const answer = await openClinic(settings).as("dentist")("POST", "/api/staff/avatar", body);
  expect(answer.status).toBe(status);
});

test("an upload address accepts one file of the declared type and size, for an hour", async () => {
  const { ask, as, platform } = openClinic();
  const newUrl = async () => (await as("dentist")("POST", "/api/staff/avatar", request)).body.url;
  const url = await newUrl();
  const html = new TextEncoder().encode("<script>");
  // First the header differs from the declared type, then the header is right but the content
  // isn't a PNG, then there are 13 bytes instead of 12. None of these uses up the address: the
  // right file is still accepted after them.
  expect((await ask("PUT", url, png, { "content-type": "image/webp" })).status).toBe(415);
  expect((await ask("PUT", url, html, type)).status).toBe(415);
  expect((await ask("PUT", url, new Uint8Array([...png, 5]), type)).status).toBe(413);
  expect((await ask("PUT", url, png, type)).status).toBe(200);
  // Sent again because the answer was lost.
  expect((await ask("PUT", url, png, type)).status).toBe(200);
  // `with` copies the bytes and changes one, so type and size still fit. Once a file is stored,
  // the address takes only that same file again.
  expect((await ask("PUT", url, png.with(9, 9), type)).status).toBe(403);

  // Two unused addresses of the same age, one for each side of the limit: after 59 minutes a file
  // is accepted, after exactly 60 no longer.
  const late = await newUrl();
  const slow = await newUrl();
  platform.clock.advance(59 * 60_000);
  expect((await ask("PUT", slow, png, type)).status).toBe(200);
  platform.clock.advance(60_000);
  expect((await ask("PUT", late, png, type)).status).toBe(403);
  // `%2F` stands for a slash, so this name would lead out of the folder of uploads. It gets 403
  // like an expired address.
  expect((await ask("PUT", "/uploads/..%2Ftavrin.sqlite", png, type)).status).toBe(403);
});
