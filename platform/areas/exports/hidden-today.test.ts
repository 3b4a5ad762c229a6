/*
 * Checks what a restore does to things that were taken off a clinic's public site after the
 * archive was made. `openSite` fills the site with pairs, archives it, and returns functions that
 * share the ids of those pairs and the archive's key. `takeOff` hides the second of each pair and
 * clears the hero picture, `restore` brings the same archive back as often as it is called, and
 * `shown` tells what is visible. One test restores over the hidden things, the other after their
 * rows are deleted.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { photo, uploadPicture } from "../../pictures-fixture.ts";

/** Everything of the public site is there twice: one stays, and the other is taken off after an archive was made. */
async function openSite() {
  const clinic = openClinic();
  const { platform, ask } = clinic;
  // A restore ends the sessions before it.
  const owner = async (method: string, path: string, body?: object) => {
    const answer = await clinic.as("owner")(method, `/api/staff/${path}`, body);
    // Compares the path as well, so that a failure tells which request it was.
    expect([path, answer.status]).toEqual([path, 200]);
    return answer.body;
  };
  const edit = (method: string, path: string, body?: object) => owner(method, `site-content/${path}`, body);
  const picture = () => uploadPicture(clinic, photo);
  // Makes them one after the other, not at once, so that index 0 is the older one. `takeOff`
  // relies on index 1 being the one to hide.
  const twice = async <Made>(make: () => Promise<Made>) => [await make(), await make()] as [Made, Made];

  const post = { kind: "post", titleEn: "Post" };
  const posts = await twice(() => edit("POST", "posts", post));
  const services = await twice(() => edit("POST", "services", { nameEn: "Whitening", mins: 30 }));
  const team = await twice(() => edit("POST", "team", { nameEn: "Dr. Noor" }));
  // Both comments belong to the first member, and both gallery pictures to the first post. Those
  // two stay, so a hidden comment or picture is hidden by its own mark and not along with its
  // owner.
  const reviews = `team/${team[0].id}/comments`;
  const comments = await twice(() => edit("POST", reviews, { authorName: "Sara", bodyEn: "Good" }));
  const [portraits, inPost, inApp] = [await twice(picture), await twice(picture), await twice(picture)];
  const images = `posts/${posts[0].id}/images`;
  const gallery: { id: string }[] = [];
  for (const mediaId of inPost) {
    gallery.push(await edit("POST", images, { mediaId, captionEn: "", captionAr: "" }));
  }
  // Services have no step here, as they are visible from the start.
  for (const at of [0, 1]) {
    await edit("PATCH", `posts/${posts[at].id}`, { published: true });
    await edit("PATCH", `${reviews}/${comments[at].id}`, { published: true });
    await edit("PATCH", `team/${team[at].id}`, { published: true, photoMediaId: portraits[at] });
  }
  const heroMediaId = await picture();
  await edit("PATCH", "brand", { heroMediaId });
  await edit("PUT", "brand-draft", { draft: { app_gallery: inApp } });
  await edit("POST", "brand-publish");

  // The recovery key comes only with this answer, so `job` is kept for the restores. The archive
  // is packed by the resolve request, before anything is taken off.
  const job = await owner("POST", "exports", { scope: "full", format: "v4" });
  await owner("POST", `exports/${job.id}/resolve`);
  const restore = async () => {
    const order = { jobId: job.id, recoveryKey: job.recoveryKey };
    expect(await owner("POST", "import/v4", order)).toEqual({ outcome: "ok" });
  };

  const takeOff = async () => {
    // Each kind is hidden in its own way: unpublished, made invisible, archived, cleared, or left
    // out of a newly published draft. A restore has to respect all of these.
    await edit("PATCH", `posts/${posts[1].id}`, { published: false });
    await edit("PATCH", `services/${services[1].id}`, { siteVisible: false });
    await edit("PATCH", `${reviews}/${comments[1].id}`, { archived: true });
    await edit("PATCH", images, { items: [{ id: gallery[1]?.id, archived: true }] });
    await edit("PATCH", "brand", { heroMediaId: null });
    await edit("PUT", "brand-draft", { draft: { app_gallery: [inApp[0]] } });
    await edit("POST", "brand-publish");
    // Another photo takes the place of this one.
    const photoMediaId = await picture();
    await edit("PATCH", `team/${team[1].id}`, { photoMediaId });
    return photoMediaId;
  };

  // Asks as a visitor would, without the owner's session, so a picture counts as public only if it
  // is really delivered.
  const isPublic = async (mediaId: string) => (await ask("GET", `/api/site/media/${mediaId}`)).status === 200;
  const publicPictures = (ids: string[]) => Promise.all(ids.map(isPublic));
  /** Which of the two visitors see. */
  const shown = async () => ({
    posts: (await edit("GET", "posts")).map((one: { published: boolean }) => one.published),
    services: (await edit("GET", "services")).map((one: { siteVisible: boolean }) => one.siteVisible),
    reviews: (await edit("GET", reviews)).map((one: { archived: boolean }) => !one.archived),
    portraits: await publicPictures(portraits),
    inPost: await publicPictures(inPost),
    inApp: await publicPictures(inApp),
    hero: await isPublic(heroMediaId),
  });
  return { platform, edit, restore, takeOff, isPublic, shown };
}

const both = [true, true];
const ALL = {
  posts: both,
  services: both,
  reviews: both,
  portraits: both,
  inPost: both,
  inApp: both,
  hero: true,
};

test("what was taken off the public site stays off after a restore, and can be brought back by hand", async () => {
  const { edit, restore, takeOff, isPublic, shown } = await openSite();
  expect(await shown()).toEqual(ALL);
  const newPortrait = await takeOff();
  // The second round restores over what the first one left, so the marks of hidden things must
  // themselves survive a restore.
  for (const _time of [1, 2]) {
    await restore();
    const first = [true, false];
    expect(await shown()).toEqual({
      ...{ posts: first, services: first, reviews: first, portraits: first, inPost: first, inApp: first },
      hero: false,
    });
    // The archive doesn't know this picture, which was uploaded later, yet it must keep its place.
    expect(await isPublic(newPortrait)).toBe(true);
  }
  const { revisions } = await edit("GET", "revisions?entity=brand");
  // Takes a revision of the brand that isn't in force, to bring the hero and the app's gallery
  // back by hand. The other kinds stay off, hence the partial match below.
  const older = revisions.find(({ standsNow }: { standsNow: boolean }) => !standsNow);
  await edit("POST", "revisions/revert", { revisionId: older.id });
  expect(await shown()).toMatchObject({ hero: true, inApp: both });
});

test("a site that isn't here at all comes back as it was", async () => {
  const { platform, restore, takeOff, shown } = await openSite();
  await takeOff();
  // Images and comments go before the posts and members they belong to.
  for (const table of ["Images", "Comments", "Posts", "Services", "Team"]) {
    platform.store.run(`delete from site${table}`);
  }
  // With the rows gone, nothing here tells any more what was taken off, so the archive alone
  // decides and both of each pair return.
  platform.store.exec("delete from clinicValues; delete from uploads");
  await restore();
  expect(await shown()).toEqual(ALL);
});
