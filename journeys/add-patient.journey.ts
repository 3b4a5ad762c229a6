// A new patient is saved exactly once, even when others have the same phone number or the network fails.
import type { Page } from "@playwright/test";
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, goOffline, joinNetwork, sessionIsKept, writesOf } from "./network.ts";

const nameField = (page: Page) => page.getByLabel("الاسم الكامل");
/**
 * Names match by substring unless exact is set, so a longer name that contains this word would
 * match too.
 */
const openForm = (page: Page) => page.getByRole("button", { name: "إضافة", exact: true }).click();

/**
 * Leaves the form unsaved, so each test chooses between Enter, the button and going offline first.
 * The labels are Arabic, so it works only until the language is changed.
 */
async function fillIn(page: Page, name: string, phone: string) {
  await nameField(page).fill(name);
  await page.getByLabel("رقم الهاتف").fill(phone);
  await page.getByRole("button", { name: "ذكر" }).click();
}

test("for a phone number that two patients have, staff choose an existing file or a new one", async ({
  page,
  clinic,
}) => {
  const known = { fullName: "نور عادل", sex: "female", mobilePhone: "0770 111 2233" };
  const { id } = await clinic.ask("reception", "POST", "/patients", known);
  // The same number in its international form: +964 replaces the leading 0. The flag lets this
  // second file be created although the number is taken.
  const brother = { ...known, fullName: "علي عادل", mobilePhone: "+9647701112233", createAnyway: true };
  await clinic.ask("reception", "POST", "/patients", brother);
  // Counts the requests made so far, so that the two patients created above don't appear among the
  // writes checked at the end.
  const before = (await clinic.requests("/api/staff/")).length;
  await openAs(page, "reception", "/app/reservations");
  await openForm(page);
  // A third spelling of the number, in Arabic digits, must still find both files.
  await fillIn(page, "حيدر عادل", "٠٧٧٠ ١١١ ٢٢٣٣");
  await nameField(page).press("Enter");
  const notice = page.getByRole("region", { name: "يوجد ملف بهذا الرقم" });
  await expect(notice).toContainText("ملفان يحملان هذا الرقم");
  await notice.getByRole("button", { name: /^ملف نور عادل/ }).click();
  await expect(page).toHaveURL(`/app/profiles?id=${id}`);

  // Opening the existing file saved nothing, so the same person is typed in again, this time to
  // get a new file.
  await openForm(page);
  await fillIn(page, "حيدر عادل", "٠٧٧٠ ١١١ ٢٢٣٣");
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await notice.getByRole("button", { name: "أنشئ ملفاً جديداً على أي حال" }).click();
  await expect(page.getByText("تم حفظ المريض")).toBeVisible();
  // The rest of the list must be empty: one file for this name, despite three attempts to save.
  const [added, ...more] = await clinic.ask("reception", "GET", "/patients?q=حيدر عادل");
  expect(more).toEqual([]);
  await expect(page).toHaveURL(`/app/profiles?id=${added.id}`);
  // Enter and the save button were each answered with 409 because the number was known. Only the
  // explicit choice of a new file got through.
  expect(await writesOf(clinic, before)).toEqual([
    "POST /patients 409",
    "POST /patients 409",
    "POST /patients 200",
  ]);
});

test("a patient who comes back with a new number is led to their file, and a namesake still gets one", async ({
  page,
  clinic,
}) => {
  // The first name starts with another letter than the one typed below, and the second lacks a
  // space. The phone numbers differ too, so only a tolerant comparison of names can find this
  // file.
  const known = { fullName: "چاسب عبدالله كاظم", sex: "male", mobilePhone: "0770 111 2233" };
  const { id } = await clinic.ask("reception", "POST", "/patients", known);
  await openAs(page, "reception", "/app/reservations");
  await openForm(page);
  await fillIn(page, "جاسب عبد الله كاظم", "0780 444 5566");
  await nameField(page).press("Enter");
  const notice = page.getByRole("region", { name: "يوجد ملف بهذا الاسم" });
  await notice.getByRole("button", { name: "افتح الملف الموجود" }).click();
  await expect(page).toHaveURL(`/app/profiles?id=${id}`);
  // Going back brings the form with its notice, so the new file can be created without typing
  // again.
  await page.goBack();
  await notice.getByRole("button", { name: "أنشئ ملفاً جديداً على أي حال" }).click();
  await expect(page.getByText("تم حفظ المريض")).toBeVisible();
  // The list must hold exactly these two in this order, the new file first. The search is spelled
  // with one letter and finds both spellings.
  expect(await clinic.ask("reception", "GET", "/patients?q=جاسب")).toMatchObject([
    { mobilePhone: "0780 444 5566" },
    { id },
  ]);
});

test("a patient saved without a network reaches the clinic while the next one is being typed", async ({
  page,
  context,
  clinic,
}) => {
  await openAs(page, "reception", "/app/reservations");
  await sessionIsKept(page);
  await openForm(page);
  await fillIn(page, "حيدر صالح", "0770 111 2233");
  await cutNetwork(context);
  await goOffline(context);
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  // Until the clinic has the patient, the file is open under a provisional id that starts with
  // "pending".
  await expect(page).toHaveURL(/\/app\/profiles\?id=pending/);
  const chip = page.locator("[data-sync-chip]");
  await expect(chip).toContainText("1");

  await openForm(page);
  // The number is left half typed on purpose, so that the waiting patient is sent while this form
  // is in use.
  await fillIn(page, "زينة فاضل", "0770 444");
  await joinNetwork(context);
  // Nobody clicks anything to send the patient, so the wait is long enough for the app to do it by
  // itself.
  await expect(chip).toBeHidden({ timeout: 90_000 });
  // Sending the first patient must not empty or replace the form of the second.
  await expect(nameField(page)).toHaveValue("زينة فاضل");
  expect(await clinic.ask("reception", "GET", "/patients?q=07701112233")).toMatchObject([
    { fullName: "حيدر صالح" },
  ]);

  await page.getByLabel("رقم الهاتف").fill("0770 444 5566");
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  // The lookahead refuses an id that starts with "pending": with the network back, the patient
  // gets a real one at once.
  await expect(page).toHaveURL(/\/app\/profiles\?id=(?!pending)/);
  expect(await clinic.ask("reception", "GET", "/patients?q=زينة فاضل")).toHaveLength(1);
});

test("the form keeps its text while the person opens another file and changes the language", async ({
  page,
  clinic,
}) => {
  const known = { fullName: "نور عادل", sex: "female", mobilePhone: "0770 111 2233" };
  await clinic.ask("reception", "POST", "/patients", known);
  await openAs(page, "reception", "/app/reservations");
  await openForm(page);
  await fillIn(page, "حيدر عادل", "0770 111 2233");
  await page.getByLabel("الشكوى الرئيسية").fill("ألم في الضرس");
  // The number belongs to the other patient, so this click saves nothing and only brings up the
  // notice.
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await page.getByRole("button", { name: "افتح الملف الموجود" }).click();
  await expect(page.getByRole("heading", { name: "نور عادل" })).toBeVisible();
  await page.getByRole("button", { name: "الإعدادات" }).click();
  await page.getByRole("button", { name: "المظهر واللغة" }).click();
  await page.getByRole("button", { name: "English" }).click();
  await expect(page.getByRole("heading", { name: "Settings", level: 1 })).toBeVisible();
  // Two steps back from the settings reach the form again, now with English labels around the
  // Arabic text that was typed.
  await page.goBack();
  await page.goBack();
  await expect(page.getByLabel("Full name")).toHaveValue("حيدر عادل");
  await expect(page.getByLabel("Chief complaint")).toHaveValue("ألم في الضرس");

  // The notice has survived the detour as well, so the choice can still be made.
  await page.getByRole("button", { name: "Create a new file anyway" }).click();
  await expect(page.getByRole("heading", { name: "حيدر عادل" })).toBeVisible();
  await page.goBack();
  // Once the patient is saved, going back shows an empty form, so the same person can't be saved
  // again from it.
  await expect(page.getByLabel("Full name")).toHaveValue("");
  expect(await clinic.ask("reception", "GET", "/patients?q=حيدر عادل")).toHaveLength(1);
});
