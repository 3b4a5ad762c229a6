// A father books in his own portal for his child. The child must not be treated in the father's file.
import type { Page } from "@playwright/test";
import { putBooking, putItem, putPatient } from "../platform/records-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { siteServices } from "../platform/seed/site.ts";
import { todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { signInPatient, staffPage } from "./patients.ts";

const { ahmed } = demoPatients;
const SON = "يوسف أحمد كاظم";

/** For tomorrow, because in the evening no time is left today. */
async function bookInPortal(page: Page, words: string): Promise<void> {
  await signInPatient(page, "ahmed");
  await page.locator("[data-portal-book-new]").click();
  const dialog = page.locator("[data-portal-book-dialog]");
  await dialog.getByRole("button", { name: siteServices.cleaning.nameAr, exact: true }).click();
  await dialog.getByRole("button", { name: "أي طبيب متاح" }).click();
  // The days count from 0, so nth(1) is the second one offered.
  await dialog.locator("[data-day]").nth(1).click();
  const free = dialog.getByRole("button", { name: /^اختيار / });
  await free.first().click();
  // These words end up as the booking's note. letDayCome and the reception row both find the
  // booking by them, so they must be unique.
  await dialog.getByRole("textbox").fill(words);
  await dialog.getByRole("button", { name: "أرسل طلب الحجز" }).click();
  await dialog.getByRole("button", { name: "تم", exact: true }).click();
}

/** The day of the visit has come. */
const letDayCome = ({ platform: { store, clock } }: Clinic, words: string): void =>
  void store.run(
    "update reservations set slotStart = ?, dayKey = ? where note = ?",
    clock.iso(),
    todayKeyInTz("Asia/Baghdad"),
    words,
  );

test("Ahmed books for his son in his portal: reception presses «وصل» once and writes the name, and the dentist opens the son’s own file", async ({
  page,
  browser,
  clinic,
}) => {
  const words = "لابني يوسف، عمره 7 سنوات، عنده خراج";
  // Gives the sex in the file for each visit under exactly this name since the test began, leaving
  // out archived ones. It reads began, which is declared further down, so it may be called only
  // after that line.
  const visitsOf = (name: string) =>
    clinic.platform.store.all(
      `select patients.sex from visits join patients on patients.id = patientId
       where fullName = ? and visits.archivedAt is null and visitDate >= ?`,
      name,
      began,
    );
  const began = clinic.platform.clock.iso();
  await clinic.ask("owner", "PATCH", "/booking-mode", { mode: "instant" });
  await bookInPortal(page, words);
  // Has to follow the booking, since it finds the row by its note. Start time and day key move
  // together, the start to the clinic's current time and the day to today in Baghdad, so that
  // reception finds the booking in its list for today.
  letDayCome(clinic, words);

  // Each member of staff works in a separate browser context, closed before the next one opens, so
  // the father's portal session stays out of it.
  const desk = await staffPage(browser, clinic, "reception");
  const row = desk.locator("[data-role=res-day-item]").filter({ hasText: words });
  await row.getByRole("button", { name: "وصل", exact: true }).click();
  // After the arrival the row asks who has come: Ahmed himself or somebody else.
  await expect(row.getByRole("button", { name: `${ahmed.fullNameAr} نفسه` })).toBeVisible();
  await row.getByRole("button", { name: "شخص آخر" }).click();
  // No field is looked up, so this also needs the name field to have the focus after the button is
  // pressed.
  await desk.keyboard.type(SON);
  // The name is saved, but nobody hears of it.
  await clinic.rule({ method: "PATCH", path: "/api/staff/reservations/*", drop: "after", times: 2 });
  await desk.keyboard.press("Enter");
  // His father's file isn't offered any more.
  await row.getByRole("group", { name: "ملف جديد:" }).getByRole("button", { name: "ذكر" }).click();
  // Waits until the booking has a file. The two database checks after it look only once and would
  // otherwise come too early.
  await expect(row).not.toContainText("بلا ملف");
  expect(visitsOf(SON)).toEqual([{ sex: "male" }]);
  expect(visitsOf(ahmed.fullName)).toEqual([]);
  await desk.context().close();

  const dentist = await staffPage(browser, clinic, "dentist");
  await dentist.getByRole("button").filter({ hasText: SON }).click();
  const allergy = dentist.locator("[data-allergy-state]").first();
  // The son's file is new, so nothing is recorded about allergies. An answer from his father's
  // file would show another state here.
  await expect(allergy).toHaveAttribute("data-allergy-state", "unrecorded");
  await dentist.context().close();
});

test("a boy has his grandfather’s name and phone number: reception takes his booking out of the old man’s file, also after the arrival", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  // The key is the same number with 964 in place of the leading 0: 07705550199 becomes
  // 9647705550199. The grandfather and both bookings share these values, so neither name nor phone
  // can tell them apart.
  const who = { mobilePhone: "07705550199", phoneKey: "9647705550199", sex: "male" };
  const name = "علي حسين جاسم";
  const grandfather = putPatient(platform, { fullName: name, fullNameAr: "", age: 74, ...who });
  const found = { name, nameAr: "", patientId: grandfather, fileFoundBy: "booking", ...who };
  // Two equal bookings go through the two cases: the first leaves the old man's file before the
  // arrival, the second after it.
  const [early, late] = [putBooking(platform, found), putBooking(platform, found)];
  // Looks by phone key and not by file, so a visit in the boy's new file counts as well, provided
  // that file keeps the same number.
  const visits = () =>
    platform.store.all<{ id: string; patientId: string }>(
      "select id, patientId from visits where archivedAt is null and patientId in (select id from patients where phoneKey = ?)",
      who.phoneKey,
    );
  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "reception", "/app/reservations");
  // Both rows show the same name, so they are told apart by the booking's id.
  const row = (id: string) => page.locator(`[data-role=res-day-item][data-res-id="${id}"]`);
  await expect(row(early)).toContainText("العمر 74");
  await row(early).getByRole("button", { name: "شخص آخر" }).click();
  await expect(page.getByText("لم يعد الحجز في ذلك الملف")).toBeVisible();
  await row(early).getByRole("button", { name: "وصل", exact: true }).click();
  await row(early).getByRole("button", { name: "ذكر" }).click();
  await expect(row(early)).not.toContainText("بلا ملف");
  await expect.poll(() => visits().length).toBe(1);
  // The only visit so far must be in another file than the grandfather's.
  expect(visits()[0]?.patientId).not.toBe(grandfather);

  await row(late).getByRole("button", { name: "وصل", exact: true }).click();
  await expect.poll(() => visits().length).toBe(2);
  // Two visits exist now, and the one in the grandfather's file belongs to the second booking.
  const [visit] = visits().filter(({ patientId }) => patientId === grandfather);
  // The visit gets an item before the booking is edited. Correcting the name then leads to a
  // button that opens the grandfather's file, and the address must contain his id.
  putItem(platform, `${visit?.id}`);
  await row(late).getByRole("button", { name: "تعديل" }).click();
  const dialog = page.getByRole("dialog", { name: "تعديل الحجز" });
  await dialog.getByRole("button", { name: "تعديل البيانات" }).click();
  await dialog.getByLabel("الاسم الكامل").fill("حسن علي حسين");
  await dialog.getByRole("button", { name: "تأكيد" }).click();
  await page.getByRole("button", { name: "لا، شخص آخر" }).click();
  await page.getByRole("button", { name: "فتح ذلك الملف" }).click();
  await expect(page).toHaveURL(new RegExp(grandfather));
});
