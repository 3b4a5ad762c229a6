// Whose fault it is that no answer came: the device has no network, or the clinic is silent.

/** Without a network browsers give up at once, but an old phone may be busy. */
const GIVES_UP_MS = 5000;

/** `waitedMs`: how long the browser has tried until it gave up. */
export const isOfflineAfter = (waitedMs: number): boolean => !navigator.onLine || waitedMs < GIVES_UP_MS;
