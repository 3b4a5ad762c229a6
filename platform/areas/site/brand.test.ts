/*
 * The tests drive a clinic's brand through its routes: changing it directly, staging and
 * publishing a draft, and going back to an older version. openBrand gives each test a new clinic
 * with helpers that act as its owner. Uploaded pictures get their place in the brand only when a
 * later request sends their ids. Two tests also follow the storage in use, which counts the
 * pictures that the brand shows or has staged, but not those that only older versions hold.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { storageUsage } from "../../core/uploads.ts";
import { uploadPicture } from "../../pictures-fixture.ts";
import { clinics } from "../../seed/people.ts";

const CONTENT = "/api/staff/site-content";
const clinicId = clinics.nakhla.id;
/**
 * read and change return just the body, so a refusal doesn't show there by itself; tests that
 * expect one look at the status that site returns.
 */
function openBrand() {
  const clinic = openClinic();
  const owner = clinic.as("owner");
  const site: Ask = (method, path, body) => owner(method, CONTENT + path, body);
  const upload = (path?: string) => uploadPicture(clinic, undefined, path);
  const read = async () => (await site("GET", "/brand")).body;
  const change = async (changes: object) => (await site("PATCH", "/brand", changes)).body;
  // Both pictures are uploaded here, but they become icons only once the result is passed to
  // change.
  const uploadIcons = async () => ({ iconMedia: { i192: await upload(), i512: await upload() } });
  const versions = async () => (await site("GET", "/revisions?entity=brand")).body.revisions;
  const bringBack = (revisionId: string) => site("POST", "/revisions/revert", { revisionId });
  return { ...clinic, owner, site, upload, read, change, uploadIcons, versions, bringBack };
}

/**
 * These fields are kept in different places: name and city with the clinic, the phone with the
 * site's colours, the rest in the clinic's value. The empty x is allowed, as a link may be empty.
 */
const texts = {
  nameEn: "Nakhla Smiles",
  city: "Basra",
  phone: "0770 000 0000",
  aboutAr: "عيادة للعائلة",
  valuesList: [{ title_en: "Care", title_ar: "", desc_en: "", desc_ar: "" }],
  stats: [{ value: "20+", label_en: "years", label_ar: "" }],
  socials: { instagram: "https://social.example/nakhla", x: "" },
  mapUrl: "https://maps.example/?q=1,2",
};

test("a form that is sent back whole changes its texts, and never a picture that was changed since", async () => {
  const { change, read, upload, uploadIcons, owner } = openBrand();
  await change({ logoMediaId: await upload() });
  await change(await uploadIcons());
  // The form is read here, before all the pictures change, so the ids in it are old when it is
  // sent back.
  const form = await read();
  await change({ logoMediaId: await upload() });
  await change({ heroMediaId: await upload() });
  const { iconMedia } = await change(await uploadIcons());
  const { logoMediaId, heroMediaId } = await read();

  const pictures = { logoMediaId, heroMediaId, iconMedia };
  // The body has texts in it, so its pictures are ignored. The expected brand is the form with the
  // new texts and, over its old ids, the present pictures.
  expect(await change({ ...form, ...texts })).toEqual({ ...form, ...texts, ...pictures });
  // Name and city belong to the clinic itself, so the session has to show them, too.
  const { clinic } = (await owner("GET", "/api/staff/session")).body;
  expect(clinic).toMatchObject({ name: texts.nameEn, city: texts.city });
});

// The detail is the innermost name: the site for a social link, "value" for a part of a statistic.
// Two blank names are reported together as "name".
test.each<[object, string]>([
  [{ mapUrl: "maps.example/clinic" }, "mapUrl"],
  [{ socials: { facebook: "javascript:alert(1)" } }, "facebook"],
  [{ socials: { x: "http://social.example" } }, "x"],
  [{ aboutEn: "a".repeat(4001) }, "aboutEn"],
  [{ valuesList: Array(13).fill({}) }, "valuesList"],
  [{ stats: [{ value: "1".repeat(61) }] }, "value"],
  [{ nameEn: "", nameAr: " " }, "name"],
])("%j is refused, with the field's name, and nothing of it is stored", async (wrong, detail) => {
  const { site, read } = openBrand();
  const before = await read();
  // A valid tagline goes with each wrong value. The brand read afterwards is unchanged, so the
  // valid part wasn't stored either.
  const { status, body } = await site("PATCH", "/brand", { taglineEn: "New", ...wrong });
  expect([status, body.detail]).toEqual([400, detail]);
  // What people may well have typed is explained to them.
  const isExplained = detail !== "valuesList";
  expect([Boolean(body.messageEn), Boolean(body.messageAr)]).toEqual([isExplained, isExplained]);
  expect(await read()).toEqual(before);
});

test("a text or a list that a colleague has changed meanwhile isn't replaced", async () => {
  const { site, change, read } = openBrand();
  await change(texts);
  const seen = { stats: [[]], taglineEn: [""] };
  // The statistics are no longer the empty list that was seen, while the tagline still is empty.
  // One conflict refuses both.
  const refused = await site("PATCH", "/brand", { taglineEn: "Hello", stats: [{ value: "5" }], seen });
  expect([refused.status, refused.body.error]).toEqual([409, "changed_meanwhile"]);
  expect(refused.body.present).toEqual(await read());
  expect((await read()).taglineEn).toBe("");
  // The same seen is good enough for the tagline alone, since nobody has changed that.
  expect((await change({ taglineEn: "Hello", seen })).taglineEn).toBe("Hello");
});

test("there is one logo, its icons go with it, and both come back with an older version", async () => {
  const { ask, owner, site, change, read, upload, uploadIcons, versions, bringBack, platform } = openBrand();
  // The icons as an installed app gets them, read from the manifest, which arrives as text.
  const iconsOfApp = async () => {
    const { icons } = JSON.parse((await ask("GET", "/portal/manifest.webmanifest")).body);
    return icons.map(({ src }: { src: string }) => src);
  };
  const logoMediaId = await upload();
  await change({ logoMediaId });
  // The newest version comes first. This one was kept before the icons were uploaded, so it has
  // the logo without them.
  const [withLogo] = await versions();
  const { iconMedia } = await change(await uploadIcons());
  expect((await owner("GET", "/api/staff/clinic-logo")).body.logoUrl).toContain(logoMediaId);
  const own = [iconMedia.i192, iconMedia.i512].map((id) => `/api/site/media/${id}`);
  expect(await iconsOfApp()).toEqual(own);
  expect((await ask("GET", own[0] as string)).status).toBe(200);

  // The general icons stand in as long as the present logo has none of its own.
  const platforms = ["/icons/icon-192.png", "/icons/icon-512.png"];
  const settings = "/api/staff/clinic-logo";
  // The clinic's settings change the same logo as the brand does. Icons belong to the logo they
  // were stored for, so they don't show with this one.
  const other = await upload(settings);
  await owner("PUT", settings, { mediaId: other });
  expect(await read()).toMatchObject({ logoMediaId: other, iconMedia: null });
  expect(await iconsOfApp()).toEqual(platforms);
  await owner("DELETE", settings);
  expect(await read()).toMatchObject({ logoMediaId: null, iconMedia: null });
  // The files of the earlier logo and its icons are still there for older versions, but no longer
  // count.
  expect(storageUsage(platform, clinicId).usedBytes).toBe(0);

  // The colour is set after the version was kept, and has to survive its return.
  platform.store.run("insert or replace into siteBrands (clinicId, palette) values (?, 'plum')", clinicId);
  // The version holds no icons, yet they return: they were kept under the id of this logo.
  expect((await bringBack(withLogo.id)).status).toBe(200);
  expect(await read()).toMatchObject({ logoMediaId, iconMedia, palette: "plum" });
  expect(await iconsOfApp()).toEqual(own);
  // The logo and its two icons count again, with 60 bytes each.
  expect(storageUsage(platform, clinicId).usedBytes).toBe(3 * 60);
  // Null and an empty id are refused as well: a logo is removed through the settings, not here.
  for (const unknown of ["unknown", "", null]) {
    expect((await site("PATCH", "/brand", { logoMediaId: unknown })).status).toBe(400);
  }
});

test("the gallery is staged, seen by editors only, and published with what else was staged", async () => {
  const { ask, site, read, upload, versions, platform, owner } = openBrand();
  const [first, second] = [await upload(), await upload()];
  // What is in more stands beside the draft in the body, which is where seen belongs.
  const stage = (draft: object, more = {}) => site("PUT", "/brand-draft", { draft, ...more });
  expect((await stage({ app_gallery: [first], hero_en: "Smile" })).status).toBe(200);
  // Both tabs have read the gallery before anything was staged.
  const late = await stage({ app_gallery: [second] }, { seen: { app_gallery: [[]] } });
  // The second tab has seen an empty gallery, but by now the first picture is staged.
  expect([late.status, late.body.error]).toEqual([409, "changed_meanwhile"]);
  // The draft can be compared as a whole, too: null means that nothing was staged when it was
  // read.
  expect((await stage({ app_gallery: [second] }, { seen: { draft: [null] } })).status).toBe(409);
  const seen = { draft: [(await site("GET", "/brand-draft")).body.draft], app_gallery: [[first]] };
  await stage({ app_gallery: [second, first], hero_en: "Smile" }, { seen });

  const { appGallery, appGalleryUrls, heroEn } = await read();
  // Nothing is published yet, but editors already get the addresses of the staged pictures, in the
  // staged order.
  expect([appGallery, Object.keys(appGalleryUrls), heroEn]).toEqual([[], [second, first], ""]);
  expect((await owner("GET", appGalleryUrls[first])).status).toBe(200);
  // For visitors the staged picture doesn't exist until it is published.
  expect((await ask("GET", `/api/site/media/${first}`)).status).toBe(404);
  // Staging changes nothing that a version holds, so none is kept.
  expect(await versions()).toEqual([]);

  // The answer to the first may have been lost.
  for (const _time of ["first", "again"]) {
    expect((await site("POST", "/brand-publish")).body).toEqual({ ok: true });
  }
  expect(await read()).toMatchObject({ appGallery: [second, first], heroEn: "Smile" });
  expect((await ask("GET", `/api/site/media/${first}`)).status).toBe(200);
  expect((await site("GET", "/brand-draft")).body).toEqual({ draft: null });
  expect((await versions())[0].summary.sort()).toEqual(["app_gallery", "hero_en"]);
  const { rows } = (await owner("GET", "/api/staff/activity")).body;
  // Publishing twice leaves one entry, as the second time found no draft.
  expect(rows.map(({ action }: { action: string }) => action)).toEqual(["site.brand_publish"]);

  // This draft would empty the gallery, but it is deleted first, so publishing finds nothing and
  // both pictures stay.
  await stage({ app_gallery: null });
  await site("DELETE", "/brand-draft");
  await site("POST", "/brand-publish");
  expect((await read()).appGallery).toEqual([second, first]);
  // Null in a published draft empties the gallery; it doesn't mean unchanged.
  await stage({ app_gallery: null });
  await site("POST", "/brand-publish");
  expect((await read()).appGallery).toEqual([]);
  expect(storageUsage(platform, clinicId).usedBytes).toBe(0);
});

test("what can't be published stays staged", async () => {
  const { site, read, upload } = openBrand();
  const draft = { map_url: "http://maps.example", app_gallery: [await upload()] };
  await site("PUT", "/brand-draft", { draft });
  expect((await site("POST", "/brand-publish")).status).toBe(400);
  // The draft is still there whole, so the editor can correct it and publish again.
  expect((await site("GET", "/brand-draft")).body).toEqual({ draft });
  expect((await read()).appGallery).toEqual([]);
  // Unlike the texts, the gallery is checked when it is staged, both for its length and for ids
  // that don't exist.
  const tooMany = { app_gallery: Array(25).fill(draft.app_gallery[0]) };
  expect((await site("PUT", "/brand-draft", { draft: tooMany })).status).toBe(400);
  expect((await site("PUT", "/brand-draft", { draft: { app_gallery: ["unknown"] } })).status).toBe(400);
});
