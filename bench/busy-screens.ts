// Screens with much on them: an appointment book with 400 bookings, and a conversation with 5,000 messages.
import { setTimeout as pause } from "node:timers/promises";
import type { Browser, Page } from "playwright";
import { FELT, longestClick, TIMES_SLOWER, workOf } from "./main-thread.ts";
import type { Measured } from "./rows.ts";
import type { Site } from "./site.ts";
import { inWorkspace } from "./workspace-page.ts";

/** The book is read again every half minute, so at least one answer comes in between the presses. */
const PRESSES = 16;
const EVERY_MS = 2000;

/** The slowest press on "arrived" in a day's list of 30, until the next frame. */
export const pressArrived = (browser: Browser, { fullBook }: Site): Promise<Measured> =>
  inWorkspace(browser, fullBook, "/app/reservations", async (page) => {
    const next = page.locator("[data-res-arrive][aria-pressed=false]:not([aria-disabled=true])");
    await next.first().waitFor();
    const work = await workOf(browser, page, async () => {
      for (let press = 0; press < PRESSES; press++) {
        // Nobody presses in the same moment in which the page scrolls.
        await next.first().scrollIntoViewIfNeeded();
        await pause(EVERY_MS);
        await next.first().click();
      }
    });
    return { floor: FELT, measured: longestClick(work) * TIMES_SLOWER };
  });

/** From the press on a conversation until its newest message shows. The floor is one with 50 messages. */
export const openConversation = (browser: Browser, { busyDesk, conversations }: Site): Promise<Measured> =>
  inWorkspace(browser, busyDesk, "/app/chats?thread=all", async (page) => {
    const [short, long] = conversations;
    await untilShown(page, short);
    await untilShown(page, "all");
    const floor = await untilShown(page, short);
    await untilShown(page, "all");
    return { floor, measured: await untilShown(page, long) };
  });

/** `thread` is the patient's id, or "all". */
async function untilShown(page: Page, thread: string): Promise<number> {
  const key = thread === "all" ? thread : `patient:${thread}`;
  await page.locator(`[data-chats-thread="${key}"]`).waitFor();
  return page.evaluate(async (key) => {
    const start = performance.now();
    document.querySelector<HTMLElement>(`[data-chats-thread="${key}"]`)?.click();
    const pane = key === "all" ? "team-all" : "patient";
    const shown = () => document.querySelector(`[data-chats-pane="${pane}"]:has([data-msg-id])`);
    while (!shown()) await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, key);
}
