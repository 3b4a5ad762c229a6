// Two people at two desks do the same thing at the same moment: they book one time, and change the clinic's hours.
import type { Browser } from "@playwright/test";
import { seats } from "../platform/seed/people.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";

/**
 * Each desk gets its own context, so two people can be signed in at once without sharing cookies
 * or storage. Whoever opens a desk closes its context.
 */
async function openDesk(browser: Browser, { url }: Clinic, who: "owner" | "reception") {
  const context = await browser.newContext({ baseURL: url, viewport: { width: 390, height: 844 } });
  await context.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  const page = await context.newPage();
  await openAs(page, who, "/app/reservations");
  return page;
}

/** The booking is filled in, and only has to be sent. */
async function fillIn(browser: Browser, clinic: Clinic, name: string, phone: string) {
  const page = await openDesk(browser, clinic, "reception");
  await page.getByRole("button", { name: "حجز جديد" }).click();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  await sheet.getByLabel("الاسم الكامل").fill(name);
  await sheet.getByLabel("رقم الهاتف").fill(phone);
  await sheet.getByLabel("اليوم").selectOption("غداً");
  await sheet.getByLabel("الطبيب").selectOption(seats.dentist.id);
  await sheet.getByRole("button", { name: "18:00" }).click();
  // `book` is a locator that hasn't been pressed. The caller can thus fill in both desks first and
  // send them together.
  return { page, name, book: sheet.getByRole("button", { name: "حجز", exact: true }) };
}

test("two desks book one time at once: both see the other patient, and can move theirs", async ({
  browser,
  clinic,
}) => {
  // With the seeded bookings canceled, 18:00 is free for this dentist, and the two made here are
  // the ones that can coincide.
  clinic.platform.store.run("update reservations set status = 'canceled'");
  const noor = await fillIn(browser, clinic, "نور عادل", "07705550199");
  // The second desk is filled in before the first has sent anything, so 18:00 is still on offer to
  // both.
  const ali = await fillIn(browser, clinic, "علي حسن", "07705550188");
  // Set once both forms are ready. Holding each request for 300 ms makes the two bookings overlap.
  await clinic.rule({ path: "/api/staff/*", delayMs: 300 });
  await Promise.all([noor.book.click(), ali.book.click()]);
  // Each desk is checked in turn for the other one's name, so neither booking may be refused or
  // silently replace the other.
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

test("the owner closes Tuesday while reception changes Monday: both hold", async ({ browser, clinic }) => {
  const open = async (who: "owner" | "reception") => {
    const page = await openDesk(browser, clinic, who);
    await page.getByRole("button", { name: "التوفر" }).click();
    const hours = page.getByRole("dialog", { name: "التوفر وأوقات الحجز" });
    const monday = hours.getByLabel("الاثنين — إلى").first();
    const tuesday = hours.getByLabel("الثلاثاء — مغلق").first();
    // Waits for the stored hours. A change made before they arrive could be overwritten by them.
    await expect(monday).toHaveValue("21:00");
    const save = async () => {
      await hours.getByRole("button", { name: "حفظ" }).click();
      await expect(hours.getByText("تم الحفظ")).toBeVisible();
    };
    return { page, monday, tuesday, save };
  };
  // Both dialogs are open before either saves, so reception's still shows Tuesday as open when the
  // owner closes it.
  const [owner, reception] = [await open("owner"), await open("reception")];
  await owner.tuesday.check();
  await reception.monday.selectOption("15:00");
  await owner.save();
  // Reception saves last, from hours read before the owner's change. If the whole week were sent
  // and stored as shown there, Tuesday would open again.
  await reception.save();
  // Reception never touched Tuesday, so the tick can only have come from the clinic's answer or a
  // new reading.
  await expect(reception.tuesday).toBeChecked();
  await expect(reception.monday).toHaveValue("15:00");
  for (const { page } of [owner, reception]) await page.context().close();
});
