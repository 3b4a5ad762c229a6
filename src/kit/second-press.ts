// Some people double-click everything, or go on clicking. When the first click removes a row, the next ones hit the button of
// the next row, which has moved up. Browsers count a finger's taps 1, 2, 3, 1: what comes under it also has to rest, see
// moved-rows.ts.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail > 1;

const DOUBLE_CLICK_MS = 500;

/**
 * For a press that people have to repeat after they have read something. While it waits for this, the second click of a double
 * click doesn't count as that.
 */
export const secondPressOver = (): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, DOUBLE_CLICK_MS));
