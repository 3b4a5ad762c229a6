/*
 * Renders the button below a filler of known height in a real browser and checks when it shows and
 * how far it stands from the window's bottom. Scrolling and layout are real, so the numbers follow
 * from the window's size and the filler's height, and changes are polled for because they arrive
 * after the scroll event.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { ScrollTopButton } from "./ScrollTopButton.tsx";

const FLOATING = { position: "fixed", left: 0, right: 0, bottom: 0, height: 60 } as const;

/**
 * The filler has to come right before the button, which observes the size of its previous sibling.
 * `{}` renders the strip as it is, undefined renders none.
 */
const open = (height: number, floating?: object) =>
  renderStaff(
    <>
      <div style={{ height }} />
      <ScrollTopButton />
      {floating && <nav data-role="bottom-nav" style={{ ...FLOATING, ...floating }} />}
    </>,
  );
const button = page.getByRole("button", { name: "Back to top" });
/** Ends when the browser has told of it. */
async function scrollTo(top: number) {
  // Listens before scrolling so that the event can't be missed. A call that doesn't move the page
  // would wait forever.
  const scrolled = new Promise((resolve) => document.addEventListener("scroll", resolve, { once: true }));
  window.scrollTo(0, top);
  await scrolled;
}
const distance = () => Math.round(window.innerHeight - button.element().getBoundingClientRect().bottom);

beforeEach(() => page.viewport(600, 500));

test("shows at the end of a long chart and on the way up, not to somebody who reads on, and leads back to the top", async () => {
  await open(2000);
  expect(button.elements()).toEqual([]);
  await scrollTo(document.body.scrollHeight);
  await expect.element(button).toBeVisible();
  // Scrolling on from 1000 to 1100 hides it although it is past the middle, since that is neither
  // up nor at the end.
  await scrollTo(1000);
  await scrollTo(1100);
  await expect.poll(() => button.elements()).toEqual([]);
  await scrollTo(1000);
  await button.click();
  await expect.poll(() => window.scrollY).toBe(0);
  await expect.poll(() => button.elements()).toEqual([]);
});

// The strip is 60 high and the gap 10, hence 70. A strip that starts at 300 misses the button's
// column, and one 300 above the bottom is past the limit of 240, so both leave the usual 16.
test.each([
  ["nothing in the way", undefined, 16],
  ["the navigation below it", {}, 70],
  ["something beside it", { left: 300 }, 16],
  ["something further up", { bottom: 300 }, 16],
])("with %s it keeps its distance", async (_, floating, px) => {
  await open(2000, floating);
  window.scrollTo(0, document.body.scrollHeight);
  await expect.element(button).toBeVisible();
  await expect.poll(distance).toBe(px);
});

test("a chart that is hardly longer than the window has none", async () => {
  // 650 in a window of 500 leaves about 150 to scroll, less than the 200 required.
  await open(650);
  window.scrollTo(0, 190);
  await expect.poll(() => window.scrollY).toBeGreaterThan(100);
  expect(button.elements()).toEqual([]);
});
