/*
 * Tests the history of the site's content in a narrow browser window against a simulated site.
 * Each test supplies the versions per kind of content through answer, and the answer to a restore
 * where it needs one. From there the tests follow a version from its row through the question to
 * the write, and look at what changes around the panel: other editors, the session and the logo.
 * Lost and late answers are made with site.trouble.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CLINIC_LOGO_EVENT } from "../../../data/api/clinic-logo.ts";
import type { SitePost, SiteRevision } from "../../../data/records/site.ts";
import { button, renderSite, type SiteFixture, siteFixture } from "../parts/site-fixture.tsx";
import { PostsEditor } from "../posts/PostsEditor.tsx";
import { RevisionHistoryPanel } from "./RevisionHistoryPanel.tsx";

/**
 * standsNow is false by default, which offers Restore even on the first row. Passing undefined
 * replaces that false, and the panel then has to decide by position.
 */
const revision = (id: string, fields: Partial<SiteRevision> = {}): SiteRevision => ({
  ...{ id, name: `Post ${id}`, nameAr: "", changedByName: "Noor Hassan", changedByNameAr: "نور حسن" },
  ...{ createdAt: "2025-03-09T11:05:00.000Z", summary: ["title_en"] },
  standsNow: false,
  ...fields,
});

const post: SitePost = {
  ...{ id: "1", kind: "post", titleEn: "New title", titleAr: "", bodyEn: "", bodyAr: "" },
  ...{ published: true, archived: false, sortOrder: 1 },
};

let site: SiteFixture;
/**
 * The kind is part of the key, so each tab gets its own list of versions.
 */
const answer = (entity: string, revisions: SiteRevision[]) => {
  site.answers[`GET /revisions?entity=${entity}`] = () => ({ revisions });
};
beforeEach(async () => {
  await page.viewport(390, 900);
  site = siteFixture({ "/posts": [post] });
});

const tab = (name: string) => page.getByRole("tab", { name, exact: true });
const rows = page.getByRole("tabpanel").getByRole("listitem");

test("a version says whose it is, who saved it, when, and what had changed", async () => {
  answer("brand", [
    revision("1", { name: "", changedByName: "", summary: [], standsNow: undefined }),
    revision("2", { name: "", createdAt: "long ago", summary: ["hero_sub_ar", "socials"] }),
    revision("3", { name: "", standsNow: true }),
  ]);
  const view = await renderSite(<RevisionHistoryPanel />);
  // With no name, no author and no summary the row falls back to the kind, "System" and "Minor
  // edit". 11:05 in UTC is shown as 14:05, three hours ahead.
  await expect.element(rows.nth(0)).toMatchTextContent(/Brand.*by System.*9 Mar 2025, 14:05.*Minor edit/);
  // A date that can't be read is shown as it came. A field without a label of its own in English
  // loses its underscores: hero_sub_ar becomes "hero sub ar".
  await expect
    .element(rows.nth(1))
    .toMatchTextContent(/by Noor Hassan.*long ago.*Changed:hero sub arsocials/);
  // The first one stands now, also where the platform doesn't say so, and the third says the same.
  await expect.element(rows.nth(1).getByRole("button", { name: "Restore" })).toBeVisible();
  await expect.element(rows.nth(0).getByRole("button")).not.toBeInTheDocument();
  await expect.element(rows.nth(2).getByRole("button")).not.toBeInTheDocument();
  await view.unmount();
  await renderSite(<RevisionHistoryPanel />, { lang: "ar" });
  await expect.element(rows.nth(1)).toMatchTextContent(/نور حسن.*النص التمهيدي · العربية.*روابط التواصل/);
});

test("only the versions of the chosen kind show, eight at first", async () => {
  const late = Promise.withResolvers<void>();
  answer("team", [revision("1", { name: "Somebody of the team" })]);
  // Nine versions, one more than are shown at first, so that a second step has exactly one row to
  // add.
  answer(
    "post",
    [...Array(9).keys()].map((index) => revision(`${index}`)),
  );
  // Holds back the answer for the team until the posts are on the screen. It then arrives late and
  // must not replace them.
  site.trouble = (request, when) =>
    request.endsWith("=team") && when === "after" ? late.promise : undefined;
  await renderSite(<RevisionHistoryPanel />);
  await expect.element(page.getByText("No edits recorded yet.")).toBeVisible();
  await tab("Team").click();
  // The arrow key moves the focus from Team to Posts and chooses that tab as well, without a
  // click.
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(tab("Posts")).toHaveFocus();
  await expect.element(page.getByText("8/9")).toBeVisible();
  late.resolve();
  await button("Show more").click();
  await expect.element(page.getByText("9/9")).toBeVisible();
  await expect.element(button("Show more")).not.toBeInTheDocument();
  expect(rows.elements()).toHaveLength(9);
  await expect.element(page.getByText("Somebody of the team")).not.toBeInTheDocument();
});

test("bringing a version back asks first, then shows it everywhere and keeps unsaved texts", async () => {
  const refreshSession = vi.fn(async () => {});
  answer("post", [revision("1"), revision("2", { name: "Spring offer" })]);
  site.answers["POST /revisions/revert"] = () => {
    // Changes the title on the site alone. "Old title" can therefore reach the screen just by
    // reading the posts again.
    Object.assign(site.lists["/posts"]?.[0] ?? {}, { titleEn: "Old title" });
    return { ok: true };
  };
  const screen = (
    <>
      <PostsEditor />
      <RevisionHistoryPanel />
    </>
  );
  await renderSite(screen, { staff: { refreshSession } });
  await button("Edit").click();
  await page.getByLabelText("Body · English").fill("Half a text");
  await tab("Posts").click();
  // Index 1 is the second row, version 2, since the first row has a button too.
  await button("Restore", 1).click();
  const question = page.getByRole("alertdialog");
  await expect.element(question).toMatchTextContent(/Spring offer · 9 Mar 2025, 14:05 · by Noor Hassan/);
  // The first press opens the question and nothing more. The write comes with the second Restore,
  // inside the dialog.
  expect(site.writes).toEqual([]);
  await question.getByRole("button", { name: "Restore" }).click();
  await expect.element(page.getByText("Version restored")).toBeVisible();
  await expect.element(page.getByText("Old title")).toBeVisible();
  // The reload brings a new title into the post while its body is being edited, and the unsaved
  // body has to survive that.
  await expect.element(page.getByLabelText("Body · English")).toHaveValue("Half a text");
  await expect.element(question).not.toBeInTheDocument();
  expect(site.writes).toEqual([["POST /revisions/revert", { revisionId: "2" }]]);
  // A post changes nothing in the session, unlike a version of the brand.
  expect(refreshSession).not.toHaveBeenCalled();
});

test("a version of the brand also brings back name and logo around the screen, even if an answer gets lost", async () => {
  const refreshSession = vi.fn(async () => {});
  const logos: unknown[] = [];
  // Collects what each logo event carries, so that the test sees both the value and how often it
  // was told.
  const note = (event: Event) => logos.push((event as CustomEvent).detail);
  addEventListener(CLINIC_LOGO_EVENT, note);
  onTestFinished(() => removeEventListener(CLINIC_LOGO_EVENT, note));
  answer("brand", [revision("1")]);
  site.answers["GET /api/staff/clinic-logo"] = () => ({ logoUrl: null });
  // An answer that arrives but says no: the restore counts as failed although the request itself
  // went well.
  site.answers["POST /revisions/revert"] = () => ({ ok: false });
  await renderSite(<RevisionHistoryPanel />, { staff: { refreshSession } });
  const restore = async () => {
    await button("Restore").click();
    await page.getByRole("alertdialog").getByRole("button", { name: "Restore" }).click();
  };
  await restore();
  await expect.element(page.getByText("Could not restore this version.")).toBeVisible();
  await expect.element(button("Restore")).toHaveFocus();
  // After a refusal neither the session nor the logo may have been touched.
  expect([refreshSession.mock.calls.length, logos]).toEqual([0, []]);
  site.answers["POST /revisions/revert"] = () => ({ ok: true });
  let isLost = false;
  // The version is restored, but the first answer is lost. The restore still has to end as a
  // success, with the session refreshed once and the logo told once.
  site.trouble = (request, when) => {
    if (request !== "POST /revisions/revert" || when !== "after" || isLost) return;
    isLost = true;
    throw new TypeError("connection lost");
  };
  await restore();
  await expect.element(page.getByText("Version restored")).toBeVisible();
  await expect.poll(() => logos).toEqual([{ url: null }]);
  expect(refreshSession).toHaveBeenCalledOnce();
});

test.each(["Brand", "Posts", "Team"])(
  "whoever brings a version back reads that removed photos come with it: %s",
  async (kind) => {
    // The panel opens on the brand, so that kind needs its versions whichever tab is chosen next.
    for (const entity of ["brand", "post", "team"]) answer(entity, [revision("1")]);
    await renderSite(<RevisionHistoryPanel />);
    await tab(kind).click();
    await button("Restore").click();
    await expect.element(page.getByRole("alertdialog")).toMatchTextContent(/comes? back too.* removed since/);
  },
);
