/*
 * Checks over the clinic's own routes when visitors can load a site picture, and what is left of
 * the file once they can. The tests work through openSite: upload a picture, let the owner name it
 * in a record, then ask the visitors' address for it. The large table test runs one set of checks
 * for several kinds of records, with a Publish function for each that hands back changes to undo
 * and redo. The order counts: the upload comes first, because naming a picture is also what cleans
 * it.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { keepFile, storageUsage } from "../../core/uploads.ts";
import { PLACE, photo, photoWithPlace, uploadPicture } from "../../pictures-fixture.ts";
import { clinics } from "../../seed/people.ts";

const CONTENT = "/api/staff/site-content";
const clinicId = clinics.nakhla.id;

function openSite() {
  const clinic = openClinic();
  const owner = clinic.as("owner");
  // Expects 200 of the answer, with the path beside the status so that a failure shows which step
  // broke. Changes that should be refused therefore go through as("owner") directly.
  const edit = async (method: string, path: string, body?: object) => {
    const answer = await owner(method, CONTENT + path, body);
    expect([path, answer.status]).toEqual([path, 200]);
    return answer.body;
  };
  const upload = (file = photoWithPlace) => uploadPicture(clinic, file);
  const visit = (mediaId: string, headers?: Record<string, string>) =>
    clinic.ask("GET", `/api/site/media/${mediaId}`, undefined, headers);
  return { ...clinic, edit, upload, visit };
}

type Site = ReturnType<typeof openSite>;
/** Publishes the picture and answers the changes that take it off the site, each with the one that brings it back. */
type Publish = (site: Site, mediaId: string) => Promise<[path: string, away: object, back: object][]>;

/**
 * Names the picture in a record's gallery. It disappears in three ways, by hiding the record,
 * archiving it or archiving the one image in it, and each must be enough by itself.
 */
const inGallery =
  (path: string, record: object, shown: object, hidden: object): Publish =>
  async ({ edit }, mediaId) => {
    const { id } = await edit("POST", path, record);
    await edit("PATCH", `${path}/${id}`, shown);
    const image = await edit("POST", `${path}/${id}/images`, { mediaId, captionEn: "", captionAr: "" });
    const archived = (archived: boolean) => ({ items: [{ id: image.id, archived }] });
    return [
      [`${path}/${id}`, hidden, shown],
      [`${path}/${id}`, { archived: true }, { archived: false }],
      [`${path}/${id}/images`, archived(true), archived(false)],
    ];
  };

const published = { published: true };
/**
 * Consent and publishing are withdrawn together in the first change, so its way back sets both
 * again. The second change leaves consent as it is, and publishing alone brings the case back.
 */
const inCase =
  (field: "beforeMediaId" | "afterMediaId"): Publish =>
  async ({ edit }, mediaId) => {
    const { id } = await edit("POST", "/results", { titleEn: "Case" });
    await edit("PATCH", `/results/${id}`, { [field]: mediaId });
    const agreed = { consentConfirmed: true, published: true };
    await edit("PATCH", `/results/${id}`, agreed);
    return [
      [`/results/${id}`, { consentConfirmed: false, published: false }, agreed],
      [`/results/${id}`, { published: false }, published],
      [`/results/${id}`, { archived: true }, { archived: false }],
    ];
  };

test.each<[string, Publish]>([
  ["a service", inGallery("/services", { nameEn: "Filling" }, { siteVisible: true }, { siteVisible: false })],
  ["a post", inGallery("/posts", { kind: "post", titleEn: "News" }, published, { published: false })],
  [
    "the team",
    async ({ edit }, photoMediaId) => {
      const { id } = await edit("POST", "/team", { nameEn: "Dr. Noor" });
      await edit("PATCH", `/team/${id}`, { photoMediaId, published: true });
      return [
        [`/team/${id}`, { published: false }, published],
        [`/team/${id}`, { archived: true }, { archived: false }],
        [`/team/${id}`, { photoMediaId: null }, { photoMediaId }],
      ];
    },
  ],
  ["the beginning of a case", inCase("beforeMediaId")],
  ["the end of a case", inCase("afterMediaId")],
  [
    "the head of the page",
    async ({ edit }, heroMediaId) => {
      await edit("PATCH", "/brand", { heroMediaId });
      return [["/brand", { heroMediaId: null }, { heroMediaId }]];
    },
  ],
])(
  "a picture of %s is public as long as the site shows it, also for whoever has a copy",
  async (_name, publish) => {
    const site = openSite();
    const { edit, visit, upload } = site;
    const mediaId = await upload();
    expect((await visit(mediaId)).status).toBe(404);
    const changes = await publish(site, mediaId);
    const { status, headers } = await visit(mediaId);
    expect([status, headers.get("content-type"), headers.get("cache-control")]).toEqual([
      200,
      "image/jpeg",
      "no-cache",
    ]);
    const copy = { "if-none-match": headers.get("etag") ?? "" };
    for (const [path, away, back] of changes) {
      // A matching etag gets 304 only while the picture is public. sendToVisitor checks that
      // before the file is sent, so the same request turns into 404 after the change.
      expect((await visit(mediaId, copy)).status).toBe(304);
      await edit("PATCH", path, away);
      expect([away, (await visit(mediaId, copy)).status]).toEqual([away, 404]);
      await edit("PATCH", path, back);
    }
    expect((await visit(mediaId)).status).toBe(200);
  },
);

test("the app's pictures are public once they are published, and only their editors see them before", async () => {
  const { edit, visit, upload, as } = openSite();
  const mediaId = await upload();
  await edit("PUT", "/brand-draft", { draft: { app_gallery: [mediaId] } });
  const { appGalleryUrls } = await edit("GET", "/brand");
  const statuses = async () => [
    (await as("reception")("GET", appGalleryUrls[mediaId])).status,
    (await as("dentist")("GET", appGalleryUrls[mediaId])).status,
    (await as("secondOwner")("GET", appGalleryUrls[mediaId])).status,
    (await visit(mediaId)).status,
  ];
  // Reception may edit the site. The dentist may not and gets 403. The second owner gets 404,
  // since the picture belongs to another clinic. Visitors get 404 until it is published, which
  // changes only the last of the four.
  expect(await statuses()).toEqual([200, 403, 404, 404]);
  await edit("POST", "/brand-publish");
  expect(await statuses()).toEqual([200, 403, 404, 200]);
});

test("nobody can load where a photo was taken, and it can still be sent again", async () => {
  const { platform, ask, edit, visit } = openSite();
  const type = "image/jpeg";
  const wanted = { contentType: type, bytes: photoWithPlace.length };
  const { url, mediaId } = await edit("POST", "/media/sign-upload", wanted);
  const send = () => ask("PUT", url, new Uint8Array(photoWithPlace), { "content-type": type });
  await send();
  await edit("PATCH", "/brand", { heroMediaId: mediaId });
  const { body, headers } = await visit(mediaId);
  expect(body).not.toContain(PLACE);
  expect(Number(headers.get("content-length"))).toBe(photo.length);
  // The stored file itself is clean, not only the answer, and the clinic's storage counts the
  // smaller size.
  expect(platform.files.read(mediaId)).toEqual(new Uint8Array(photo));
  expect(storageUsage(platform, clinicId).usedBytes).toBe(photo.length);
  // The answer was lost.
  expect((await send()).status).toBe(200);
  // The second sending is accepted, but must not put the photo with its place back.
  expect((await visit(mediaId)).body).toBe(body);
});

test("a logo of an earlier version is cleaned before the first visitor gets it", async () => {
  const { platform, edit, visit } = openSite();
  const logo = { clinicId, purpose: "clinic logo", contentType: "image/jpeg" };
  const mediaId = keepFile(platform, logo, photoWithPlace);
  // Written past recordLogo, which would have cleaned it. The first visit has to do that, through
  // clean in sendPicture.
  platform.store.run("insert into clinicValues values (?, 'logo', ?)", clinicId, JSON.stringify(mediaId));
  expect((await edit("GET", "/brand")).logoMediaId).toBe(mediaId);
  const { status, headers } = await visit(mediaId);
  expect([status, headers.get("content-length")]).toEqual([200, String(photo.length)]);
  expect(platform.files.read(mediaId)).toEqual(new Uint8Array(photo));
});

test("a damaged picture is refused, and no other file of the clinic is ever public", async () => {
  const { platform, ask, as, edit, upload, visit } = openSite();
  const refusal = { status: 415, body: { messageEn: expect.stringContaining("another one") } };
  for (const length of [100, 10_000]) {
    // Both pieces start like a picture and break off. The refusal is due when the record names
    // them.
    const heroMediaId = await upload(photo.subarray(0, length));
    expect(await as("owner")("PATCH", `${CONTENT}/brand`, { heroMediaId })).toMatchObject(refusal);
  }
  // The text is four bytes long as announced, so that its content is the reason for the refusal.
  const { url } = await edit("POST", "/media/sign-upload", { contentType: "image/png", bytes: 4 });
  const letter = new TextEncoder().encode("Dear");
  expect(await ask("PUT", url, letter, { "content-type": "image/png" })).toMatchObject(refusal);
  // A whole picture of the same clinic, named by a setting written straight into the table.
  // findSitePicture still turns it down, because "photo" isn't one of its purposes.
  const xray = keepFile(platform, { clinicId, purpose: "photo", contentType: "image/jpeg" }, photo);
  const value = JSON.stringify({ heroMediaId: xray });
  platform.store.run("insert into clinicValues values (?, 'siteBrand', ?)", clinicId, value);
  expect((await visit(xray)).status).toBe(404);
});
