// Some people double-click everything. When the first click removes a row, the second one hits the button of the next
// row, which has moved up.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail === 2;

const DOUBLE_CLICK_MS = 500;

/**
 * For a press that people have to repeat after they have read something. While it waits for this, the second click of a double
 * click doesn't count as that.
 */
export const secondPressOver = (): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, DOUBLE_CLICK_MS));
