// Whose fault it is that no answer came: the device has no network, or the clinic is silent.

/** Without a network, browsers give up at once. */
const GIVES_UP_MS = 2000;

/** `waitedMs`: how long the browser has tried until it gave up. */
export const isOfflineAfter = (waitedMs: number): boolean => !navigator.onLine || waitedMs < GIVES_UP_MS;
