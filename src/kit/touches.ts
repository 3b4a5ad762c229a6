// For what the app wants to bring into view by itself, after an answer has come: only if nobody has scrolled, pressed or
// typed since, because they aim at something by then.
//
//   const before = touches();
//   …later:  if (touches() === before) element.scrollIntoView();
let count = 0;

for (const input of ["wheel", "touchstart", "pointerdown", "keydown"]) {
  globalThis.addEventListener?.(input, note, { capture: true, passive: true });
}

function note({ target }: Event): void {
  // The second press of a double click often meets a button that is at work already. Nobody aims at anything new with it.
  if (!(target instanceof Element && target.closest("button:disabled"))) count++;
}

export const touches = (): number => count;
