/*
 * Drives the posts editor in a browser against a platform that lives in memory. Clicks and typing
 * become requests, which the fixture answers from `site.lists` and notes in `site.writes`. The
 * tests read both to see what was stored and what was sent. They change `site.lists` directly to
 * play a colleague, which the screen doesn't learn of until it reads again or a write is refused.
 * They set `site.trouble` to delay, fail or lose an answer. `site` is made anew before each test,
 * so nothing carries over.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { SitePost } from "../../../data/records/site.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { button, renderSite, type SiteFixture, siteFixture, toast } from "../parts/site-fixture.tsx";
import { PostsEditor } from "./PostsEditor.tsx";

/**
 * The order comes from the id, so an id has to be numeric here: "2" gives `sortOrder` 2. What is
 * passed in `fields` wins over these defaults.
 */
const post = (id: string, fields: Partial<SitePost> = {}): SitePost => ({
  ...{ id, kind: "post", titleEn: `Post ${id}`, titleAr: "", bodyEn: "", bodyAr: "" },
  ...{ published: false, archived: false, sortOrder: Number(id) },
  ...fields,
});

let site: SiteFixture;
// The records have to be built anew as well, since the fixture changes them in place when a PATCH
// arrives.
beforeEach(async () => {
  await page.viewport(1000, 900);
  // Stored in the opposite order to the one shown: Post 1 comes first on the screen but is
  // `site.lists["/posts"][1]`. So with both closed, `button("Edit")` opens Post 1, and
  // `button("Edit", 1)` opens Post 2, the draft at index 0.
  site = siteFixture({ "/posts": [post("2"), post("1", { published: true })] });
});

const titleField = page.getByLabelText("Title · English");
/** What is sent to publish a post with these texts, which its editor found as `before`. */
function published(texts: Partial<SitePost>, before = texts) {
  // Publishing sends the whole text, not just the changes, so untouched fields are listed too.
  // With "Corrected" over "Post 2", `titleEn` is "Corrected" and `seen.titleEn` is ["Post 2"],
  // while an empty body is sent as "" and seen as [""].
  const none = { kind: "post", titleEn: "", titleAr: "", bodyEn: "", bodyAr: "" };
  const seen = Object.entries({ ...none, ...before }).map(([name, text]) => [name, [text]]);
  return { ...none, ...texts, seen: Object.fromEntries(seen), published: true };
}
/**
 * In the order of storage, not of the screen: a new post is pushed to the end.
 */
const titles = () => site.lists["/posts"]?.map(({ titleEn }) => titleEn);

test("a new post is made once, opens, and can be published", async () => {
  await renderSite(<PostsEditor />);
  await button("New post").click();
  await expect.element(page.getByRole("form", { name: "New post" })).toHaveFocus();
  // Nothing is filled in yet, so the form is refused before a request goes out.
  await button("Create post").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);

  await titleField.fill(" Free check-ups ");
  // The first two answers to the POST get lost. By "after" the post is already in the list, so a
  // repeated request must find it by its `clientRef` instead of adding another.
  let lost = 0;
  site.trouble = (request, when) => {
    if (request !== "POST /posts" || when !== "after" || lost === 2) return;
    lost += 1;
    throw new TypeError("connection lost");
  };
  await button("Create post").click();
  await expect.element(page.getByRole("alert").or(page.getByText(/saved only once/))).toBeVisible();
  await button("Create post").click();
  await expect.element(button("Save post")).toBeVisible();
  await expect.element(titleField).toHaveValue("Free check-ups");
  // One new title in spite of the repeats, and stored without the blanks that were typed around
  // it.
  expect(titles()).toEqual(["Post 2", "Post 1", "Free check-ups"]);

  await button("Publish").click();
  await toast("Live");
  // The fixture takes the id from the length of the list before the push: two posts, so `made-2`.
  // The title counts as seen because the form now starts from the stored post.
  expect(site.writes.at(-1)).toEqual(["PATCH /posts/made-2", published({ titleEn: "Free check-ups" })]);
});

test("saving sends only what was changed, and never replaces what a colleague has written meanwhile", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit").click();
  await titleField.fill("My title");
  // Both fields change behind the open form. The title collides with what is typed: the platform
  // holds "Their title", while the request names only "Post 1" as seen and "My title" as new, so
  // it answers 409.
  Object.assign(site.lists["/posts"]?.[1] ?? {}, { titleEn: "Their title", bodyEn: "Their text" });
  await button("Save post").click();
  await expect.element(page.getByText(/“Their title”/)).toBeVisible();
  await expect.element(titleField).toHaveValue("My title");
  await button("Save post").click();
  await toast("Saved");
  // The refused request counts as well, because the fixture notes a write before it answers.
  // Neither one carries `bodyEn`, which is why the colleague's text survives.
  expect(site.writes.map(([, { seen: _, ...fields }]) => fields)).toEqual(
    Array(2).fill({ titleEn: "My title" }),
  );
  expect(site.lists["/posts"]?.[1]).toMatchObject({ titleEn: "My title", bodyEn: "Their text" });
});

test("a draft is published as it stands in the form, in one request, and taken off the site without what is typed", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit", 1).click();
  // Blanks alone don't count as a title.
  await titleField.fill("  ");
  await button("Publish").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);

  await titleField.fill("Corrected ");
  await button("Publish").click();
  await toast("Live");
  await expect.element(titleField).toHaveValue("Corrected");
  await titleField.fill("Half a title");
  // Sends `published` alone, without `seen`, so the platform has nothing to compare, and the
  // half-typed title stays in the form.
  await button("Unpublish").click();
  await toast("Draft");
  await expect.element(titleField).toHaveValue("Half a title");
  expect(site.writes).toEqual([
    ["PATCH /posts/2", published({ titleEn: "Corrected" }, { titleEn: "Post 2" })],
    ["PATCH /posts/2", { published: false }],
  ]);
});

test("a draft whose title a colleague has changed meanwhile isn't published before its editor has seen that", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit", 1).click();
  await titleField.fill("My title");
  // Post 2 is the first one in storage, although its button is the second.
  Object.assign(site.lists["/posts"]?.[0] ?? {}, { titleEn: "Their title" });
  await button("Publish").click();
  await expect.element(page.getByText(/“Their title”/)).toBeVisible();
  await expect.element(titleField).toHaveValue("My title");
  expect(site.lists["/posts"]?.[0]).toMatchObject({ titleEn: "Their title", published: false });
  await button("Publish").click();
  await toast("Live");
  expect(site.lists["/posts"]?.[0]).toMatchObject({ titleEn: "My title", published: true });
});

test("nobody publishes what a colleague has written meanwhile before they have read it", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit", 1).click();
  // Nobody has typed into the body here. Saving would leave it out, but publishing sends it as ""
  // with [""] as seen, and that no longer matches "Half a sen".
  Object.assign(site.lists["/posts"]?.[0] ?? {}, { bodyEn: "Half a sen" });
  await button("Publish").click();
  await expect.element(page.getByText(/Read it here/)).toBeVisible();
  // The field wasn't touched, so it takes over the colleague's text, and the second press
  // publishes what is now on view.
  await expect.element(page.getByLabelText("Body · English")).toHaveValue("Half a sen");
  expect(site.lists["/posts"]?.[0]).toMatchObject({ published: false });
  await button("Publish").click();
  await toast("Live");
});

test("nobody types into a form that is being written, and only that form closes or changes", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit").click();
  await titleField.fill("Slow title");
  const written = Promise.withResolvers<void>();
  // The fixture awaits this promise before it touches the record, so the PATCH hangs until
  // `written` resolves. Other requests pass, and the rest of the screen keeps working.
  site.trouble = (request, when) =>
    request.startsWith("PATCH") && when === "before" ? written.promise : undefined;
  await button("Save post").click();
  await expect.element(titleField).toHaveAttribute("readonly");
  // Post 1 is open, so the first "Edit" button now belongs to Post 2.
  await button("Edit").click();
  await expect.element(titleField).toHaveValue("Post 2");
  written.resolve();
  await toast("Saved");
  // The save that ends late must neither reopen Post 1 nor put its text into the form of Post 2.
  await expect.element(titleField).toHaveValue("Post 2");
  expect(titles()).toEqual(["Post 2", "Slow title"]);
});

test("a new post that was made slowly doesn't close the form that was opened meanwhile", async () => {
  await renderSite(<PostsEditor />);
  await button("New post").click();
  await titleField.fill("Slow post");
  const made = Promise.withResolvers<void>();
  // Held back before the post is stored, so it is made only after another form has been opened and
  // typed into.
  site.trouble = (request, when) =>
    request === "POST /posts" && when === "before" ? made.promise : undefined;
  await button("Create post").click();
  await button("Edit").click();
  await titleField.fill("Typed meanwhile");
  made.resolve();
  await toast("Saved");
  await expect.element(titleField).toHaveValue("Typed meanwhile");
  expect(titles()).toContain("Slow post");
});

test("an unsaved text goes only after a question", async () => {
  const dirty: boolean[] = [];
  await renderSite(<PostsEditor onDirtyChange={(isDirty) => dirty.push(isDirty)} />);
  // Three ways to leave an open form: closing it, opening another post, starting a new one. Each
  // is tried twice, first keeping the text and then discarding it.
  for (const leave of ["Collapse section", "Edit", "New post"]) {
    await button("Edit").click();
    await titleField.fill("Unsaved");
    await button(leave).click();
    await button("Keep editing").last().click();
    await expect.element(titleField).toHaveValue("Unsaved");
    await button(leave).click();
    await button("Discard changes").click();
    await expect.element(page.getByText("Discard unsaved changes?")).not.toBeInTheDocument();
    // The next round needs every form closed, or its first "Edit" button would belong to another
    // post. Discarding by "Edit" has opened Post 2, and by "New post" an empty form.
    if (leave === "Edit") await button("Collapse section").click();
    if (leave === "New post") await button("Cancel").click();
  }
  expect(site.writes).toEqual([]);
  // The last word to the surroundings has to be that nothing is unsaved, or they would go on
  // warning about a text that is gone.
  expect(dirty.at(-1)).toBe(false);
});

test("what is written by one press counts as saved when only its answer was lost", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit").click();
  site.trouble = (request, when) => {
    // Each PATCH is carried out and then loses its answer. GET requests still get through, so the
    // stored state can be read.
    if (request.startsWith("PATCH") && when === "after") throw new TypeError("connection lost");
  };
  await button("Unpublish").click();
  await toast("Draft");
  await expect.element(button("Publish")).toHaveFocus();
  await titleField.fill("Corrected");
  await button("Publish").click();
  await toast("Live");
  // The pressed button gives way to its opposite, and the focus must not get lost with it.
  await expect.element(button("Unpublish")).toHaveFocus();
  await expect.element(page.getByText(/saved only once/)).not.toBeInTheDocument();
});

test("an open form in which nothing is typed follows its record", async () => {
  await renderSite(<PostsEditor />);
  await button("Edit").click();
  await titleField.click();
  Object.assign(site.lists["/posts"]?.[1] ?? {}, { titleEn: "Their title" });
  // Somebody comes back to the page.
  comeBack();
  await expect.element(titleField).toHaveValue("Their title");
  await expect.element(titleField).toHaveFocus();
  await titleField.fill("My title");
  Object.assign(site.lists["/posts"]?.[1] ?? {}, { titleEn: "Their last title" });
  reloadScreen();
  // Waiting for the new title in the list proves that the second read has arrived. Without that,
  // the next check could pass too early.
  await expect.element(page.getByText("Their last title")).toBeVisible();
  await expect.element(titleField).toHaveValue("My title");
});

test("whoever goes to another screen finds the text again", async () => {
  const screen = (
    <DraftKeeper name="site" placeOf={() => 0}>
      <PostsEditor />
    </DraftKeeper>
  );
  const view = await renderSite(screen);
  await button("Edit").click();
  await titleField.fill("Half a title");
  // This takes down the `DraftKeeper` too, so the text has to outlive the component that keeps it.
  await view.unmount();
  await renderSite(screen);
  await expect.element(titleField).toHaveValue("Half a title");
});

test("a failed read is told, and read again", async () => {
  // A `Response` given "before" stands in for the platform's answer, so the list isn't even looked
  // up.
  site.trouble = (request) => (request === "GET /posts" ? Response.json({}, { status: 500 }) : undefined);
  await renderSite(<PostsEditor />);
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  site.trouble = () => undefined;
  await button("Reload").click();
  await expect.element(page.getByText("Post 1")).toBeVisible();

  // What was read stays, but may be out of date.
  site.trouble = (request) => (request === "GET /posts" ? Response.json({}, { status: 500 }) : undefined);
  reloadScreen();
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  await expect.element(page.getByText("Post 1")).toBeVisible();
  site.trouble = () => undefined;
  await button("Reload").click();
  await expect.element(page.getByText("Could not load your site content.")).not.toBeInTheDocument();
});
