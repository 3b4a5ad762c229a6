// A browser as on iPads and phones of 2017, which get no newer one any more.
import type { Page } from "@playwright/test";

/**
 * Call this before the page opens anything: the script runs in each document that loads
 * afterwards, ahead of the app's own code, and changes nothing in one already open.
 */
export async function useOlderBrowser(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const missing: [object, string[]][] = [
      [Promise, ["withResolvers", "try"]],
      [AbortSignal, ["any"]],
      [URL, ["canParse", "parse"]],
      [Object, ["groupBy"]],
      [Map, ["groupBy"]],
      [Array, ["fromAsync"]],
      [Element.prototype, ["checkVisibility"]],
      [window, ["requestIdleCallback", "cookieStore", "scheduler", "Iterator"]],
      [
        Set.prototype,
        ["union", "intersection", "difference", "isSubsetOf", "isSupersetOf", "isDisjointFrom"],
      ],
    ];
    // Unlike the delete operator in a module, this returns false instead of throwing when a
    // property can't be removed.
    for (const [owner, names] of missing) for (const name of names) Reflect.deleteProperty(owner, name);
  });
}
