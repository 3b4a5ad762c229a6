/*
 * Drives the logo routes as different seats of an open test clinic and checks what each seat, and
 * another clinic, then gets back. The first test walks one clinic through a logo's life, so its
 * steps build on each other: upload, set, replace, refused replacements, removal. Ids and
 * addresses from early steps are used again later to show that they no longer work or are not
 * accepted elsewhere. The second test covers who may set a logo and a content type that is turned
 * down.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { pngOf } from "../../pictures-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { setLogo } from "../site/brand-record.ts";

const type = { "content-type": "image/png" };
const path = "/api/staff/clinic-logo";

test("a logo changes with the last step of the upload, gets a new address, and can be removed", async () => {
  const { platform, ask, as } = openClinic();
  const [owner, reception] = [as("owner"), as("reception")];
  // Covers only the first two of three steps: POST announces type and size, PUT sends the bytes.
  // Nothing is shown until the media id is itself PUT to the logo's path.
  const upload = async (image: Uint8Array) => {
    const { url, mediaId } = (
      await reception("POST", path, { contentType: "image/png", bytes: image.length })
    ).body;
    await ask("PUT", url, image, type);
    return mediaId as string;
  };
  const none = { logoUrl: null };
  const first = await upload(pngOf(60));
  expect((await owner("GET", path)).body).toEqual(none);
  expect((await owner("GET", `${path}/stream`)).status).toBe(404);

  const { logoUrl } = (await reception("PUT", path, { mediaId: first })).body;
  expect((await as("dentist")("GET", path)).body).toEqual({ logoUrl });
  // The query is not part of the path, so the media id in the address must still match.
  const image = await as("dentist")("GET", `${logoUrl}?retry=2`);
  expect([image.status, image.headers.get("content-type")]).toEqual([200, "image/png"]);

  const second = (await reception("PUT", path, { mediaId: await upload(pngOf(70)) })).body.logoUrl;
  expect(second).not.toBe(logoUrl);
  const stream = await owner("GET", `${path}/stream`);
  expect(stream.body).toBe((await owner("GET", second)).body);
  // This address stays when the logo changes.
  expect(stream.headers.get("cache-control")).toBe("no-store");

  // Otherwise nobody would see a logo any more, or invoices would come without one.
  const large = pngOf(60);
  // A PNG keeps its width at byte 16 and its height at byte 20. Only these claims change; a
  // picture with the same number of bytes was accepted above.
  large.writeUInt32BE(6000, 16);
  large.writeUInt32BE(6000, 20);
  const brand = "/api/staff/site-content/brand";
  for (const [image, status, reason] of [
    [pngOf(60).subarray(0, 20), 415, "can’t be opened as a picture"],
    [pngOf(60).subarray(0, 50), 415, "can’t be opened as a picture"],
    [large, 413, "too large for invoices"],
  ] as const) {
    const mediaId = await upload(image);
    const refusal = { status, body: { messageEn: expect.stringContaining(reason) } };
    expect(await owner("PUT", path, { mediaId })).toMatchObject(refusal);
    // The brand form is a second way to set a logo and must refuse the same pictures.
    expect(await owner("PATCH", brand, { logoMediaId: mediaId })).toMatchObject(refusal);
  }
  expect((await owner("GET", path)).body).toEqual({ logoUrl: second });

  expect((await as("secondOwner")("GET", path)).body).toEqual(none);
  expect((await as("secondOwner")("GET", second)).status).toBe(404);
  expect((await as("secondOwner")("PUT", path, { mediaId: first })).status).toBe(400);

  // An archive may bring a setting that names another clinic's file.
  setLogo(platform, clinics.dhifaf.id, first);
  // Writing the setting directly skips the check behind the 400 above, so sending the file has to
  // check the clinic again.
  expect((await as("secondOwner")("GET", `${path}/stream`)).status).toBe(404);

  expect((await owner("DELETE", path)).body).toEqual(none);
  expect((await owner("GET", second)).status).toBe(404);
});

test("only people who edit the public site can set the logo", async () => {
  const { as } = openClinic();
  for (const [method, body] of [
    ["POST", { contentType: "image/png", bytes: 12 }],
    ["PUT", { mediaId: "any" }],
    ["DELETE", undefined],
  ] as const) {
    expect((await as("dentist")(method, path, body)).status).toBe(403);
  }
  // The owner may set a logo, so here only the type can be the reason.
  const gif = { contentType: "image/gif", bytes: 12 };
  expect((await as("owner")("POST", path, gif)).status).toBe(415);
});
