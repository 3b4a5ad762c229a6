// What journeys write into the clinic's records, on the staff's own screens.
import type { Locator, Page } from "@playwright/test";
import { type Clinic, expect } from "./clinic.ts";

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

/** A section of a patient's own page. */
export async function openChart(page: Page, id: string, section: string): Promise<void> {
  // A chart that is open already doesn't open another section.
  await openByLink(page, "/app/profiles");
  await expect(page.locator("[data-role=profile-root]")).toHaveCount(0);
  await openByLink(page, `/app/profiles?${new URLSearchParams({ id, section })}`);
}

/** The notes on a patient, or on the one whose page is shown. Ends when they have been read. */
export async function openNotes(page: Page, id = idOfShown(page)): Promise<void> {
  await openChart(page, id, "notes");
  await expect(firstNote(page).or(noteField(page))).toBeVisible();
}

const idOfShown = (page: Page) => new URL(page.url()).searchParams.get("id") ?? "";

/** In place of the field, as long as there are no notes. */
const firstNote = (page: Page) => page.locator("[data-role=empty-add-notes]");
export const noteField = (page: Page) => page.locator("[data-note-composer] textarea");
export const notes = (page: Page) => page.locator("[data-ann-row]");

/** There. Doesn't wait until it is saved. */
export async function writeNote(page: Page, text: string): Promise<void> {
  if (await firstNote(page).isVisible()) await firstNote(page).click();
  await noteField(page).fill(text);
  await sendNote(page);
}

export const sendNote = (page: Page) => page.locator("[data-note-send]").click();

export async function addNote(page: Page, text: string): Promise<void> {
  await writeNote(page, text);
  await expect(notes(page).filter({ hasText: text })).toHaveCount(1);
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

/** The paper of the patient's only invoice, once it has been read. */
export async function openInvoice(page: Page, id: string): Promise<Locator> {
  await page.goto(`/app/finance?${new URLSearchParams({ id })}`);
  await page.getByRole("button", { name: "طباعة الفاتورة" }).first().click();
  const paper = page.getByRole("dialog", { name: "فاتورة" });
  await expect(paper.getByRole("button", { name: "طباعة الفاتورة" })).toBeEnabled();
  return paper;
}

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
