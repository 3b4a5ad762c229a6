// For what the app wants to bring into view by itself, after an answer has come: only if nobody has scrolled, pressed or
// typed since, because they aim at something by then.
//
//   const before = touches();
//   …later:  if (touches() === before) element.scrollIntoView();
let count = 0;

for (const input of ["wheel", "touchstart", "pointerdown", "keydown"]) {
  globalThis.addEventListener?.(input, () => void count++, { capture: true, passive: true });
}

export const touches = (): number => count;
