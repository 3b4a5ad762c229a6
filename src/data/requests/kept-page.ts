// In a browser the service worker opens a page that the device has kept when the clinic's own didn't come in time.

/** On the root element of a kept page. */
export const KEPT_MARK = "data-kept";

/** How long the worker waits for the clinic's page before it opens the kept one. */
export const PAGE_WAIT_MS = 3000;

/** Whether the clinic was out of reach when this page was opened. */
export const isKeptPage = (): boolean =>
  globalThis.document?.documentElement.hasAttribute(KEPT_MARK) ?? false;
