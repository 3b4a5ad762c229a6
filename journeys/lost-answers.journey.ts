// The server carries out a write, but its answer gets lost.
import type { Page } from "@playwright/test";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { SENT_BY, syncChip } from "./network.ts";
import {
  addPatient,
  noteField,
  notes,
  openBill,
  openChart,
  openNotes,
  patientWhoOwes,
  pay,
  payments,
  sendNote,
  writeNote,
} from "./records.ts";

/**
 * Each rule in these tests spreads this object and adds what happens to the answer. It names POST
 * only, so the GET requests that check the result are not touched.
 */
const everyWrite = { method: "POST", path: "/api/staff/*" };

/**
 * The chip must be gone before anything is counted, because a write that is still waiting could
 * arrive after the count. A length of 1 rules out both failures: 0 would be a lost write, 2 a
 * write carried out twice.
 */
async function expectOneOfEach(page: Page, clinic: Clinic, owing: { id: string }) {
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  const [invoice] = (await clinic.ask("dentist", "GET", `/patients/${owing.id}/invoices`)).invoices;
  expect(invoice.payments).toHaveLength(1);
  expect(await clinic.ask("dentist", "GET", `/patients/${owing.id}/annotations`)).toHaveLength(1);
  expect(await clinic.ask("dentist", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
}

test("a payment, a note and a patient are saved once when the answer is lost", async ({ page, clinic }) => {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  await openAs(page, "dentist", "/app");
  await openBill(page, owing);
  // The three writes below all reach the server, but the page hears of none of them. It has to
  // keep each one and send it again without knowing that it is already stored.
  await clinic.rule({ ...everyWrite, drop: "after" });
  await pay(page, 20_000);
  await expect(payments(page)).toHaveText(/٢٠٬٠٠٠ د\.ع/);
  await openNotes(page, owing.id);
  await writeNote(page, "يدفع الباقي الشهر القادم");
  await expect(noteField(page)).toHaveValue("");
  await addPatient(page, "حيدر صالح");
  // One change waits for each of the payment, the note and the patient.
  await expect(syncChip(page)).toHaveText("مزامنة 3");
  // A rule with times 0 ends the one above, so the repeated requests get their answers.
  await clinic.rule({ ...everyWrite, times: 0 });
  await expectOneOfEach(page, clinic, owing);
});

test("saving again after a server error saves once", async ({ page, clinic }) => {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  await openAs(page, "dentist", "/app");
  await openBill(page, owing);
  // Here the page does get an answer, a 500, though the write was carried out. The tests cannot
  // rely on the error meaning that nothing was saved.
  const isFailing = () => clinic.rule({ ...everyWrite, drop: "after", status: 500 });
  const isWell = () => clinic.rule({ ...everyWrite, times: 0 });

  await isFailing();
  await pay(page, 20_000);
  // The alert is awaited before the rule is lifted; otherwise the first attempt could slip through
  // and be answered normally.
  await expect(page.getByRole("alert")).toContainText("لم يتأكّد الحفظ");
  await isWell();
  // The same form is still open and is sent a second time with nothing typed again. That must
  // count as the same payment, so the list ends with one.
  await page.getByRole("button", { name: "حفظ الدفعة" }).click();
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await expect(payments(page)).toHaveCount(1);

  await openNotes(page, owing.id);
  await isFailing();
  await writeNote(page, "يدفع الباقي الشهر القادم");
  await expect(page.getByRole("alert")).toContainText("لم يتأكّد الحفظ");
  await isWell();
  await sendNote(page);
  await expect(noteField(page)).toHaveValue("");
  await expect(notes(page)).toHaveCount(1);

  await openChart(page, owing.id, "advice");
  await page.locator("[data-role=rx-add]").click();
  await page.locator("[data-role=rx-drug-in]").fill("Ibuprofen");
  await isFailing();
  await page.locator("[data-role=rx-save]").click();
  await expect(page.getByRole("alert")).toContainText("لم يتأكّد الحفظ");
  await isWell();
  await page.locator("[data-role=rx-save]").click();
  await expect(page.locator("[data-role=rx-drug]")).toHaveText("Ibuprofen");
  await expect(page.locator("[data-role=rx-save]")).toHaveCount(0);
  // The server is asked as well, since the page could show one drug while two regimens are stored.
  expect(await clinic.ask("dentist", "GET", `/regimens?patientId=${owing.id}`)).toHaveLength(1);

  // A new patient is sent again without another press.
  await isFailing();
  await addPatient(page, "حيدر صالح");
  await expect(syncChip(page)).toHaveText("مزامنة 1");
  await isWell();
  await expectOneOfEach(page, clinic, owing);
});

test("after an unclear payment, the same amount typed into a new form is another payment", async ({
  page,
  clinic,
}) => {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  await openAs(page, "dentist", "/app");
  await openBill(page, owing);
  // The rule runs out by itself after two matching requests, so nothing lifts it later in this
  // test.
  await clinic.rule({ ...everyWrite, times: 2, drop: "after", status: 500 });
  await pay(page, 25_000);
  await expect(page.getByRole("alert")).toContainText("لم يتأكّد الحفظ");
  // Closing the form is what differs from the test above. There a second press in the same form is
  // a repeat; here a new form with the same 25,000 is a payment of its own.
  await page.getByRole("button", { name: "إغلاق" }).click();
  await expect(payments(page)).toHaveCount(1);
  await pay(page, 25_000);
  // An array in toHaveText also fixes the count: exactly two payments, each of 25,000.
  await expect(payments(page)).toHaveText([/٢٥٬٠٠٠ د\.ع/, /٢٥٬٠٠٠ د\.ع/]);
});
