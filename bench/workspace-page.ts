// The staff's workspace as somebody has it open who works in it all day: what may be needed later is there already.
import type { Browser, CDPSession, Page } from "playwright";
import { SCREENS_ARE_HERE } from "../src/staff/workspace/screens/use-offline-screens.ts";
import { signIn } from "./page-load.ts";
import type { Measured } from "./rows.ts";

/** Opens `path` of the app whose pages stand at `origin`, as the clinic's owner. */
export async function inWorkspace(
  browser: Browser,
  origin: string,
  path: string,
  measure: (page: Page, devtools: CDPSession) => Promise<Measured>,
): Promise<Measured> {
  const context = await browser.newContext({ storageState: await signIn(browser, origin) });
  try {
    const page = await context.newPage();
    // Otherwise the app would ask for a colour theme.
    await page.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
    await page.goto(origin + path);
    return await measure(page, await context.newCDPSession(page));
  } finally {
    await context.close();
  }
}

/** Waits until the page has fetched the code of the other screens, as it does while people look at this one. */
export async function untilFetched(page: Page, script: string): Promise<void> {
  await page.waitForFunction((mark) => performance.getEntriesByName(mark).length > 0, SCREENS_ARE_HERE);
  await page.waitForFunction(
    (script) => performance.getEntriesByType("resource").some(({ name }) => name.includes(script)),
    script,
  );
  await page.waitForLoadState("networkidle");
}
