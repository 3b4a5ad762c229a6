// Some people double-click everything, or go on clicking. When the first click removes a row, the next ones hit the button of
// the next row, which has moved up. Browsers count a finger's taps 1, 2, 3, 1: what comes under it also has to rest, see
// moved-rows.ts.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail > 1;

const DOUBLE_CLICK_MS = 500;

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
