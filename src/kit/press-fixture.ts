import type { Locator } from "vitest/browser";

/**
 * For "Retry" and the like. A click may bring somebody back to the page, where what had failed is read again and the button
 * goes. This press comes at once, and does nothing when the button has gone already.
 */
export const pressIfThere = (button: Locator): void => (button.query() as HTMLElement | null)?.click();

/** The second click of a double click. */
export const secondClick = (target: Locator) =>
  target.element().dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 }));
