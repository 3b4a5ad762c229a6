// What the reception does in the list of a day, on a phone.

import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { demoBookings } from "../platform/seed/bookings.ts";
import { expect, openAs, test } from "./clinic.ts";

// Playwright refuses `tap()` in a context without touch, so `hasTouch` is needed as much as the
// narrow viewport.
test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

// Marks the arrival first and makes the file later, from the prescription button. The first
// attempt is refused, and the result is read from the API because the row shows neither the
// patient's id nor what the new file holds.
test("a patient without a file arrives, gets one, and then a prescription", async ({ page, clinic }) => {
  const { id, who } = demoBookings.newcomerNext;
  await openAs(page, "reception", "/app/reservations");
  const row = page.getByRole("article", { name: who.fullName });
  await row.getByRole("button", { name: "وصل" }).tap();
  await expect(page.getByText("سُجّل الوصول — اختر ملف المريض")).toBeVisible();
  await row.getByRole("button", { name: "الوصفة" }).tap();
  const path = `/api/staff/reservations/${id}/link-chart`;
  // Without `times` the refusal stands until it is lifted, so repeating the request doesn't help
  // the page.
  await clinic.rule({ path, status: 500 });
  const link = page.getByRole("button", { name: "إنشاء الملف من هذا الحجز وربطه" });
  await link.tap();
  await expect(page.getByText("تعذّر إنشاء الملف")).toBeVisible();
  // A rule for the same path that applies zero times lifts the refusal, and the same button can be
  // tapped again.
  await clinic.rule({ path, times: 0 });
  await link.tap();
  await expect(page.getByRole("button", { name: "طباعة الوصفة" })).toBeEnabled();
  // The name may stand in the dialog more than once, and a strict locator fails on two matches.
  await expect(page.getByRole("dialog").getByText(who.fullName).last()).toBeVisible();

  await page.getByRole("button", { name: "إلغاء" }).tap();
  await expect(row.getByText("بلا ملف")).toHaveCount(0);
  const bookings = await clinic.ask("reception", "GET", "/reservations");
  const { status, patientId } = bookings.find((booking: { id: string }) => booking.id === id);
  expect(status).toBe("arrived");
  // The file was made from the booking, so it must carry the booking's number. The digits are
  // compared without a prefix.
  expect((await clinic.ask("reception", "GET", `/patients/${patientId}`)).mobilePhone).toContain(
    "7005550131",
  );
});

// Mother and daughter share one `phoneKey`, and the booking spells the daughter's name differently
// from her file. The file may therefore be offered but not opened. The second half gives a booking
// linked to the mother to another person, which must undo that link.
test("a family shares a phone: nobody's file is opened until reception has chosen it, and that can be taken back", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  const phone = { mobilePhone: "07705550199", phoneKey: "9647705550199" };
  const daughter = putPatient(platform, { fullName: "Zainab Hasan", fullNameAr: "زينب حسن", ...phone });
  const mother = putPatient(platform, { fullName: "Huda Karim", fullNameAr: "هدى كريم", age: 41, ...phone });
  putBooking(platform, { name: "Zaynab", nameAr: "", ...phone });
  // Asks the store directly, and is a function so that it can be polled. Archived visits don't
  // count, so an arrival that was taken back leaves the list empty whether its visit is archived
  // or removed.
  const visits = () =>
    platform.store.all(
      "select patientId from visits where patientId in (?, ?) and archivedAt is null",
      mother,
      daughter,
    );

  await openAs(page, "reception", "/app/reservations");
  const row = page.getByRole("article", { name: "Zaynab" });
  await row.getByRole("button", { name: "وصل" }).tap();
  await expect(page.getByText("سُجّل الوصول — اختر ملف المريض")).toBeVisible();
  // The message above shows that the arrival was handled, so an empty list here doesn't just mean
  // that it was read too early.
  expect(visits()).toEqual([]);
  await expect(row.getByRole("button", { name: "ملف زينب حسن" })).toBeVisible();
  await row.getByRole("button", { name: "ملف آخر" }).tap();
  await page
    .getByRole("dialog", { name: "اختر ملف المريض" })
    .getByRole("button", { name: /زينب حسن/ })
    .tap();
  await expect(row).toContainText("ملف زينب حسن");
  // The row may change before the visit is stored, hence the polling. The mother is in the query
  // too, so a visit opened for her by mistake would also fail this.
  await expect.poll(visits).toEqual([{ patientId: daughter }]);

  await row.getByRole("button", { name: "لم يصل" }).tap();
  await page.getByRole("dialog").getByRole("button", { name: "نعم" }).tap();
  await expect(row.getByText("محجوز")).toBeVisible();
  // What staff have chosen stays.
  await expect(row).toContainText("ملف زينب حسن");
  await expect.poll(visits).toEqual([]);

  // The mother gives her own time to somebody else.
  putBooking(platform, { patientId: mother, name: "Huda Karim", nameAr: "هدى كريم", ...phone });
  // The booking was put into the store without the page, which has to load the day again to show
  // it.
  await page.reload();
  await page.getByRole("article", { name: "هدى كريم" }).getByRole("button", { name: "تعديل" }).tap();
  const dialog = page.getByRole("dialog", { name: "تعديل الحجز" });
  await dialog.getByRole("button", { name: "تعديل البيانات" }).tap();
  await dialog.getByLabel("الاسم الكامل").fill("ميس الريم");
  await dialog.getByRole("button", { name: "تأكيد" }).tap();
  // The new name alone doesn't say whether a spelling was corrected or another person comes. This
  // answer says the latter, so the booking must let go of the mother's file.
  await page.getByRole("button", { name: "لا، شخص آخر" }).tap();
  await expect(page.getByText("تم تحديث البيانات")).toBeVisible();
  await dialog.getByRole("button", { name: "إلغاء", exact: true }).tap();
  const other = page.getByRole("article", { name: "ميس الريم" });
  await other.getByRole("button", { name: "وصل" }).tap();
  // A booking that was still linked to the mother would not ask for a file here.
  await expect(page.getByText("سُجّل الوصول — اختر ملف المريض")).toBeVisible();
  await other.getByRole("button", { name: "الوصفة" }).tap();
  const choice = page.getByRole("dialog", { name: "اختر ملف المريض" });
  await expect(choice).toContainText("زينب حسن");
  // The daughter is offered because of the shared phone, but neither she nor her mother may have a
  // visit from this arrival.
  expect(visits()).toEqual([]);
  await choice.getByRole("button", { name: "ذكر" }).tap();
  await choice.getByRole("button", { name: "إنشاء ملف جديد" }).tap();
  // The answer given in the chooser has to reach the new file. The match is exact, so a longer
  // text that contains the word doesn't count.
  await expect(page.getByRole("dialog").getByText("ذكر", { exact: true })).toBeVisible();
});

// Both the phone and the first name match the grandmother's file, so the match can't decide whose
// booking this is. Reception turns the offered file down and makes a new one while the answers to
// that request get lost.
test("a baby who is called like her grandmother, whose phone it is, gets a file of her own", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  const phone = { mobilePhone: "07705550199", phoneKey: "9647705550199" };
  const name = { fullName: "Zainab Kadhim Abbas", fullNameAr: "زينب كاظم عباس" };
  const grandmother = putPatient(platform, { ...name, age: 74, ...phone });
  const booking = putBooking(platform, { name: "زينب", nameAr: "", ...phone });
  await openAs(page, "reception", "/app/reservations");
  const row = page.getByRole("article", { name: "زينب", exact: true });
  await row.getByRole("button", { name: "وصل" }).tap();
  // The age is part of the button's name: 74 is what tells reception that this is not the baby's
  // file.
  await expect(row.getByRole("button", { name: "ملف زينب كاظم عباس العمر 74" })).toBeVisible();
  await row.getByRole("button", { name: "ملف آخر" }).tap();
  // The work is done, but nobody hears of it.
  await clinic.rule({ path: `/api/staff/reservations/${booking}/link-chart`, drop: "after", times: 2 });
  await page.getByRole("button", { name: "إنشاء ملف جديد" }).tap();
  await expect(page.getByText("تم إنشاء الملف وربطه")).toBeVisible();
  await expect(row.getByText("بلا ملف")).toHaveCount(0);

  // With an id the API answers with one booking, not with the list that the path gives without it.
  const { patientId } = await clinic.ask("reception", "GET", `/reservations?id=${booking}`);
  const files = platform.store.all(
    "select id, fullName from patients where phoneKey = ? order by createdAt",
    phone.phoneKey,
  );
  // The request was carried out although two answers were lost, so repeating it must find the file
  // already made. A file for each attempt would make this list longer than two. The second name is
  // the booking's, not the grandmother's full name.
  expect(files).toEqual([
    { id: grandmother, fullName: name.fullName },
    { id: patientId, fullName: "زينب" },
  ]);
});

test("a link leads to a booking far down on a long day", async ({ page, clinic }) => {
  // Index 30 is the 31st of 40 new bookings, too far down for a phone's screen unless the page
  // scrolls to it.
  const ids = Array.from({ length: 40 }, () => putBooking(clinic.platform));
  await openAs(page, "reception", `/app/reservations?res=${ids[30]}`);
  await expect(page.locator(`article[data-res-id="${ids[30]}"]`)).toBeInViewport();
});
