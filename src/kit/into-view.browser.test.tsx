/*
 * Presses a real button and measures where the form below it ends up, for both ways of bringing it
 * into view: the ref that runs when the form is drawn, and the call from the button. The last test
 * covers a form that is there without a press.
 */
import { useState } from "react";
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { openedIntoView, unfoldedIntoView } from "./into-view.ts";

const BAR_PX = 80;

beforeEach(() => page.viewport(390, 700));

/** A screen behind a bar, with a button that stands just above it. */
function Screen({ isOpenAtFirst = false, folds = false }) {
  const [isOpen, setOpen] = useState(isOpenAtFirst);
  return (
    <main style={{ height: 700, overflowY: "auto", scrollPaddingBlockEnd: BAR_PX }}>
      <div style={{ height: 560 }} />
      <section>
        <button
          type="button"
          style={{ display: "block", height: 50 }}
          onClick={({ currentTarget }) => {
            setOpen(!isOpen);
            // The form isn't drawn yet at this point. The scrolling waits for the next frame, when
            // the section has its new height.
            if (folds) unfoldedIntoView(currentTarget.closest("section"));
          }}
        >
          Change
        </button>
        {isOpen && (
          <div ref={folds ? undefined : openedIntoView} style={{ height: 200 }}>
            The form
          </div>
        )}
      </section>
      <div style={{ height: 900 }} />
    </main>
  );
}

const bottomOfForm = () => Math.round(page.getByText("The form").element().getBoundingClientRect().bottom);

test.each([false, true])("what a press opens stands above the bar, folds: %s", async (folds) => {
  await render(<Screen folds={folds} />);
  await page.getByRole("button").click();
  // The form reaches from 610 to 810, so the screen scrolls by 190 to end it at 620. Polling
  // allows for a smooth scroll.
  await expect.poll(bottomOfForm).toBe(700 - BAR_PX);
});

test("what is open when the screen comes moves nothing", async () => {
  await render(<Screen isOpenAtFirst />);
  // Gives an unwanted scroll time to show itself.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(bottomOfForm()).toBe(560 + 50 + 200);
});
