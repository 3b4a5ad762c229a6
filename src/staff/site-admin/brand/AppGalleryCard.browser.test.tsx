/*
 * Runs the app gallery as part of the whole brand form in a real browser, against a fixture that
 * plays the server and keeps both the published brand and the staged draft. Tests set what is
 * stored or which request fails, press the buttons a person would press, and compare the rows on
 * screen with the draft. Staging takes several requests, so outcomes are polled rather than read
 * once. The fixture is rebuilt before each test, so a failure set through `site.trouble` doesn't
 * reach the next one.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { button, picture, renderSite } from "../parts/site-fixture.tsx";
import { BrandEditor } from "./BrandEditor.tsx";
import { type BrandFixture, brandFixture, chooseFile } from "./brand-fixture.ts";

let site: BrandFixture;
beforeEach(async () => {
  await page.viewport(1000, 900);
  site = brandFixture({ appGallery: ["a", "b", "c"] });
});

const ADD = "[data-brand-gallery-add]";
const add = page.getByRole("button", { name: "Add image" });
const rows = () => document.querySelectorAll("ol > li").length;
/**
 * Gives back a poll without a matcher: callers add one and await it, otherwise nothing is checked.
 */
const staged = () => expect.poll(() => site.draft?.app_gallery);
const writes = () => site.writes.filter(([request]) => request.includes("/brand-draft"));

/**
 * Answers one kind of request with a 500. For the others it returns undefined, which lets them
 * through.
 */
const fail = (lost: string) => {
  site.trouble = (request) => (request === lost ? Response.json({}, { status: 500 }) : undefined);
};

test("a draft that can't be read is told, and never looks like an empty gallery", async () => {
  fail("GET /brand-draft");
  await renderSite(<BrandEditor />);
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  await expect.element(page.getByText("No images yet.")).not.toBeInTheDocument();
  await expect.element(add).toHaveAttribute("aria-disabled", "true");
  await chooseFile(ADD, picture());
  site.trouble = () => undefined;
  // The page may have been read again already: choosing a file leaves it and comes back.
  (button("Reload").query() as HTMLElement | null)?.click();
  await expect.poll(rows).toBe(3);
  // The picture chosen while the gallery was unknown was dropped, not kept for later: nothing at
  // all was written.
  expect(site.writes).toEqual([]);
});

test.each(["GET /brand", "GET /brand-draft"])(
  "one more picture doesn't empty the published gallery when %s fails meanwhile",
  async (lost) => {
    await renderSite(<BrandEditor />);
    await expect.poll(rows).toBe(3);
    fail(lost);
    await chooseFile(ADD, picture());
    await expect.element(page.getByText(/hasn’t confirmed/)).toBeVisible();
    expect(writes()).toEqual([]);
    expect(rows()).toBe(3);
    site.trouble = () => undefined;
    await button("Try again").click();
    // The new id is media-2 because the failed attempt had already used media-1, and trying again
    // uploads anew.
    await staged().toEqual(["a", "b", "c", "media-2"]);
  },
);

test("two pictures chosen quickly both arrive in their order, beside what others have staged", async () => {
  await renderSite(<BrandEditor />);
  await expect.poll(rows).toBe(3);
  // Changed behind the page, which still shows a, b, c. The new pictures must join a, c, so b may
  // not come back.
  site.draft = { tagline_en: "From another tab", app_gallery: ["a", "c"] };
  let isStagedBetween = false;
  site.trouble = (request, when) => {
    // Interferes just before the first PUT and then never again; otherwise each new attempt would
    // meet another foreign change.
    if (request !== "PUT /brand-draft" || when !== "before" || isStagedBetween) return;
    isStagedBetween = true;
    site.draft = { ...site.draft, city: "From a third" };
  };
  await chooseFile(ADD, picture("one.png"));
  await chooseFile(ADD, picture("two.png"));
  await staged().toEqual(["a", "c", "media-1", "media-2"]);
  expect(site.draft).toMatchObject({ tagline_en: "From another tab", city: "From a third" });
  await expect.poll(rows).toBe(4);
  await expect.element(button("Publish changes")).toBeVisible();
  await page.getByRole("button", { name: /Not public yet/ }).click();
  await expect.element(button("Publish changes")).toBeInViewport();
});

test("a picture moves one place with each press and keeps the focus, also when an answer is lost", async () => {
  await renderSite(<BrandEditor />);
  let lost = 1;
  site.trouble = (request, when) => {
    // `lost` is counted down only for a PUT that was carried out: the first finds 1 and loses its
    // answer, the second finds 0 and passes.
    if (request !== "PUT /brand-draft" || when !== "after" || lost-- < 1) return;
    throw new TypeError("connection lost");
  };
  const up = button("Move up", 2);
  await up.click();
  await staged().toEqual(["a", "c", "b"]);
  await expect.element(button("Move up", 1)).toHaveFocus();
  // Presses are ignored while a change is being staged, so Enter has to wait until the button
  // works again.
  await expect.element(button("Move up", 1)).toHaveAttribute("aria-disabled", "false");
  await userEvent.keyboard("{Enter}");
  await staged().toEqual(["c", "a", "b"]);
  await button("Remove", 1).click();
  await staged().toEqual(["c", "b"]);
  // Moving and removing touched the draft alone; the published gallery is as it was.
  expect(site.brand.appGallery).toEqual(["a", "b", "c"]);

  await button("Discard draft").click();
  await expect.poll(rows).toBe(3);
});

test("an empty gallery that is staged shows as empty, and a full one takes no more", async () => {
  // A staged null means an empty gallery, so the published a, b, c must not show through.
  site.draft = { app_gallery: null };
  const view = await renderSite(<BrandEditor />);
  await expect.element(page.getByText("No images yet.")).toBeVisible();
  await expect.element(add).toHaveAttribute("aria-disabled", "false");
  await view.unmount();
  site.draft = { app_gallery: Array.from({ length: 24 }, (_, place) => `picture ${place}`) };
  await renderSite(<BrandEditor />);
  await expect.poll(rows).toBe(24);
  await expect.element(add).toHaveAttribute("aria-disabled", "true");
});
