// A full waiting room: reception marks one arrival after another, and never scrolls.
import type { Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { expect, signIn, test } from "./clinic.ts";

const rows = (page: Page) => page.locator("[data-role=res-day-item]");
const order = (page: Page) =>
  rows(page).evaluateAll((all) => all.map((row) => row.getAttribute("data-res-id")));

/** Presses where the button is on the screen. Playwright's own presses would scroll to it. */
async function arrive(page: Page, id: string) {
  const button = page.locator(`article[data-res-id="${id}"] [data-res-arrive]`);
  await expect(button).toBeInViewport({ ratio: 0.99 });
  // A row that has just come under the pointer takes no press yet.
  await expect(button).not.toHaveCSS("pointer-events", "none");
  const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await page.mouse.dblclick(x + width / 2, y + height / 2);
  await expect(button).toHaveAttribute("aria-pressed", "true");
}

/** Between this row and the message that shows now, or will next. Negative if the message covers the row. */
async function spaceToMessage(page: Page, id: string) {
  const space = await page.waitForFunction((id) => {
    const message = document.querySelector("[data-over-layers] p")?.getBoundingClientRect();
    const row = document.querySelector(`article[data-res-id="${id}"]`)?.getBoundingClientRect();
    return message && row && Math.max(row.top - message.bottom, message.top - row.bottom);
  }, id);
  return space.jsonValue();
}

for (const viewport of [
  { width: 1280, height: 800 },
  { width: 390, height: 844 },
]) {
  test(`ten arrivals without scrolling, on a window of ${viewport.width} px`, async ({ page, clinic }) => {
    const { platform } = clinic;
    // The list opens at whoever is expected now, who would depend on the hour.
    platform.store.run("update reservations set status = 'completed' where status = 'booked'");
    const ids = Array.from({ length: 12 }, (_, place) => {
      const nameAr = `مريض ${place}`;
      return putBooking(platform, { nameAr, patientId: putPatient(platform, { fullNameAr: nameAr }) });
    });
    const arrivals = "/api/staff/reservations/*";
    await clinic.rule({ method: "POST", path: arrivals, delayMs: 2000 });
    await page.setViewportSize(viewport);
    await signIn(page, "reception");
    await expect(rows(page).first()).toBeVisible();
    // What comes late moves the list, and a row that has just moved takes no press.
    await page.waitForLoadState("networkidle");
    const news = Promise.withResolvers<void>();
    await page.route(/\/api\/staff\/reservations\?/, (route) => news.promise.then(() => route.continue()));

    const before = await order(page);
    const waiting = before.filter((id) => id && ids.includes(id)) as string[];
    const [first, second, third, ...others] = waiting;
    await arrive(page, `${first}`);
    // A colleague is faster, which the list doesn't show yet.
    await clinic.ask("owner", "POST", `/reservations/${second}/arrive`);
    await arrive(page, `${second}`);
    news.resolve();
    // Only the answer gets lost.
    await clinic.rule({
      method: "POST",
      path: `/api/staff/reservations/${third}/arrive`,
      times: 1,
      drop: "after",
    });
    await arrive(page, `${third}`);
    for (const id of others.slice(0, 7)) await arrive(page, id);
    expect(await spaceToMessage(page, `${others[7]}`)).toBeGreaterThan(0);
    expect(await order(page)).toEqual(before);

    const here = async () => {
      const all: { id: string; status: string }[] = await clinic.ask("reception", "GET", "/reservations");
      return all.filter(({ id, status }) => ids.includes(id) && status === "arrived").length;
    };
    await expect.poll(here, { timeout: 30_000 }).toBe(10);
  });
}
