/*
 * Sends requests to the staff routes of the site's content as several members of staff and checks
 * the answers, the version history and, where no route tells, the stored rows. Each test opens its
 * own clinic through `openSite`, so ids, sort orders and versions start afresh. Most tests follow
 * one path: make a record, change it, read the newest revision, revert to it and look at the
 * record again. Revisions come newest first, so the order of the requests decides which version a
 * test picks by its position.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { storageUsage } from "../../core/uploads.ts";
import { uploadPicture } from "../../pictures-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const CONTENT = "/api/staff/site-content";
/**
 * The `owner` of the result replaces whatever the clinic has under that name, because it stands
 * after the spread. It takes paths below `CONTENT`; requests to other routes need `as` or `ask`
 * with the whole path.
 */
function openSite() {
  const clinic = openClinic();
  const owner = clinic.as("owner");
  // Binds an asker first and the request later, so that the same path can be tried as another
  // person, as in `site(as("dentist"))`.
  const site = (ask: Ask) => (method: string, path: string, body?: object) =>
    ask(method, CONTENT + path, body);
  const upload = () => uploadPicture(clinic);
  return { ...clinic, site, owner: site(owner), upload };
}

/**
 * The smallest post that the tests start from. Cases that need a faulty one spread it and replace
 * a single field.
 */
const post = { kind: "event", titleEn: "Open day", titleAr: "", bodyEn: "", bodyAr: "" };

test("every kind of content is made once, changed, and kept in its order", async () => {
  const { owner, site, as } = openSite();
  // Opinions hang on a member, so one has to exist before the table of paths is built. It also
  // means that the team list isn't empty when its own turn comes.
  const { id: memberId } = (await owner("POST", "/team", { nameEn: "Dr. Noor" })).body;
  for (const [path, record, change] of [
    ["/services", { nameEn: " Filling ", mins: 45, priceIqd: null }, { priceIqd: 50_000 }],
    ["/posts", post, { published: true }],
    ["/team", { nameAr: "د. نور", yearsExperience: 12 }, { archived: true }],
    ["/results", { captionEn: "A case" }, { consentConfirmed: true }],
    [`/team/${memberId}/comments`, { authorName: "M.", bodyEn: "Kind", rating: 5 }, { featured: true }],
  ] as const) {
    const made = await owner("POST", path, { ...record, clientRef: "form" });
    expect([path, made.status]).toEqual([path, 200]);
    // The same `clientRef` marks a repetition, which answers with the first record. The next
    // request leaves it out and therefore makes a second record from the same fields.
    expect((await owner("POST", path, { ...record, clientRef: "form" })).body).toEqual(made.body);
    const next = (await owner("POST", path, record)).body;
    expect(next.sortOrder).toBeGreaterThan(made.body.sortOrder);
    const changed = (await owner("PATCH", `${path}/${made.body.id}`, change)).body;
    // Compares the whole record, so a change that touched another field would fail. The service
    // made with `mins: 45` and `priceIqd: null` must differ only in its price of 50,000.
    expect(changed).toEqual({ ...made.body, ...change });
    const listed = (await owner("GET", path)).body.map(({ id }: { id: string }) => id);
    // Looks only at the end of the list: under `/team` the member made before the loop comes
    // first, and the two new ones follow.
    expect(listed.slice(-2)).toEqual([made.body.id, next.id]);
    // The dentist is of this clinic but may not edit the site, hence 403. For the second owner the
    // record isn't found among those of their own clinic, hence 404 and not a hint that it exists.
    for (const [ask, status] of [
      [as("dentist"), 403],
      [as("secondOwner"), 404],
    ] as const) {
      // The path stands on both sides so that a failure tells which kind of content it was.
      expect([path, (await site(ask)("PATCH", `${path}/${made.body.id}`, change)).status]).toEqual([
        path,
        status,
      ]);
    }
  }
});

// Each row has one fault in an otherwise acceptable record. The last has none in its body: fields
// are read before the member is looked up, so a faulty body would be answered with 400 before the
// unknown member could give 404.
test.each([
  ["/services", { nameEn: " ", nameAr: "" }, 400],
  ["/services", { nameEn: "Filling", priceIqd: 1.5 }, 400],
  ["/services", { nameEn: "Longer than patients can book", mins: 481 }, 400],
  ["/posts", { ...post, titleEn: "" }, 400],
  ["/posts", { ...post, kind: "advert" }, 400],
  ["/team", { nameEn: "Dr. Noor", yearsExperience: 120 }, 400],
  ["/results", { titleEn: "Case", serviceId: "nobody's" }, 400],
  ["/results", { titleEn: "Case", serviceId: "" }, 400],
  ["/team/nobody/comments", { bodyEn: "Kind" }, 404],
])("%s refuses %o", async (path, record, status) => {
  const { owner } = openSite();
  expect((await owner("POST", path, record)).status).toBe(status);
});

test("a change that makes no sense is refused, and what it meant still works", async () => {
  const { owner, upload } = openSite();
  const make = async (path: string, record: object) => (await owner("POST", path, record)).body.id;
  // Two members are needed to ask for Noor's opinion under Sara's path. Both ids exist in the
  // clinic, so only the check that they belong together can refuse it.
  const [noor, sara] = [await make("/team", { nameEn: "Noor" }), await make("/team", { nameEn: "Sara" })];
  const opinion = await make(`/team/${noor}/comments`, { bodyEn: "Kind" });
  const images = `/posts/${await make("/posts", post)}/images`;
  const image = { mediaId: await upload(), captionEn: "", captionAr: "" };
  // A new picture goes one place after the last. If this sort order were stored, the next place
  // would be beyond the integers that JavaScript counts exactly.
  const last = { id: await make(images, image), sortOrder: Number.MAX_SAFE_INTEGER };
  for (const [path, change, status] of [
    [`/team/${noor}`, { photoMediaId: "" }, 400],
    [`/team/${sara}/comments/${opinion}`, { bodyEn: "Not hers" }, 404],
    [images, { items: [last] }, 400],
  ] as const) {
    expect([path, (await owner("PATCH", path, change)).status]).toEqual([path, status]);
  }
  // Shows that the refused order left no trace: the first picture still has place 1, so the next
  // one gets 2.
  expect((await owner("POST", images, image)).body.sortOrder).toBe(2);
});

test("a colleague's change is never replaced unseen", async () => {
  const { owner } = openSite();
  const { id } = (await owner("POST", "/posts", post)).body;
  await owner("PATCH", `/posts/${id}`, { titleEn: "Open week" });
  // `seen` lists the texts that the editor had before them. The stored title is "Open week" by now
  // and not "Open day", so the change is refused and the answer carries the present title.
  const late = await owner("PATCH", `/posts/${id}`, {
    titleEn: "Open night",
    seen: { titleEn: ["Open day"] },
  });
  expect(late).toMatchObject({ status: 409, body: { present: { titleEn: "Open week" } } });
});

test("photos of a patient are published only with consent, and leave the site with it", async () => {
  const { owner, upload } = openSite();
  const { id } = (await owner("POST", "/results", { titleEn: "Case" })).body;
  const change = async (changes: object) => (await owner("PATCH", `/results/${id}`, changes)).body;
  // From here on the case has a photo without consent, which is what makes the first attempt to
  // publish fail.
  await change({ beforeMediaId: await upload() });
  expect(await change({ published: true })).toMatchObject({ error: "no_consent" });
  await change({ consentConfirmed: true });
  expect(await change({ published: true })).toMatchObject({ published: true });
  // The newest revision is the one in which the case was published with consent. It is kept to try
  // later whether it can put the photo back in public.
  const [{ id: whilePublic }] = (await owner("GET", "/revisions?entity=result")).body.revisions;
  expect(await change({ consentConfirmed: false })).toMatchObject({
    published: false,
    consentConfirmed: false,
  });

  // The version says published and consented, but consent was withdrawn after it. Going back must
  // not overrule that.
  await owner("POST", "/revisions/revert", { revisionId: whilePublic });
  const today = async () => (await owner("GET", "/results")).body[0];
  expect(await today()).toMatchObject({ published: false, consentConfirmed: false });
  // Also when they agree again, somebody has to publish it.
  await change({ consentConfirmed: true });
  // Now consent is there again, and the same version still can't publish: the case keeps its
  // present unpublished state.
  await owner("POST", "/revisions/revert", { revisionId: whilePublic });
  expect(await today()).toMatchObject({ published: false, consentConfirmed: true });

  // Another patient agrees to their own photo, and not to that of the first.
  const [{ id: withFirst }] = (await owner("GET", "/revisions?entity=result")).body.revisions;
  // `withFirst` holds the first photo with consent. The new photo and its own consent then arrive
  // in one change, which gives `withOther` the same flags for a different photo.
  const beforeMediaId = await upload();
  await change({ beforeMediaId, consentConfirmed: true });
  const [{ id: withOther }] = (await owner("GET", "/revisions?entity=result")).body.revisions;
  await change({ titleEn: "Another case", published: true });
  // This version has the photo that the case shows now, so its consent still holds. The title goes
  // back to "Case", and the case stays public although the version itself was unpublished.
  await owner("POST", "/revisions/revert", { revisionId: withOther });
  expect(await today()).toMatchObject({ titleEn: "Case", published: true, consentConfirmed: true });
  // Here the photo changes back to the first one. The present consent was given for the other, so
  // both consent and publication fall.
  await owner("POST", "/revisions/revert", { revisionId: withFirst });
  expect(await today()).toMatchObject({ published: false, consentConfirmed: false });
  expect((await today()).beforeMediaId).not.toBe(beforeMediaId);

  // Nor to one that is added after the case was brought back without photos.
  await change({ consentConfirmed: true });
  // The last in the list is the case as it was made, before it had a photo.
  const earliest = (await owner("GET", "/revisions?entity=result")).body.revisions.at(-1);
  await owner("POST", "/revisions/revert", { revisionId: earliest.id });
  expect(await today()).toMatchObject({ beforeMediaId: null });
  // Consent confirmed before the return doesn't carry over to this photo, so publishing is refused
  // until it is confirmed again.
  await change({ beforeMediaId: await upload() });
  expect(await change({ published: true })).toMatchObject({ error: "no_consent" });
});

// Each row gets the upload as a function and not as an id, because the clinic is opened only
// inside the test. The boolean is what both publication and consent should be after the change: a
// new photo ends them, removing one doesn't.
test.each<[string, change: (id: () => Promise<string>) => Promise<object>, isPublic: boolean]>([
  ["another one in place of the first", async (photo) => ({ beforeMediaId: await photo() }), false],
  ["a second one", async (photo) => ({ afterMediaId: await photo() }), false],
  ["none in place of the first", async () => ({ beforeMediaId: null }), true],
  [
    "another one to which the patient agrees",
    async (photo) => ({ beforeMediaId: await photo(), consentConfirmed: true }),
    true,
  ],
])(
  "a published case that gets %s stays public only if its patient agrees to all photos",
  async (_what, changeOf, isPublic) => {
    const { owner, upload } = openSite();
    const { id } = (await owner("POST", "/results", { titleEn: "Case" })).body;
    const change = async (changes: object) => (await owner("PATCH", `/results/${id}`, changes)).body;
    // Whoever confirms the consent first and then adds the photos means these.
    await change({ consentConfirmed: true });
    await change({ beforeMediaId: await upload() });
    expect(await change({ published: true })).toMatchObject({ published: true });
    // The `clientRef` lets the very same request be sent again at the end as a late repetition.
    const asked = { ...(await changeOf(upload)), clientRef: "photo" };
    const state = { published: isPublic, consentConfirmed: isPublic };
    expect(await change(asked)).toMatchObject(state);
    // Where the case stayed public there is no lost consent to win back, so the rest doesn't
    // apply.
    if (isPublic) return;
    expect(await change({ published: true })).toMatchObject({ error: "no_consent" });
    // Consent and publication may come in one change. After it, a repetition that were carried out
    // anew would take both away again.
    await change({ consentConfirmed: true, published: true });
    // A late repetition changes nothing.
    expect(await change(asked)).toMatchObject({ published: true, consentConfirmed: true });
  },
);

test("nobody confirms the consent for a photo that they haven't seen", async () => {
  const { owner, upload } = openSite();
  const { id } = (await owner("POST", "/results", { titleEn: "Case" })).body;
  // Both photos are uploaded, but only the second is put on the case. The first plays the part of
  // an outdated view.
  const [first, second] = [await upload(), await upload()];
  await owner("PATCH", `/results/${id}`, { beforeMediaId: second });
  const confirm = (photo: string) =>
    owner("PATCH", `/results/${id}`, {
      consentConfirmed: true,
      seen: { beforeMediaId: [photo], afterMediaId: [""] },
    });
  // The refusal also tells what stands now, including that the consent is still unconfirmed.
  // Confirming with the second photo then goes through.
  expect(await confirm(first)).toMatchObject({
    status: 409,
    body: { error: "changed_meanwhile", present: { consentConfirmed: false, beforeMediaId: second } },
  });
  expect((await confirm(second)).body).toMatchObject({ consentConfirmed: true });
});

// `on` brings the record to the site and `off` takes it away. The team row archives instead of
// unpublishing, so both ways of taking something off are covered.
test.each([
  ["service", { nameEn: "Filling" }, { siteVisible: true }, { siteVisible: false }],
  ["post", post, { published: true }, { published: false }],
  ["team", { nameEn: "Dr. Noor" }, { published: true }, { archived: true }],
  ["comment", { bodyEn: "Kind" }, { published: true, featured: true }, { published: false, featured: false }],
])(
  "an older text of a %s brings nothing back to the site that was taken off it",
  async (entity, record, on, off) => {
    const { owner } = openSite();
    const member = (await owner("POST", "/team", { nameEn: "Dr. Sara" })).body.id;
    const path = { service: "/services", post: "/posts", team: "/team", comment: `/team/${member}/comments` }[
      entity
    ];
    const { id } = (await owner("POST", path ?? "", record)).body;
    const change = (changes: object) => owner("PATCH", `${path}/${id}`, changes);
    const revisions = async () => (await owner("GET", `/revisions?entity=${entity}`)).body.revisions;
    const restore = (revisionId: string) => owner("POST", "/revisions/revert", { revisionId });
    await change(on);
    const [whilePublic] = await revisions();
    // Picks the first English text of the record: `titleEn` for the post, `bodyEn` for the
    // opinion, `nameEn` for the others.
    const [field = ""] = Object.keys(record).filter((name) => name.endsWith("En"));
    // The text must change before the record is taken off. Otherwise the older version would
    // differ only in visibility, and there would be nothing to bring back.
    await change({ [field]: "Changed" });
    await change(off);
    // Newest first: taken off, text changed, made public. The second differs from the present only
    // in visibility, which a revert doesn't bring back, so it counts as standing now. The third
    // has the older text and doesn't.
    expect((await revisions()).slice(0, 3).map(({ standsNow }: { standsNow: boolean }) => standsNow)).toEqual(
      [...[true, true, false]],
    );
    expect((await restore(whilePublic.id)).body).toEqual({ ok: true });
    const now = (await owner("GET", path ?? "")).body.find((one: { id: string }) => one.id === id);
    expect(now).toMatchObject({ ...record, ...off });
    // After the first restore only the visibility differs from that version, so a second one has
    // nothing to do.
    expect(await restore(whilePublic.id)).toMatchObject({ status: 409, body: { error: "no_change" } });
  },
);

test("an older version brings back the record with its gallery, and can be taken back itself", async () => {
  const { owner, upload, platform } = openSite();
  // A test picture takes 60 bytes, so this counts the pictures that use up the clinic's room.
  const pictures = () => storageUsage(platform, seats.owner.clinicId).usedBytes / 60;
  const { id } = (await owner("POST", "/posts", post)).body;
  const images = `/posts/${id}/images`;
  const addImage = async (captionEn: string) =>
    (await owner("POST", images, { mediaId: await upload(), captionEn, captionAr: "" })).body.id;
  const first = await addImage("First");
  const second = await addImage("Second");
  const shown = async () => ({
    title: (await owner("GET", "/posts")).body[0].titleEn,
    captions: (await owner("GET", images)).body
      .filter(({ archived }: { archived: boolean }) => !archived)
      .map(({ captionEn }: { captionEn: string }) => captionEn),
  });
  const before = await shown();
  // "First" is renamed and "Second" archived in one request, which makes one revision and leaves a
  // single picture that counts.
  await owner("PATCH", images, {
    items: [
      { id: first, captionEn: "Changed", sortOrder: 2 },
      { id: second, archived: true },
    ],
  });
  await owner("PATCH", `/posts/${id}`, { titleEn: "Another title" });
  expect(pictures()).toBe(1);
  await addImage("Third");
  const after = await shown();

  const { revisions } = (await owner("GET", "/revisions?entity=post")).body;
  // Newest first: third picture, title, gallery change, second picture, first picture, creation.
  // Index 3 is therefore the moment at which `before` was taken.
  expect(revisions.map(({ summary }: { summary: string[] }) => summary)).toEqual([
    ["images"],
    ["title_en"],
    ["images"],
    ["images"],
    ["images"],
    ["kind", "title_en"],
  ]);
  await owner("POST", "/revisions/revert", { revisionId: revisions[3].id });
  expect(await shown()).toEqual(before);
  // The revert is itself the newest revision now, so the one after it is the state that the revert
  // replaced.
  const [, lastChange] = (await owner("GET", "/revisions?entity=post")).body.revisions;
  await owner("POST", "/revisions/revert", { revisionId: lastChange.id });
  expect(await shown()).toEqual(after);
  expect(pictures()).toBe(2);

  // An archive may bring versions that name another clinic's picture.
  const theirs = {
    id: "theirs",
    clinicId: clinics.dhifaf.id,
    captionEn: "Theirs",
    captionAr: "",
    sortOrder: 1,
  };
  platform.store.insert("siteImages", { ...theirs, mediaId: await upload() });
  // Makes the first picture of the stored versions point at the other clinic's row. If the revert
  // wrote to it, its caption would become "First".
  platform.store.exec("update siteRevisions set standing = json_set(standing, '$.images[0].id', 'theirs')");
  await owner("POST", "/revisions/revert", { revisionId: revisions[3].id });
  expect(platform.store.get("select captionEn from siteImages where id = 'theirs'")).toEqual({
    captionEn: "Theirs",
  });
});

test("the first change of a record keeps how it was before, under nobody's name", async () => {
  const { owner, platform, as } = openSite();
  // Written straight to the store, so the service has no revision yet when its first change comes.
  platform.store.insert("siteServices", {
    ...{
      id: "old",
      clinicId: seats.owner.clinicId,
      nameEn: "Filling",
      nameAr: "حشوة",
      mins: 45,
      sortOrder: 1,
    },
  });
  await owner("PATCH", "/services/old", { nameEn: "Fillings" });
  const { revisions } = (await owner("GET", "/revisions?entity=service")).body;
  // One change gives two revisions: the new state under the owner's name, and below it the earlier
  // state with an empty summary.
  expect(revisions).toMatchObject([
    { name: "Fillings", changedByName: seats.owner.fullName, summary: ["name_en"] },
    { name: "Filling", changedByName: "", summary: [] },
  ]);
  // An archive may bring versions with fields that services don't have.
  platform.store.exec("update siteRevisions set standing = json_set(standing, '$.nickname', 'Old')");
  await owner("POST", "/revisions/revert", { revisionId: revisions[1].id });
  expect((await owner("GET", "/services")).body).toMatchObject([{ nameEn: "Filling", nameAr: "حشوة" }]);

  // What the owner undoes in the activity log can be taken back here, too.
  const { rows } = (await as("owner")("GET", "/api/staff/activity")).body;
  // The newest activity is the revert just made. Undoing it brings "Fillings" back and must show
  // up as a revision of its own.
  await as("owner")("POST", `/api/staff/activity/${rows[0].id}/undo`);
  const [undone] = (await owner("GET", "/revisions?entity=service")).body.revisions;
  expect(undone).toMatchObject({ name: "Fillings", summary: ["name_en"] });
});

test("whoever has a dentist's name on the team page is booked with that dentist", async () => {
  const { owner, ask, platform } = openSite();
  const { id } = (await owner("POST", "/team", { nameEn: seats.dentist.fullName })).body;
  await owner("PATCH", `/team/${id}`, { published: true });
  expect((await ask("GET", "/api/site/team")).body.members).toMatchObject([{ id, bookable: true }]);
  // Reads the row itself, since the public answer tells only that the member is bookable and not
  // with whom.
  const bookedWith = () => platform.store.get("select staffId from siteTeam where id = ?", id);
  expect(bookedWith()).toEqual({ staffId: seats.dentist.id });
  // A corrected title or a second name is still the same person.
  await owner("PATCH", `/team/${id}`, { nameEn: "Dr Rand" });
  expect(bookedWith()).toEqual({ staffId: seats.dentist.id });
  // The name of another member of staff moves the link, whereas "Dr Rand" before it matched
  // closely enough to keep it.
  await owner("PATCH", `/team/${id}`, { nameEn: seats.secure.fullName });
  expect(bookedWith()).toEqual({ staffId: seats.secure.id });
});
