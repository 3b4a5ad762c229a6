/*
 * Tests the reviews of one member at the width of a phone, without the card around them. Each test
 * starts from two unpublished reviews, the second rated 3, and acts through the page. Three things
 * are then compared: the screen, the stored `site.lists` and the requests in `site.writes`. A
 * colleague is played by changing the stored record directly, between opening a form and saving
 * it, because that is what makes a save collide.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { TeamComment } from "../../../data/records/site.ts";
import { secondClick } from "../../../kit/press-fixture.ts";
import { button, renderSite, type SiteFixture, siteFixture, toast } from "../parts/site-fixture.tsx";
import { TestimonialsEditor } from "./TestimonialsEditor.tsx";

/**
 * The escaped form of the id `a?b`. Unescaped, the question mark would begin a query and the path
 * would end at `a`. The fixture's list has to be stored under the same escaped path.
 */
const PATH = "/team/a%3Fb/comments";

/**
 * Review 1 reads “Text 1” by “Patient 1”, which the tests look for on the page. Ids have to be
 * numeric for `sortOrder`.
 */
const review = (id: string, fields: Partial<TeamComment> = {}): TeamComment => ({
  ...{ id, authorName: `Patient ${id}`, bodyEn: `Text ${id}`, bodyAr: "", rating: null, featured: false },
  ...{ published: false, archived: false, sortOrder: Number(id) },
  ...fields,
});

let site: SiteFixture;
beforeEach(async () => {
  await page.viewport(390, 900);
  site = siteFixture({ [PATH]: [review("1"), review("2", { rating: 3 })] });
});

const render = () => renderSite(<TestimonialsEditor teamId="a?b" />);
/** The form for a new review stands above the open one. */
const added = (label: string) => page.getByLabelText(label).first();
/**
 * With only one form open, the first and the last field are the same one, so this also works
 * without a form for a new review.
 */
const edited = (label: string) => page.getByLabelText(label).last();

test("a new review and an open one stand beside each other, each with its own text", async () => {
  await render();
  await button("Edit").click();
  await edited("Review · English").fill("Changed");
  await button("Add a review").click();
  // The same words open the form and submit it, so this second press tries to save an empty
  // review, which is refused.
  await button("Add a review").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);

  // The spaces around the word must be gone from the request below.
  await added("Review · Arabic").fill(" شكراً ");
  // Both forms have a star 4. The first on the page belongs to the new review, as the request
  // below confirms.
  await button("4").click();
  await button("Add a review").click();
  await expect.element(page.getByText("شكراً", { exact: true })).toBeVisible();
  // Adding a review must leave the draft of the open one alone.
  await expect.element(edited("Review · English")).toHaveValue("Changed");
  await button("Save review").click();
  await expect.element(page.getByText("Changed", { exact: true })).toBeVisible();
  // A new review is sent whole. An edited one sends just what differs, with the value it started
  // from under `seen`, by which a colleague's change can be noticed.
  expect(site.writes).toEqual([
    [`POST ${PATH}`, { authorName: "", bodyEn: "", bodyAr: "شكراً", rating: 4, featured: false }],
    [`PATCH ${PATH}/1`, { bodyEn: "Changed", seen: { bodyEn: ["Text 1"] } }],
  ]);
});

test("a colleague's words are read before they are replaced, and what nobody has changed stays", async () => {
  await render();
  await button("Edit").click();
  await edited("Review · English").fill("Mine");
  // One of the two changes collides with the text typed here; the other is to a name that wasn't
  // touched.
  Object.assign(site.lists[PATH]?.[0] ?? {}, { bodyEn: "Theirs", authorName: "Corrected" });
  await button("Save review").click();
  // The first save replaces nothing: it quotes the colleague's text and takes over the corrected
  // name.
  await expect.element(page.getByText(/“Theirs”/)).toBeVisible();
  await expect.element(edited("Patient name")).toHaveValue("Corrected");
  await expect.element(button("No rating")).toHaveAttribute("aria-pressed", "true");
  // Now that their text has been shown, the same press goes through and replaces it.
  await button("Save review").click();
  await expect.element(page.getByText("Mine", { exact: true })).toBeVisible();
  expect(site.lists[PATH]?.[0]).toMatchObject({ bodyEn: "Mine", authorName: "Corrected", rating: null });
});

test("nothing in a review can be changed while it is saved", async () => {
  const saved = Promise.withResolvers<void>();
  // Keeps the save unanswered until `saved` is resolved, so the form can be tried in between.
  site.trouble = (request, when) =>
    request.startsWith("PATCH") && when === "after" ? saved.promise : undefined;
  await render();
  await button("Edit").click();
  await edited("Review · English").fill("Mine");
  await button("Save review").click();
  for (const label of ["Patient name", "Review · English", "Review · Arabic"]) {
    await expect.element(page.getByLabelText(label)).toHaveAttribute("readonly");
  }
  // Stars have no `readonly`, so the press does arrive, and `choose` in the fields has to ignore
  // it.
  await button("4").click();
  const featured = page.getByRole("checkbox", { name: "Feature on Home" });
  // The element's own `click` doesn't wait for the `aria-disabled` box to become enabled, and its
  // event still reaches the handler.
  (featured.element() as HTMLElement).click();
  await expect.element(button("No rating")).toHaveAttribute("aria-pressed", "true");
  await expect.element(featured).not.toBeChecked();
  saved.resolve();
  await expect.element(page.getByText("Mine", { exact: true })).toBeVisible();
});

test("what a colleague has taken away meanwhile isn't quoted", async () => {
  await render();
  await button("Edit", 1).click();
  await edited("Review · English").fill("Mine");
  await button("5").click();
  // Both fields changed here were emptied meanwhile, so there is a collision but nothing to quote.
  Object.assign(site.lists[PATH]?.[1] ?? {}, { bodyEn: "", rating: null });
  await button("Save review").click();
  await expect.element(page.getByText(/^Not saved yet. A colleague has changed the same/)).toBeVisible();
  // This equals the colleague's null, so the rating is no longer a change and is missing from the
  // last request. `seen` now holds the emptied text, not “Text 2”.
  await button("No rating").click();
  await button("Save review").click();
  await expect.element(page.getByText("Mine", { exact: true })).toBeVisible();
  expect(site.writes.at(-1)?.[1]).toEqual({ bodyEn: "Mine", seen: { bodyEn: [""] } });
});

test("says that a change wasn't saved, “Cancel” says nothing, and the focus goes back to “Edit”", async () => {
  await render();
  await button("Edit").click();
  // “Edit” is gone once the form is open, so the focus has to land on the closer.
  await expect.element(button("Close: Patient 1")).toHaveFocus();
  await edited("Patient name").fill("Somebody else");
  await button("Cancel").click();
  await expect.element(button("Edit")).toHaveFocus();
  expect(page.getByText("Change not saved").elements()).toEqual([]);

  // Presses the “Edit” that has just got the focus back. The stored name in the reopened form
  // shows that “Cancel” dropped the draft.
  await userEvent.keyboard("{Enter}");
  await expect.element(edited("Patient name")).toHaveValue("Patient 1");
  await edited("Patient name").fill("Somebody else");
  // Leaving by the closer loses the same change, but this time it is told.
  await button("Close: Patient 1").click();
  await toast("Change not saved");
  await expect.element(page.getByText("Patient 1")).toBeVisible();
  expect(site.writes).toEqual([]);
});

test("one press publishes, features, removes and restores a review", async () => {
  await render();
  // “Remove” has to come last, because an archived review has no buttons for publishing and
  // featuring.
  for (const [name, changes] of [
    ["Publish", { published: true }],
    ["Feature on Home", { featured: true }],
    ["Remove", { archived: true }],
  ] as const) {
    await button(name).click();
    await expect.poll(() => site.lists[PATH]?.[0]).toMatchObject(changes);
    // The next press would be lost while the list is busy. After “Publish” this finds the second
    // review's button, which does as well, since all of them share the list's `busy`.
    await expect.element(button(name)).not.toHaveAttribute("aria-disabled", "true");
  }
  const first = page.getByRole("listitem").first();
  await expect.element(first.getByText("Archived")).toBeVisible();
  await expect.element(first.getByText("Feature on Home")).toBeVisible();
  expect(
    first
      .getByRole("button")
      .elements()
      .map((one) => one.textContent),
  ).toEqual(["Edit", "Restore"]);
  // “Unpublish” shows that the review was still published while it was archived.
  await button("Restore").click();
  await expect.element(button("Unpublish")).toBeVisible();
});

test("a double click doesn't undo what its first click did", async () => {
  await render();
  for (const [name, opposite] of [
    ["Publish", "Unpublish"],
    ["Remove", "Restore"],
  ] as const) {
    await button(name).click();
    // Waits until the list is free again, so that the second click can only be stopped for being a
    // second click, not because of a save under way.
    await expect.element(button(opposite)).not.toHaveAttribute("aria-disabled", "true");
    secondClick(button(opposite));
  }
  await button("Edit").click();
  expect(site.writes.map(([, changes]) => changes)).toEqual([{ published: true }, { archived: true }]);
});

test("a failed read is told, and never looks like a member without reviews", async () => {
  site.trouble = (request) => (request === `GET ${PATH}` ? Response.json({}, { status: 500 }) : undefined);
  await render();
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  expect(page.getByText("No reviews yet.").elements()).toEqual([]);
  // The trouble has to be lifted before “Reload”, or the second read would fail too.
  site.trouble = () => undefined;
  await button("Reload").click();
  await expect.element(page.getByText("Text 1")).toBeVisible();
});

test("a rating is set and taken away by keyboard, and says what it is", async () => {
  await render();
  const stars = page.getByRole("img", { name: "3" });
  await expect.element(stars).toBeVisible();
  expect(stars.element().children).toHaveLength(3);
  await button("Edit", 1).click();
  const rating = page.getByRole("group", { name: "Rating" });
  // A star is named by its label, “No rating” by its text.
  const pressed = () =>
    rating
      .getByRole("button", { pressed: true })
      .elements()
      .map((one) => one.ariaLabel ?? one.textContent);
  expect(pressed()).toEqual(["3"]);
  const lit = () => rating.element().querySelectorAll("[data-lit=true]");
  expect(lit()).toHaveLength(3);
  // Pressing the chosen star again doesn't clear it: only “No rating” does.
  await button("3").click();
  expect(pressed()).toEqual(["3"]);
  // The click left the focus on star 3, so two tabs lead to star 5.
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  expect(lit()).toHaveLength(5);
  (button("No rating").element() as HTMLElement).focus();
  await userEvent.keyboard(" ");
  expect(pressed()).toEqual(["No rating"]);
  await button("Save review").click();
  // `seen` holds the 3 that was stored, not the 5 chosen on the way.
  await expect.poll(() => site.writes.at(-1)?.[1]).toEqual({ rating: null, seen: { rating: [3] } });
});

test("on a phone every control is large enough for a finger", async () => {
  await render();
  await button("Edit").click();
  await button("Add a review").click();
  // Measured with both forms open, so that their stars, closer and submit buttons are included.
  for (const control of page.getByRole("button").elements()) {
    const { width, height } = control.getBoundingClientRect();
    // The text stands on both sides so that a failure names the control that is too small.
    expect([control.textContent, Math.min(width, height) >= 44]).toEqual([control.textContent, true]);
  }
  // Equal to the width of the viewport, so nothing makes the page scroll sideways.
  expect(document.documentElement.scrollWidth).toBe(390);
});
