/*
 * Changes the size of the real browser window and reads the step from the text that `Screen`
 * renders. Two tests look at the moment before a paint, through a mutation observer and an
 * animation frame. The measurement belongs to the module and outlives each test, so every test
 * sets its own width.
 */
import { useState } from "react";
import { expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { usePhoneTier } from "./use-phone-tier.ts";

const rendered = vi.fn();

function Screen() {
  const { isPhone, isWide, isXwide } = usePhoneTier();
  rendered();
  return <p>{[isPhone && "phone", isWide && "wide", isXwide && "xwide"].filter(Boolean).join(" ")}</p>;
}

/**
 * Set anew at each render of `OpensLater`, so that a test can open the screen from outside React.
 */
let open = () => {};
function OpensLater() {
  const [isOpen, setIsOpen] = useState(false);
  open = () => setIsOpen(true);
  return isOpen && <Screen />;
}

it("knows the step before the first paint", async () => {
  await page.viewport(480, 700);
  // The hook's first value can be that of another step, and its layout effect corrects it in the
  // same task. The observer's callback runs after that task and before the paint, so it sees only
  // the corrected text.
  const firstShown = new Promise((resolve) => {
    const watch = new MutationObserver(() => {
      const shown = document.querySelector("p");
      if (shown) resolve(shown.textContent);
    });
    watch.observe(document.body, { childList: true, subtree: true });
  });
  await render(<OpensLater />);
  // Opened after `render`, which would run at once what otherwise runs only after the paint.
  open();
  expect(await firstShown).toBe("phone");
});

it("follows the window from step to step", async () => {
  const { container } = await render(<Screen />);
  // The widths lie on both sides of each limit: 480 and 481, 899 and 900, 1239 and 1240. From 481
  // to 899 no flag holds, so the text is empty.
  for (const [width, expected] of [
    [481, ""],
    [899, ""],
    [900, "wide"],
    [1239, "wide"],
    [1240, "wide xwide"],
    [480, "phone"],
  ] as const) {
    await page.viewport(width, 700);
    await expect.poll(() => container.textContent, { message: `at ${width}` }).toBe(expected);
    expect(document.documentElement.hasAttribute("data-phone")).toBe(expected === "phone");
  }
});

it("takes the new step before the browser paints the new width", async () => {
  await page.viewport(1000, 700);
  const { container } = await render(<Screen />);
  const painted = new Promise((resolve) => {
    // The news of the first width may still be on its way.
    const look = () => innerWidth === 480 && requestAnimationFrame(() => resolve(container.textContent));
    window.addEventListener("resize", look);
  });
  // Resize listeners run before the animation frame callbacks of the same frame. A render that
  // waited for a later task would leave "wide" in the text here.
  await page.viewport(480, 700);
  expect(await painted).toBe("phone");
});

it("doesn't render again while the window stays within its step", async () => {
  await page.viewport(1000, 700);
  await render(<Screen />);
  // Drops the renders of mounting. 1000 and 1100 both lie between 900 and 1240, so no flag changes
  // and nobody is notified.
  rendered.mockClear();
  const resized = new Promise((resolve) => window.addEventListener("resize", resolve, { once: true }));
  await page.viewport(1100, 700);
  await resized;
  expect(rendered).not.toHaveBeenCalled();
});
