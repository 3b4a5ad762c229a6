// Some lines refuse nothing, but swallow every request. Nobody at the clinic waits for that.
import type { Page } from "@playwright/test";
import { putBooking } from "../platform/records-fixture.ts";
import { expect, openAs, signIn, test } from "./clinic.ts";
import { everythingIsSent, isKept, SERVICES, sessionIsKept, writesOf } from "./network.ts";

const NAME = "زينة فاضل";

/** In the page's time, which passes only here: longer than the page waits for an answer, shorter than any other limit. */
async function soon(page: Page, isThere: () => Promise<unknown>): Promise<void> {
  await page.clock.runFor(3000);
  await expect
    .poll(async () => {
      await page.clock.runFor(20);
      return isThere();
    })
    .toBe(true);
}

for (const where of ["in a browser", "in an installed app"]) {
  test(`${where} today's patients are there, and whoever arrives is at the clinic once the line is back`, async ({
    page,
    context,
    clinic,
    remotePages,
  }) => {
    const id = putBooking(clinic.platform, { nameAr: NAME });
    if (where === "in a browser") await openAs(page, "reception", "/app/reservations");
    else await signIn(page, "reception", remotePages);
    const booking = page.getByRole("article", { name: NAME });
    await expect(booking).toBeVisible();
    await sessionIsKept(page);
    await isKept(page, "listReservations");
    const before = (await clinic.requests("/api/staff/")).length;

    await context.route(SERVICES, () => {});
    await page.clock.install();
    await page.clock.pauseAt(Date.now() + 60_000);
    await page.reload();
    await soon(page, () => booking.isVisible());
    await booking.getByRole("button", { name: "وصل" }).click();
    await soon(page, () => page.getByText("في انتظار المزامنة").isVisible());

    await context.unroute(SERVICES);
    await page.clock.resume();
    await everythingIsSent(page);
    expect(await writesOf(clinic, before)).toEqual([`POST /reservations/${id}/arrive 200`]);
  });
}
