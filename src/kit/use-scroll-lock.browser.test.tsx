/*
 * Opens and closes two locks in one component, and compares the body's inline style and the scroll
 * position before, during and after. A second part checks which layouts also have their main pane
 * held still.
 */
import { beforeEach, expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { useScrollLock } from "./use-scroll-lock.ts";

const { body } = document;

// An inline `top` of the body's own shows that the old value is put back, not just cleared.
beforeEach(() => {
  body.style.cssText = "top: 3px";
});

/**
 * Each call of the hook stands for one dialog. The tall box gives the page something to scroll.
 */
function Dialogs({ first = false, second = false }) {
  useScrollLock(first);
  useScrollLock(second);
  return <div style={{ height: 3000 }} />;
}

// `remaining` is the dialog that is still open after the first one closes: with `{ first: true }`
// the second dialog has closed, and the lock count goes from 2 to 1.
test.each([
  ["the last one first", { first: true }],
  ["in the order in which they opened", { second: true }],
])("two dialogs that close %s leave the page as it was", async (_how, remaining) => {
  const { rerender } = await render(<Dialogs />);
  window.scrollTo(0, 600);
  const before = body.style.cssText;
  await rerender(<Dialogs first />);
  const pinned = body.style.cssText;
  expect(body.style.position).toBe("fixed");
  expect(body.getBoundingClientRect().top).toBe(-600);
  await rerender(<Dialogs first second />);
  await rerender(<Dialogs {...remaining} />);
  // The page must stay pinned exactly as by the first lock. Pinning again would read a scroll
  // position of 0 and lose the 600.
  expect(body.style.cssText).toBe(pinned);
  await rerender(<Dialogs />);
  expect(body.style.cssText).toBe(before);
  expect(window.scrollY).toBe(600);
});

// Only the value "one" matches the selector in `pinPage`; with "each" the pane keeps its own
// `auto`.
test.each([
  ["one", "hidden"],
  ["each", "auto"],
])("the main pane of a layout with scroller %s is %s", async (scroller, overflow) => {
  const layout = (isOpen: boolean) => (
    <div data-role="app-content" data-app-scroll={scroller}>
      <main data-role="app-main" style={{ overflowY: "auto" }}>
        <Dialogs first={isOpen} />
      </main>
    </div>
  );
  const { container, rerender } = await render(layout(false));
  const pane = container.querySelector("main");
  await rerender(layout(true));
  expect(pane?.style.overflowY).toBe(overflow);
  await rerender(layout(false));
  expect(pane?.style.overflowY).toBe("auto");
});
