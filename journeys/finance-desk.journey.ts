// The reception bills a visit: finds who is here, writes what was done and given, and takes the money.
import type { Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { seats } from "../platform/seed/people.ts";
import { DEFAULT_CLINIC_TZ, dayKeyInTz, localInputToISO } from "../src/data/tables/clinic-days.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { patientWhoOwes } from "./records.ts";

const DAY_MS = 24 * 60 * 60_000;

/** This time on the clinic's clocks, so many days from today. */
function at(time: string, days = 0): string {
  // The day is read on the clinic's calendar and then joined to a clock time there, so the time
  // zone of the machine that runs the test doesn't matter. With -1 and "23:30" this gives half
  // past eleven last night.
  const day = dayKeyInTz(Date.now() + days * DAY_MS, DEFAULT_CLINIC_TZ);
  // A time that can't be converted becomes an empty string here, not an error.
  return localInputToISO(`${day}T${time}`, DEFAULT_CLINIC_TZ) ?? "";
}

/** Nobody else has come today. */
function onlyTheseCame({ platform }: Clinic, patients: [name: string, slotStart: string][]): string[] {
  // This has to run before the new bookings are put in, because it would turn their "arrived" back
  // into "booked" as well. Bookings with another status stay as they are.
  platform.store.run("update reservations set status = 'booked' where status in ('arrived', 'completed')");
  // The ids come back in the order of the given patients, so callers pick them by position.
  return patients.map(([name, slotStart]) => {
    const patientId = putPatient(platform, { fullName: name, fullNameAr: name });
    putBooking(platform, { patientId, name, nameAr: name, slotStart, status: "arrived" });
    return patientId;
  });
}

/**
 * Both locators search the page anew at each use, so they can be made before the rows exist and
 * stay right after the list changes.
 */
const rows = (page: Page) => page.locator("[data-fin-queue-row]");
/** What the patients on the screen still owe. */
const owed = (page: Page) => page.locator("[data-role=billing-balance-badge]:visible");

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

  test("a visit is billed and paid, and every sum agrees", async ({ page, clinic }) => {
    // Only the id of the third patient, زينة فاضل, is kept. She is put in last but has the
    // earliest time today, which makes her the first row.
    const [, , billed] = onlyTheseCame(clinic, [
      ["نور عادل", at("10:30")],
      ["هدى سالم", at("23:30", -1)],
      ["زينة فاضل", at("09:00")],
    ]);
    await openAs(page, "reception", "/app/reservations");
    await page.getByRole("button", { name: "المالية" }).tap();
    // A list of patterns must match the rows one by one, in number and order. So this also proves
    // that 09:00 stands before 10:30, and that the arrival from 23:30 yesterday isn't listed.
    await expect(rows(page)).toHaveText([/زينة فاضل.*وصل/, /نور عادل.*وصل/]);

    await rows(page).first().tap();
    await page.getByRole("button", { name: "فاتورة جديدة" }).tap();
    // Prices are typed in thousands of dinars, here with Arabic digits and the Arabic decimal
    // sign. 150 and 12.5 make 162.5, which the badge shows as 162,500.
    await addLine(page, "إضافة إجراء", "الإجراء المُنجز", "تنظيف", "١٥٠");
    await addLine(page, "إضافة دواء", "الدواء المصروف", "أموكسيسيلين", "١٢٫٥");
    await expect(owed(page)).toContainText("١٦٢٬٥٠٠ د.ع");
    await page.goBack();
    // The same sum must stand in the list as on the patient's own page. The locator takes visible
    // badges only, and this check accepts just one, so a badge on the hidden half of the phone's
    // layout doesn't disturb it.
    await expect(owed(page)).toContainText("١٦٢٬٥٠٠ د.ع");
    // The work counts as the dentist's with whom they were booked.
    const [visit] = await clinic.ask("reception", "GET", `/patients/${billed}/visits`);
    expect(visit.clinicianId).toBe(seats.dentist.id);

    await rows(page).first().tap();
    await page.getByRole("button", { name: "تسجيل دفعة" }).tap();
    // No amount is typed. The debt is gone afterwards, so the form has to offer the whole 162,500
    // by itself.
    await page.getByRole("button", { name: "حفظ الدفعة" }).tap();
    await expect(page.getByText("سُجّلت الدفعة.")).toBeVisible();
    await expect(owed(page)).toHaveCount(0);
    await page.getByRole("button", { name: "كل المرضى" }).tap();
    // Whoever has paid stays in the list; only the badge goes.
    await expect(rows(page)).toHaveCount(2);
    await expect(owed(page)).toHaveCount(0);
  });
});

test("with slow answers, somebody who looks at another patient in between bills the right one", async ({
  page,
  clinic,
}) => {
  const [ali, mona] = onlyTheseCame(clinic, [
    ["Ali Hassan", at("09:00")],
    ["Mona Salim", at("10:30")],
  ]);
  // An init script runs before the page's own code at each load, so it must be added before the
  // app is opened. Set later, the language would not reach the first load, and the English names
  // below would not be found.
  await page.addInitScript(() => localStorage.setItem("dc_lang", "en"));
  await openAs(page, "reception", "/app/reservations");
  await page.getByRole("button", { name: "Finance" }).click();
  await expect(rows(page)).toHaveCount(2);
  // The delay is set only when both rows are there, so it slows the reading of single patients
  // from here on.
  await clinic.rule({ path: "/api/staff/patients/*", delayMs: 700 });

  await page.getByRole("button", { name: "Ali Hassan" }).click();
  // This click doesn't wait for Ali's data, whose answer may come when Mona is already open. It
  // must not take her place.
  await page.getByRole("button", { name: "Mona Salim" }).click();
  await page.getByRole("button", { name: "New invoice" }).click();
  await page.getByRole("button", { name: "Add procedure" }).click();
  await page.getByRole("textbox", { name: "Procedure performed" }).fill("Filling");
  // Mona's line is left half written: it has a name but no price. The heading is awaited before
  // going back, so that the change of patient has really happened.
  await page.getByRole("button", { name: "Ali Hassan" }).click();
  await expect(page.getByRole("heading", { name: "Ali Hassan" })).toBeVisible();
  await page.getByRole("button", { name: "Mona Salim" }).click();
  // The draft belongs to Mona and must still be there when she is opened again.
  await expect(page.getByRole("textbox", { name: "Procedure performed" })).toHaveValue("Filling");
  await page.getByRole("textbox", { name: "Price" }).fill("40");
  await page.keyboard.press("Enter");
  // Exactly two badges may be on the screen, and both must show the same debt: the price 40 stands
  // for 40,000 dinars.
  await expect(owed(page)).toHaveText([/40,000 IQD/, /40,000 IQD/]);

  // Asks the clinic and not the page, so a line that is merely shown under the right name would
  // not pass. The answer is an object, and its values are the list that the checks compare.
  const linesOf = async (patientId = "") =>
    Object.values(await clinic.ask("reception", "GET", `/patients/${patientId}/mx`));
  expect(await linesOf(mona)).toMatchObject([{ procedures: [{ name: "Filling", cost: 40 }] }]);
  // An empty list for Ali is the other half of the proof: nothing was saved under the patient who
  // was opened in between.
  expect(await linesOf(ali)).toEqual([]);
});

test("a visit is billed by keyboard alone, and the focus is never lost", async ({ page, clinic }) => {
  const [id] = onlyTheseCame(clinic, [["زينة فاضل", at("09:00")]]);
  await openAs(page, "reception", "/app/finance");
  // Without "exact", a name would also match longer names that contain it.
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const press = async (name: string) => {
    // A receipt can be printed once the clinic has the payment. On a busy machine that takes a while.
    await expect(button(name)).toBeEnabled();
    // The focus is set directly, so these steps don't test the order of the Tab key. They test
    // where the focus is after each action.
    await button(name).focus();
    await page.keyboard.press("Enter");
  };

  await page.getByRole("searchbox").focus();
  await page.keyboard.type("زينة");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("heading", { name: "زينة فاضل" })).toBeFocused();
  await press("فاتورة جديدة");
  await expect(button("حذف الفاتورة: زيارة 1")).toBeVisible();
  // A new invoice appears below the hands of whoever pressed the button, and the focus must stay
  // on it.
  await expect(button("فاتورة جديدة")).toBeFocused();

  const add = button("+ إضافة إجراء");
  // The focus is set once, before the loop. Each round opens its line with Enter alone, so the
  // second one works only if saving the first has brought the focus back to this button.
  await add.focus();
  for (const [name, price] of [
    ["تنظيف", "50"],
    ["حشوة", "40"],
  ] as const) {
    await page.keyboard.press("Enter");
    await page.keyboard.type(name);
    await page.keyboard.press("Tab");
    await page.keyboard.type(price);
    await page.keyboard.press("Enter");
    await expect(add).toBeFocused();
  }
  await press("حذف الفاتورة: زيارة 1");
  // The question starts on "cancel", so a second Enter out of habit deletes nothing. The invoice
  // is still needed: its 50 and 40 are what the payment below is for.
  await expect(button("إلغاء")).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(button("حذف الفاتورة: زيارة 1")).toBeFocused();

  await press("تسجيل دفعة");
  await page.keyboard.press("Tab");
  // On a busy machine a toast may be gone before the key press has ended.
  const recorded = page.getByText("سُجّلت الدفعة.").waitFor();
  await page.keyboard.press("Enter");
  await recorded;
  await expect(button("تسجيل دفعة")).toBeFocused();

  await press("طباعة الإيصال");
  // The button in the dialog has the same name as the one that opened it, so the search is limited
  // to the dialog.
  const print = page.getByRole("dialog").getByRole("button", { name: "طباعة الإيصال" });
  await expect(print).toBeEnabled();
  await print.focus();
  await page.keyboard.press("Enter");
  // First waits until the button can be used again after printing, then checks that the focus has
  // not left it meanwhile.
  await expect(print).toBeEnabled();
  await expect(print).toBeFocused();
  await page.keyboard.press("Escape");
  await expect(button("طباعة الإيصال")).toBeFocused();

  await press("كل المرضى");
  // Back in the list, the focus must be on the row of the patient who was open, found by id.
  await expect(page.locator(`[data-fin-queue-row="${id}"]`)).toBeFocused();
});

test("whoever bills a name that is too long reads the limit, and still has what they typed", async ({
  page,
  context,
  clinic,
}) => {
  // Five letters and a space, 200 times, make 1200 characters, and 1199 without the last space.
  // That is above the limit of 1000.
  const name = "تنظيف ".repeat(200).trim();
  const limit = "هذا النص طويل. الحد الأقصى لعدد الأحرف: 1000.";
  const { id } = await patientWhoOwes(clinic, "زينة فاضل");
  await openAs(page, "reception", `/app/finance?id=${id}`);
  // Doesn't wait for a result, because the two uses end differently: with a network the form stays
  // open and shows the limit, without one it closes.
  const typeLine = async () => {
    await page.getByRole("button", { name: "إضافة إجراء" }).click();
    await page.getByLabel("الإجراء المُنجز").fill(name);
    await page.getByRole("textbox", { name: "السعر" }).fill("40");
    await page.keyboard.press("Enter");
  };
  await typeLine();
  await expect(page.getByText(limit)).toBeVisible();
  await expect(page.getByLabel("الإجراء المُنجز")).toHaveValue(name);
  await page.keyboard.press("Escape");

  // The same name is tried in a second place, the invoice as it is printed, which has its own form
  // for changes.
  await page.locator("[data-inv-print-open]").click();
  const paper = page.locator("[data-invoice-overlay]");
  await paper.getByRole("button", { name: "تعديل" }).click();
  await paper.getByRole("textbox").first().fill(name);
  await paper.getByRole("button", { name: "احفظ التعديلات" }).click();
  await expect(page.getByText(limit)).toBeVisible();
  await expect(paper.getByRole("textbox").first()).toHaveValue(name);
  await paper.getByRole("button", { name: "إلغاء" }).first().click();
  await page.keyboard.press("Escape");

  await cutNetwork(context);
  await typeLine();
  // Without a network nobody can refuse the line yet, so the form closes as if it were saved. The
  // refusal comes only after the network is back, and then the sync chip has to report it with the
  // same limit.
  await expect(page.getByLabel("الإجراء المُنجز")).toHaveCount(0);
  await joinNetwork(context);
  await expect(syncChip(page)).toContainText("انتباهك", SENT_BY);
  await syncChip(page).click();
  const entry = page.getByRole("dialog", { name: "حالة المزامنة" }).getByRole("listitem");
  await expect(entry).toContainText(limit);
});

/**
 * Works only where touch is switched on, because it taps. It ends when the line stands in the
 * ledger, so the next line is not begun while this one is still being saved.
 */
async function addLine(page: Page, add: string, label: string, name: string, price: string): Promise<void> {
  await page.getByRole("button", { name: add }).tap();
  await page.getByLabel(label).fill(name);
  await page.getByRole("textbox", { name: "السعر" }).fill(price);
  await page.getByRole("button", { name: "حفظ", exact: true }).tap();
  await expect(page.locator("[data-fin-ledger]").getByRole("button", { name, exact: true })).toBeVisible();
}
