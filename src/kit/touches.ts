// For what the app wants to bring into view by itself, after an answer has come: only if nobody has scrolled, pressed or
// typed since, because they aim at something by then.
//
//   const before = touches();
//   …later:  if (touches() === before) element.scrollIntoView();
let count = 0;
let tabbed = Number.NEGATIVE_INFINITY;

for (const input of ["wheel", "touchstart", "pointerdown", "keydown"]) {
  globalThis.addEventListener?.(input, note, { capture: true, passive: true });
}

function note(event: Event): void {
  const { target } = event;
  if (event instanceof KeyboardEvent && event.key === "Tab") tabbed = performance.now();
  // The second press of a double click often meets a button that is at work already. Nobody aims at anything new with it.
  if (!(target instanceof Element && target.closest("button:disabled"))) count++;
}

export const touches = (): number => count;

/** When somebody last went on through the page by the Tab key. */
export const tabbedAt = (): number => tabbed;
