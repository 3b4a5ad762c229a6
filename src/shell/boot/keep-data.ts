// A browser short of room throws away a site's data, also payments that were never sent, unless the site has asked it not to.

/** Never fails: old browsers, and pages over plain http, can't be asked. */
export async function keepData(): Promise<void> {
  try {
    const { storage } = navigator;
    if (!(await storage.persisted())) await storage.persist();
  } catch {
    // The data stays for as long as there is room.
  }
}

/**
 * Chromium and WebKit decide by themselves. Others, such as Firefox, show people a question, so they are asked only when somebody
 * turns alerts on. The state of the permission doesn't tell them apart.
 */
export function keepDataAtStart(): void {
  if (navigator.userAgent.includes("AppleWebKit/")) void keepData();
}
