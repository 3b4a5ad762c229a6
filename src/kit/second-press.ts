// Some people double-click everything, or go on clicking. When the first click removes a row, the next ones hit the button of
// the next row, which has moved up. This file knows clicks that follow at once. Against slower ones, a row that has moved takes
// none for a while: see moved-rows.ts.

const DOUBLE_CLICK_MS = 500;
/** Browsers take a finger's slower taps for single ones. */
const TAPS_MS = 400;
const SAME_PLACE_PX = 20;

let lastTap: PointerEvent | null = null;
/** Browsers count a finger's taps 1, 2, 3, 1, or each as the first. */
let isFurtherTap = false;

globalThis.addEventListener?.(
  "pointerdown",
  (press) => {
    isFurtherTap =
      lastTap !== null &&
      press.pointerType === "touch" &&
      press.timeStamp - lastTap.timeStamp < TAPS_MS &&
      Math.hypot(press.clientX - lastTap.clientX, press.clientY - lastTap.clientY) < SAME_PLACE_PX;
    lastTap = press.pointerType === "touch" ? press : null;
  },
  true,
);
// The finger scrolls.
globalThis.addEventListener?.("pointercancel", () => {
  lastTap = null;
});

/** Whether the finger that was put down last had just tapped there. */
export const hasJustTapped = (): boolean => isFurtherTap;

/** Whether this click, or press of the mouse, came at once after another one there. The keyboard's have no count. */
export const isSecondPress = ({ detail }: { detail: number }): boolean =>
  detail > 1 || (detail === 1 && isFurtherTap);

/**
 * For a press that people have to repeat after they have read something. It waits until nobody has pressed for a moment, so that
 * no further click of the same burst counts as that.
 */
export const secondPressOver = (): Promise<void> =>
  new Promise((resolve) => {
    let timer = setTimeout(end, DOUBLE_CLICK_MS);
    const waitAnew = () => {
      clearTimeout(timer);
      timer = setTimeout(end, DOUBLE_CLICK_MS);
    };
    addEventListener("pointerdown", waitAnew, true);
    function end(): void {
      removeEventListener("pointerdown", waitAnew, true);
      resolve();
    }
  });
