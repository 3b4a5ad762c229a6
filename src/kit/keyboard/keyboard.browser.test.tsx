/*
 * Plays an on-screen keyboard by faking the height of the visual viewport and sending its resize
 * events, then checks when the keyboard counts as open and where the focused field ends up. All
 * tests share one faked height, which goes back to full after each of them. Timeouts run on a fake
 * clock, so a change counts only once a test has moved that clock on.
 */
import { type ReactNode, useRef } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useKeyboardOpen } from "./use-keyboard-open.ts";
import { useRevealFocusedOnKeyboard } from "./use-reveal-focused.ts";

const FULL = 600;
let height = FULL;

beforeEach(async () => {
  await page.viewport(400, FULL);
  vi.spyOn(VisualViewport.prototype, "height", "get").mockImplementation(() => height);
  // Only timeouts are faked. Animation frames go on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

afterEach(async () => {
  // Has to come first: it needs both the fake clock and the faked height.
  await settle(FULL);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The height changes before the event, so that listeners read the new value.
 */
function slide(to: number) {
  height = to;
  window.visualViewport?.dispatchEvent(new Event("resize"));
}

async function settle(to: number) {
  slide(to);
  // Longer than the pause after which a height counts as settled.
  vi.advanceTimersByTime(160);
  await Promise.resolve();
}

function Form() {
  const field = useRef<HTMLTextAreaElement>(null);
  return (
    <div style={{ height: FULL, overflowY: "auto" }} data-testid="scroller">
      <output>{useKeyboardOpen() ? "open" : "closed"}</output>
      <input type="checkbox" aria-label="tick" />
      <div style={{ height: 500 }} />
      <textarea ref={field} aria-label="note" {...useRevealFocusedOnKeyboard(field)} style={{ height: 40 }} />
      <input aria-label="name" style={{ display: "block" }} />
      <div style={{ height: 900 }} />
    </div>
  );
}

const keyboard = () => page.getByRole("status");
/**
 * Without preventScroll the browser could bring the field into view itself, and hide what the hook
 * does.
 */
const focus = (label: string) =>
  (page.getByLabelText(label).element() as HTMLElement).focus({ preventScroll: true });

test("it is open while a text field has the focus and much of the height is gone", async () => {
  await render(<Form />);
  // A checkbox brings up no keyboard, so even 300 lost pixels don't count.
  focus("tick");
  await settle(FULL - 300);
  await expect.element(keyboard()).toMatchTextContent("closed");
  await settle(FULL);

  focus("note");
  await settle(FULL - 100); // as much as a browser's own bars
  await expect.element(keyboard()).toMatchTextContent("closed");
  slide(FULL - 200);
  vi.advanceTimersByTime(100);
  slide(FULL - 300);
  // 200 ms have passed since the first resize but only 100 since the second, which started the
  // wait again. The 60 below make it 160.
  vi.advanceTimersByTime(100);
  await expect.element(keyboard()).toMatchTextContent("closed");
  vi.advanceTimersByTime(60);
  await expect.element(keyboard()).toMatchTextContent("open");

  focus("name");
  // The same 100 lost pixels that didn't open it before don't close it while a text field has the
  // focus.
  await settle(FULL - 100);
  await expect.element(keyboard()).toMatchTextContent("open");
  (document.activeElement as HTMLElement).blur();
  // Leaving the field takes effect after a wait too.
  vi.advanceTimersByTime(160);
  await expect.element(keyboard()).toMatchTextContent("closed");
});

test("the field in which somebody types is lifted above it", async () => {
  await render(<Form />);
  focus("note");
  await settle(FULL - 300);
  const bottom = () => page.getByLabelText("note").element().getBoundingClientRect().bottom;
  // The visible part ends at 300, and the field stops 12 pixels above that.
  await expect.poll(() => Math.round(bottom())).toBe(FULL - 300 - 12);
  expect(page.getByTestId("scroller").element().scrollTop).toBeGreaterThan(0);
});

/**
 * Has the focus from its first drawing, and asks for 100 pixels of room below by its scroll
 * margin.
 */
function FocusedField() {
  const field = useRef<HTMLTextAreaElement>(null);
  return (
    <textarea
      ref={field}
      // biome-ignore lint/a11y/noAutofocus: it is tested here
      autoFocus
      {...useRevealFocusedOnKeyboard(field)}
      style={{ display: "block", height: 40, scrollMarginBottom: 100 }}
    />
  );
}

test("a field that is drawn with the focus comes into view, with the room that it needs below", async () => {
  const show = (field: ReactNode) => (
    <div style={{ height: 200, overflowY: "auto" }} data-testid="scroller">
      <div style={{ height: 150 }} />
      {field}
      <div style={{ height: 300 }} />
    </div>
  );
  // The scroller is there before the field, as when a form opens on a screen already in use.
  const { rerender } = await render(show(null));
  await rerender(show(<FocusedField />));
  // The field ends at 150 + 40 = 190. With its margin that is 290, which is 90 more than the 200
  // that the scroller shows.
  await expect.poll(() => page.getByTestId("scroller").element().scrollTop).toBeGreaterThanOrEqual(90);
});
