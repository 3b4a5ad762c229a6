/*
 * Drives the rendered team editor in a browser and compares what it shows with what the fixture
 * has stored. Every test starts from two unpublished members with no reviews. Tests then shape the
 * shared `site`: `trouble` refuses or holds a request, and a direct change to `lists` plays a
 * colleague. Both must be set before the press that they are meant to affect. `site.writes` tells
 * what was really sent.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { SiteTeamMember, TeamComment } from "../../../data/records/site.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import {
  button,
  doesReloadAsk,
  picture,
  renderSite,
  type SiteFixture,
  siteFixture,
  toast,
} from "../parts/site-fixture.tsx";
import { TeamEditor } from "./TeamEditor.tsx";

/**
 * `fields` is spread last, so it overrides the defaults. Ids have to be numeric, because
 * `sortOrder` is made from them.
 */
const member = (id: string, fields: Partial<SiteTeamMember> = {}): SiteTeamMember => ({
  ...{ id, nameEn: `Dr. ${id}`, nameAr: "", titleEn: "", titleAr: "", bioEn: "", bioAr: "" },
  ...{ credentialsEn: "", credentialsAr: "", yearsExperience: null, photoMediaId: null },
  ...{ published: false, archived: false, sortOrder: Number(id) },
  ...fields,
});

const review: TeamComment = {
  ...{ id: "r1", authorName: "Sara", bodyEn: "Kind", bodyAr: "", rating: 5, featured: false },
  ...{ published: true, archived: false, sortOrder: 1 },
};

let site: SiteFixture;
beforeEach(async () => {
  await page.viewport(1000, 900);
  // An opened card reads its member's reviews, so each card that a test opens needs a list here.
  // `made-2` isn't among the two members below: it is for one that is created during a test.
  const comments = Object.fromEntries(["1", "2", "made-2"].map((id) => [`/team/${id}/comments`, []]));
  site = siteFixture({ "/team": [member("1"), member("2")], ...comments });
});

test("a new member needs a name in one language, opens and can be published", async () => {
  await renderSite(<TeamEditor />);
  await button("Add a team member").click();
  await page.getByLabelText("Title / speciality · English").fill("Orthodontist");
  // Refused, because `isFilled` looks at the two names and a title doesn't count.
  await button("Add member").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);
  // The Arabic name alone is enough, since `isFilled` joins both names before it looks.
  await page.getByLabelText("Name · Arabic").fill("د. رند");
  await button("Add member").click();
  // The upload button belongs to a member's card, so seeing it proves that the new card has opened
  // by itself.
  await expect.element(button("Upload a photo")).toBeVisible();
  await button("Publish").click();
  await expect.element(page.getByText("Live", { exact: true })).toBeVisible();
  expect(site.lists["/team"]?.at(-1)).toMatchObject({
    ...{ nameAr: "د. رند", titleEn: "Orthodontist", yearsExperience: null, published: true },
  });
});

test("years are whole, and stay within 90", async () => {
  await renderSite(<TeamEditor />);
  await button("Edit").click();
  const years = page.getByLabelText("Years of experience");
  await expect.element(years).toHaveValue("");
  // What is typed, what the field then shows and what is sent. 120 stays readable but is sent as
  // 90, 7.5 is cut to 7, and an empty field is sent as null, not as 0.
  for (const [typed, shown, sent] of [
    ["120", "120", 90],
    ["007", "007", 7],
    ["1a2", "12", 12],
    ["٣٠ سنة", "30", 30],
    ["٧٫٥", "7.5", 7],
    ["", "", null],
  ] as const) {
    await years.fill(typed);
    await expect.element(years).toHaveValue(shown);
    await button("Save member").click();
    await expect.poll(() => site.writes.at(-1)?.[1]).toMatchObject({ yearsExperience: sent });
    // After saving, the field is filled from the stored record: "007" turns into "7" and "120"
    // into "90".
    await expect.element(years).toHaveValue(`${sent ?? ""}`);
  }
});

test.each<[Lang, edit: string, publish: string, told: string]>([
  ["en", "Edit", "Publish", "This needs the owner."],
  ["ar", "تعديل", "نشر", "هذا من صلاحية المالك."],
])("the platform's own words for a refusal are shown (%s)", async (lang, edit, publish, told) => {
  // A returned `Response` takes the place of the real answer, while undefined lets the request
  // through.
  site.trouble = (request) =>
    request.startsWith("PATCH")
      ? Response.json(
          { error: "forbidden", messageEn: "This needs the owner.", messageAr: "هذا من صلاحية المالك." },
          { status: 403 },
        )
      : undefined;
  await renderSite(<TeamEditor />, { lang });
  await button(edit).click();
  await button(publish).click();
  await toast(told);
});

test("two portraits are uploaded at once, each into its place, while the form is being saved", async () => {
  await renderSite(<TeamEditor />);
  // The input is looked up at each call, because the second picture is for another card than the
  // first.
  const choose = (name: string) =>
    userEvent.upload(document.querySelector("input[type=file]") as HTMLElement, picture(name));
  // Two gates, opened by hand at the end: `arrived` holds the first picture's upload, `saved` the
  // second member's form.
  const arrived = Promise.withResolvers<void>();
  const saved = Promise.withResolvers<void>();
  site.trouble = (request, when) => {
    if (when === "after") return;
    if (request === "PUT /upload/1") return arrived.promise;
    // Holds only a change that carries a name. The PATCH with member 2's portrait has none, so it
    // can pass while the form is still waiting.
    if (request === "PATCH /team/2" && site.writes.at(-1)?.[1].nameEn) return saved.promise;
  };
  await button("Edit").click();
  await choose("one.png");
  await expect.element(button("Uploading…")).toHaveAttribute("aria-disabled", "true");
  await button("Edit").click();
  await page.getByLabelText("Name · English").fill("Dr. Rand");
  await button("Save member").click();
  // Makes sure that the save is under way before the second picture is chosen.
  await expect.element(page.getByLabelText("Years of experience")).toHaveAttribute("readonly");
  await choose("two.png");
  await expect.element(page.getByRole("img", { name: "Photo set" })).toBeVisible();
  arrived.resolve();
  saved.resolve();
  // The first picture arrives when another card is open and must still go to member 1. The saved
  // form must not wipe out the portrait that was attached meanwhile.
  await expect
    .poll(() => site.lists["/team"]?.map(({ nameEn, photoMediaId }) => [nameEn, photoMediaId]))
    .toEqual([
      ["Dr. 1", "media-1"],
      ["Dr. Rand", "media-2"],
    ]);
});

test("a colleague's newer portrait isn't hidden by the one that was uploaded here", async () => {
  await renderSite(<TeamEditor />);
  await button("Edit").click();
  await userEvent.upload(document.querySelector("input[type=file]") as HTMLElement, picture());
  await expect.element(page.getByRole("img", { name: "Photo set" })).toBeVisible();
  // Changes the stored record behind the editor's back. The editor learns of it from the answer to
  // “Publish”.
  Object.assign(site.lists["/team"]?.[0] ?? {}, { photoMediaId: "theirs" });
  await button("Publish").click();
  // The text is the line for a portrait without a preview, the image is the preview itself.
  // “theirs” was never uploaded here, so the text has to replace the image.
  await expect.element(page.getByText("Photo set")).toBeVisible();
  await expect.element(page.getByRole("img", { name: "Photo set" })).not.toBeInTheDocument();
});

test("an unsaved review counts as unsaved, and goes with the member's card only after a question", async () => {
  site.lists["/team/1/comments"] = [review];
  const dirty: boolean[] = [];
  await renderSite(<TeamEditor onDirtyChange={(isDirty) => dirty.push(isDirty)} />);
  await button("Edit").click();
  // The first press opened the member's card; the first “Edit” on the page is now that of the
  // review inside.
  await button("Edit").click();
  const text = page.getByLabelText("Review · English");
  await text.fill("Very kind");
  await expect.poll(() => dirty.at(-1)).toBe(true);
  expect(doesReloadAsk()).toBe(true);

  await button("Collapse section").click();
  await button("Keep editing").last().click();
  await expect.element(text).toHaveValue("Very kind");
  await button("Collapse section").click();
  await button("Discard changes").click();
  // The discarded review must also take back its report, or the page would go on counting as
  // unsaved.
  await expect.poll(() => dirty.at(-1)).toBe(false);
  await button("Edit").click();
  await expect.element(page.getByText("Kind", { exact: true })).toBeVisible();
  expect(site.writes).toEqual([]);
});
