// What journeys write into the clinic's records: new patients and teeth on their own screens, the rest on the plain page
// `/app/records`.
import type { Page } from "@playwright/test";
import { type Clinic, expect, type Person, signIn } from "./clinic.ts";
import { SENT_BY } from "./network.ts";

export async function openRecords(page: Page, person: Person, origin?: string): Promise<void> {
  await signIn(page, person, origin);
  await page.goto(`${origin ?? ""}/app/records`);
  await expect(connection(page)).toHaveText("متصل");
}

/** On the plain page: whether the server answers, and how much waits to be sent. */
export const connection = (page: Page) => page.locator("[data-connectivity]");

export const everythingIsSent = (page: Page) => expect(connection(page)).toHaveText("متصل", SENT_BY);

export const attention = (page: Page) => page.getByRole("heading", { name: "تحتاج انتباهك" });

/** Ends when everything in the file has been read. */
export async function openFile(page: Page, name: string): Promise<void> {
  await openByLink(page, "/app/records");
  await page.getByRole("combobox", { name: "بحث بالاسم أو رقم الهاتف" }).fill(name);
  await page.getByRole("option", { name }).click();
  await expect(page.getByRole("heading", { name })).toBeVisible();
  await expect(page.getByText("جارٍ التحميل…")).toHaveCount(0);
}

/** As a link inside the app does, which loads no new document. */
export const openByLink = (page: Page, path: string) =>
  page.evaluate((path) => history.pushState(null, "", path), path);

/** Ends on the new patient's own page. */
export async function addPatient(page: Page, name: string, phone = ""): Promise<void> {
  await openByLink(page, "/app/add");
  await page.getByLabel("الاسم الكامل").fill(name);
  await page.getByLabel("رقم الهاتف").fill(phone);
  await page.getByRole("button", { name: "ذكر" }).click();
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await expect(page.getByRole("heading", { name })).toBeVisible();
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
}

/** From a patient's own page to their file on the plain page. */
export async function openFileOfShown(page: Page): Promise<void> {
  const patient = new URL(page.url()).searchParams.get("id") ?? "";
  await openByLink(page, `/app/records?${new URLSearchParams({ patient })}`);
}

export async function addNote(page: Page, text: string): Promise<void> {
  await page.getByLabel("ملاحظة جديدة").fill(text);
  await page.getByRole("button", { name: "إضافة الملاحظة" }).click();
  await expect(page.getByRole("list", { name: "الملاحظات" }).getByText(text)).toHaveCount(1);
}

/** On the patient's own page. */
export const tooth = (page: Page, number: string) => page.getByRole("button", { name: `السن ${number} —` });

/** Marks the open tooth. */
export const press = (page: Page, status: "سليم" | "تحت المراقبة" | "مشكلة") =>
  page.getByRole("button", { name: status, exact: true }).click();

/** The patient on the billing desk. Ends when the payments have been read. */
export async function openBill(page: Page, { id }: { id: string }): Promise<void> {
  await openByLink(page, `/app/finance?${new URLSearchParams({ id })}`);
  await expect(page.getByRole("button", { name: "تسجيل دفعة" })).toBeVisible();
}

/** There. */
export async function pay(page: Page, dinars: number): Promise<void> {
  await page.getByRole("button", { name: "تسجيل دفعة" }).click();
  await page.getByLabel("المبلغ (دينار)").fill(String(dinars));
  await page.keyboard.press("Enter");
}

/** What was paid on the open bill. */
export const paid = (page: Page) => page.locator("[data-inv-pay-cell=paid] dd");

/** The payments and refunds on the open bill. */
export const payments = (page: Page) => page.locator("[data-inv-payment-row]");

/** A patient with one visit that costs 50,000 dinars. */
export async function patientWhoOwes(
  clinic: Clinic,
  fullNameAr: string,
): Promise<{ id: string; visitId: string }> {
  const { id } = await clinic.ask("dentist", "POST", "/patients", { fullName: fullNameAr, sex: "female" });
  const visit = { visitType: "new_category", chiefComplaint: "حشوة" };
  const { id: visitId } = await clinic.ask("dentist", "POST", `/patients/${id}/visits`, visit);
  await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, { kind: "procedure", name: "حشوة", cost: 50 });
  return { id, visitId };
}

/** Calls a method of the staff's data source on the plain page and answers the text that it shows. */
export async function readAnswer(page: Page, method: string): Promise<string> {
  await page.getByRole("link", { name: "أي عملية" }).click();
  await page.getByLabel("العملية", { exact: true }).selectOption(method);
  await page.getByRole("button", { name: "تنفيذ" }).click();
  return page.getByRole("region", { name: "النتيجة" }).locator("pre").innerText();
}
