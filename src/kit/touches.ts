// For what the app wants to bring into view by itself, after an answer has come: only if nobody has scrolled, pressed or
// typed since, because they aim at something by then.
//
//   const before = touches();
//   …later:  if (touches() === before) element.scrollIntoView();
import { hasJustTapped } from "./second-press.ts";

let count = 0;
let tabbed = Number.NEGATIVE_INFINITY;

/** A finger's press is canceled when it scrolls. */
for (const input of ["wheel", "touchstart", "pointerdown", "pointercancel", "keydown"]) {
  globalThis.addEventListener?.(input, note, { capture: true, passive: true });
}

function note(event: Event): void {
  const { target, type } = event;
  if (event instanceof KeyboardEvent && event.key === "Tab") tabbed = performance.now();
  // Nobody aims at anything new with the second press of a double click. It often meets a button that is at work already.
  const isSecond = (type === "pointerdown" || type === "touchstart") && hasJustTapped();
  if (!isSecond && !(target instanceof Element && target.closest("button:disabled"))) count++;
}

export const touches = (): number => count;

/** When somebody last went on through the page by the Tab key. */
export const tabbedAt = (): number => tabbed;
