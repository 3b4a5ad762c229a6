/*
 * Draws the whole site admin screen in a browser, with scripted posts in place of the platform, as
 * an owner, as somebody who edits the site, and as the operator. A table first checks which parts
 * each of them gets. The other tests mostly follow one typed title: through a change of tab, a
 * reload, a closed section, and a screen that is left and opened again. Drafts outlive an
 * unmounted screen, so the memory under "site-admin" is emptied before each test.
 */
import "../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { forget } from "../../data/page-memory.ts";
import type { SitePost } from "../../data/records/site.ts";
import { type Given, renderStaff } from "../workspace/staff-fixture.tsx";
import { OwnerOnlyNotice } from "./admins/OwnerOnlyNotice.tsx";
import { doesReloadAsk, siteFixture } from "./parts/site-fixture.tsx";
import { SiteAdminPortal } from "./SiteAdminPortal.tsx";

/**
 * The id must be a number in text form, since `sortOrder` is made from it: "1" gives 1, while a
 * word would give NaN.
 */
const post = (id: string): SitePost => ({
  ...{ id, kind: "post", titleEn: `Post ${id}`, titleAr: "", bodyEn: "", bodyAr: "" },
  ...{ published: false, archived: false, sortOrder: Number(id) },
});

const EDITOR: Given["session"] = { isContentAdmin: true };
const OWNER: Given["session"] = { isSuperAdmin: true, isContentAdmin: true };
const OPERATOR: Given["session"] = { isPlatformSuper: true, isStudioContentAdmin: true };

beforeEach(async () => {
  await page.viewport(1000, 900);
  // The same name that the portal gives its `DraftKeeper`. A title left by one test would
  // otherwise open the forms in the next one.
  forget("site-admin");
  siteFixture({ "/posts": [post("1")] });
});

/**
 * `given` is spread last, so a path or session in it wins over the first two arguments.
 */
const open = (session: Given["session"], path = "/app/siteadmin", given: Given = {}) =>
  renderStaff(<SiteAdminPortal />, { path, session, ...given });
/**
 * Matches a part of the name. "Posts & events" therefore still finds the tab once "Unsaved
 * changes" has been added to its label.
 */
const tab = (name: string) => page.getByRole("tab", { name });
const advanced = page.getByRole("button", { name: "Edit the content here" });
const titleField = page.getByLabelText("Title · English");

/**
 * The forms must be on the screen already. "Edit" has to match exactly, or "Edit the content here"
 * and "Open site in edit mode" would match too.
 */
async function typeTitle(title: string): Promise<void> {
  await tab("Posts & events").click();
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  await titleField.fill(title);
}

// The last column lists the marks that are found, in the order of `marks` and not of the screen. A
// row without a path gets the default of `open`, because an undefined argument counts as a missing
// one.
test.each<[who: string, Given, shown: string]>([
  ["the owner", { session: OWNER }, "open-site-edit"],
  [
    "the owner as a receptionist",
    { session: { ...OWNER, role: "receptionist" } },
    "open-site-edit siteadmin-no-access",
  ],
  ["somebody who edits the site", { session: EDITOR }, "open-site-edit siteadmin-no-access"],
  [
    "the same in edit mode",
    { session: EDITOR, path: "/app/siteadmin?edit=1" },
    "website-tabs siteadmin-no-access",
  ],
  ["the operator", { session: OPERATOR }, "open-site-edit siteadmin-no-access siteadmin-advanced-toggle"],
  [
    "the operator in edit mode",
    { session: OPERATOR, path: "/app/siteadmin?edit=1" },
    "website-tabs siteadmin-no-access",
  ],
])("what the screen has for %s", async (_, { session, path }, shown) => {
  const { container } = await open(session, path);
  const marks = ["website-tabs", "open-site-edit", "siteadmin-no-access", "siteadmin-advanced-toggle"];
  expect(marks.filter((mark) => container.querySelector(`[data-${mark}]`)).join(" ")).toBe(shown);
  await expect
    .element(page.getByRole("link", { name: "Contact details" }))
    .toHaveAttribute("href", `${location.origin}/site/contact-details`);
});

test("the notice that only the owner decides can say what", async () => {
  await renderStaff(<OwnerOnlyNotice isAr={false} text="Only the owner changes prices." />);
  await expect.element(page.getByText("Only the owner changes prices.")).toHaveRole("status");
});

// Starts with `doesReloadAsk()` false, so that the later true can only come from the typed title.
test("an unsaved text stays while another tab shows, and a reload asks until it is saved", async () => {
  await open(EDITOR, "/app/siteadmin?edit=1");
  expect(doesReloadAsk()).toBe(false);
  await typeTitle("Half a title");
  await tab("Brand & identity").click();
  await expect.element(titleField).not.toBeVisible();
  await expect.element(tab("Posts & events Unsaved changes")).toBeVisible();
  // Five are the tabs of `WebsiteEditor`, the rest belong to what else the screen shows. Tabs in
  // hidden panels are not counted by role.
  expect(page.getByRole("tab").all()).toHaveLength(5 + 6);
  expect(doesReloadAsk()).toBe(true);

  // Puts the focus into the row of tabs, where End then goes to the last one, "Posts & events".
  await tab("Brand & identity").click();
  await userEvent.keyboard("{End}");
  await expect.element(tab("Posts & events")).toHaveFocus();
  await expect.element(titleField).toHaveValue("Half a title");
  await page.getByRole("button", { name: "Save post" }).click();
  await expect.element(page.getByText("Unsaved changes")).not.toBeInTheDocument();
  expect(doesReloadAsk()).toBe(false);
});

test("a double click opens the advanced section, and a record in it", async () => {
  await open(OPERATOR);
  // If the second click counted, it would close the section that the first one had just opened.
  await advanced.dblClick();
  await tab("Posts & events").click();
  await page.getByRole("button", { name: "Edit", exact: true }).dblClick();
  await expect.element(titleField).toBeVisible();
});

test("closing the advanced section asks before an unsaved text goes", async () => {
  await open(OPERATOR);
  await advanced.click();
  await typeTitle("Unsaved");
  // The same button closes the section. With an unsaved title it has to ask first, and "Keep
  // editing" must leave both the form and its text.
  await advanced.click();
  await page.getByRole("button", { name: "Keep editing" }).last().click();
  await expect.element(titleField).toHaveValue("Unsaved");
  await advanced.click();
  await page.getByRole("button", { name: "Discard changes" }).click();
  await expect.element(tab("Posts & events")).not.toBeInTheDocument();
  expect(doesReloadAsk()).toBe(false);
  // The section is mounted anew and starts at the first tab, so the posts have to be chosen again.
  // The title field stays away because the draft was discarded, not just hidden.
  await advanced.click();
  await tab("Posts & events").click();
  await expect.element(page.getByText("Post 1")).toBeVisible();
  await expect.element(titleField).not.toBeInTheDocument();
});

// Both leave from `edit=1` and come back without it. The operator finds the text in the unfolded
// section, the editor above the rest of the screen.
test.each([
  ["the operator, in the advanced section", OPERATOR],
  ["anybody else, who left the edit mode", EDITOR],
])("an unsaved text shows again after a look at another screen: %s", async (_, session) => {
  const view = await open(session, "/app/siteadmin?edit=1");
  await typeTitle("Half a title");
  await view.unmount();
  await open(session);
  // No tab is clicked before this: the form with the left text brings its own tab to the front.
  await expect.element(titleField).toBeVisible();
  await expect.element(titleField).toHaveValue("Half a title");
});

// An opened form leaves a draft behind as well, but one without typed text, which `isUnsaved`
// doesn't count.
test("a form that was only opened doesn't bring the edit mode back", async () => {
  const view = await open(EDITOR, "/app/siteadmin?edit=1");
  await tab("Posts & events").click();
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  await expect.element(titleField).toBeVisible();
  await view.unmount();
  await open(EDITOR);
  // This button depends on the address alone and would also show beside left forms. It tells that
  // the screen is drawn; the missing tab below is the real check.
  await expect.element(page.getByRole("button", { name: "Open site in edit mode" })).toBeVisible();
  await expect.element(tab("Posts & events")).not.toBeInTheDocument();
});
