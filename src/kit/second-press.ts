// Some people double-click everything. When the first click removes a row, the second one hits the button of the next
// row, which has moved up.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail === 2;

const DOUBLE_CLICK_MS = 500;

/** To be awaited before a press that has to be repeated ends: the second click of a double click must not repeat it unread. */
export const secondPressOver = (): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, DOUBLE_CLICK_MS));
