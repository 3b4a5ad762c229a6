// Two receptionists book the same time at the same moment. Neither could be warned, and both see it.
import type { Browser } from "@playwright/test";
import { seats } from "../platform/seed/people.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";

/** The booking is filled in, and only has to be sent. */
async function fillIn(browser: Browser, { url }: Clinic, name: string, phone: string) {
  const context = await browser.newContext({ baseURL: url, viewport: { width: 390, height: 844 } });
  await context.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  const page = await context.newPage();
  await openAs(page, "reception", "/app/reservations");
  await page.getByRole("button", { name: "حجز جديد" }).click();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  await sheet.getByLabel("الاسم الكامل").fill(name);
  await sheet.getByLabel("رقم الهاتف").fill(phone);
  await sheet.getByLabel("اليوم").selectOption("غداً");
  await sheet.getByLabel("الطبيب").selectOption(seats.dentist.id);
  await sheet.getByRole("button", { name: "18:00" }).click();
  return { page, name, book: sheet.getByRole("button", { name: "حجز", exact: true }) };
}

test("two desks book one time at once: both see the other patient, and can move theirs", async ({
  browser,
  clinic,
}) => {
  clinic.platform.store.run("update reservations set status = 'canceled'");
  const noor = await fillIn(browser, clinic, "نور عادل", "07705550199");
  const ali = await fillIn(browser, clinic, "علي حسن", "07705550188");
  await clinic.rule({ path: "/api/staff/*", delayMs: 300 });
  await Promise.all([noor.book.click(), ali.book.click()]);
  for (const [{ page, name }, other] of [
    [noor, ali],
    [ali, noor],
  ] as const) {
    const row = page.getByRole("article", { name });
    // The book may have been read between the two bookings. Half a minute later it is read again.
    await expect(row).toContainText(`في الوقت نفسه: ${other.name}`, { timeout: 45_000 });
    await row.getByRole("button", { name: "تغيير الموعد" }).click();
    await expect(page.getByRole("dialog", { name: "تعديل الحجز" })).toContainText(name);
    await page.context().close();
  }
});
