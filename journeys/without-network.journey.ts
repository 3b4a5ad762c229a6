// People go on working without a network, and the clinic gets their changes once it is back.
import type { BrowserContext, Page } from "@playwright/test";
import { putBooking } from "../platform/records-fixture.ts";
import { SPECIALTY_SECTIONS } from "../src/data/tables/specialty-sections.ts";
import { type Clinic, expect, signIn, test } from "./clinic.ts";
import {
  cutNetwork,
  everythingIsSent,
  goOffline,
  joinNetwork,
  SENT_BY,
  sessionIsKept,
  syncChip,
  writesOf,
} from "./network.ts";
import {
  addNote,
  addPatient,
  notes,
  openBill,
  openNotes,
  patientWhoOwes,
  pay,
  payments,
  press,
  tooth,
} from "./records.ts";

type Morning = { page: Page; context: BrowserContext; clinic: Clinic };

/**
 * Five changes are made without the clinic, must survive a reload, and are then sent in order. The
 * origin goes only to the sign-in, so both tests below run the same steps on different pages.
 */
async function morningWithoutNetwork({ page, context, clinic }: Morning, origin?: string) {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  await signIn(page, "dentist", origin);
  await openBill(page, owing);
  const before = (await clinic.requests("/api/staff/")).length;

  // Two barriers are put up and only the browser's own is lifted further down. The work is thus
  // done first with the browser knowing that it is offline, then with requests that fail although
  // it believes itself online.
  await cutNetwork(context);
  await goOffline(context);
  await pay(page, 20_000);
  await expect(payments(page)).toHaveText(/٢٠٬٠٠٠ د\.ع.*بانتظار المزامنة/);
  await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");

  await context.setOffline(false); // the browser sees a network, but the clinic stays out of reach
  await addPatient(page, "حيدر صالح", "0770 111 2233");
  await openNotes(page);
  await addNote(page, "يخاف من الإبرة");
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
  await page.getByRole("button", { name: "مخطط الأسنان", exact: true }).click();
  await tooth(page, "36").click();
  await press(page, "تحت المراقبة");
  await expect(tooth(page, "36")).toHaveAccessibleName("السن 36 — تحت المراقبة");
  await page.getByRole("textbox", { name: "ملاحظة السن" }).fill("كسر");
  // The text typed above is not sent by itself: it goes along with this status, so the tooth makes
  // two changes and not three.
  await press(page, "مشكلة");
  await expect(page.getByText("تم الحفظ")).toBeVisible();
  await expect(tooth(page, "36")).toHaveAccessibleName("السن 36 — مشكلة: كسر");

  // The clinic can't be reached, so the page, the new patient and the waiting changes all have to
  // come from the device.
  await page.reload();
  await expect(page.getByRole("heading", { name: "حيدر صالح" })).toBeVisible();
  await expect(tooth(page, "36")).toHaveAccessibleName("السن 36 — مشكلة: كسر");
  await openNotes(page);
  await expect(notes(page)).toContainText("يخاف من الإبرة");
  // The five are the payment, the patient, the note and two states of the tooth.
  await expect(syncChip(page)).toHaveText("غير متصل · 5 بالانتظار");
  expect(await writesOf(clinic, before)).toEqual([]);

  // The session runs out while the changes still wait, so sending them has to get past that
  // without losing one.
  await clinic.endSession("dentist", "expire");
  await joinNetwork(context);
  await everythingIsSent(page);
  await expect(syncChip(page)).toBeHidden();
  // The note was shown from the device before it was sent. It must not appear a second time once
  // the clinic's copy is there.
  await expect(notes(page)).toHaveCount(1);

  // The number was typed with spaces and is searched without them.
  const found = await clinic.ask("dentist", "GET", "/patients?q=07701112233");
  expect(found).toEqual([expect.objectContaining({ fullName: "حيدر صالح" })]);
  const [{ id }] = found;
  // The order matters: the patient must exist before the note and the tooth that carry the new id
  // in their paths. Both states of the tooth are sent, not just the last, so the clinic can keep
  // the history.
  expect(await writesOf(clinic, before)).toEqual([
    `POST /patients/${owing.id}/invoices/${owing.visitId}/payments 200`,
    "POST /patients 200",
    `POST /patients/${id}/annotations 200`,
    `PUT /patients/${id}/teeth/36 200`,
    `PUT /patients/${id}/teeth/36 200`,
  ]);
  const [invoice] = (await clinic.ask("dentist", "GET", `/patients/${owing.id}/invoices`)).invoices;
  // The bill was 50,000: 20,000 is paid and 30,000 remains. A payment sent twice would leave
  // 10,000.
  expect(invoice).toMatchObject({ paidIqd: 20_000, remainingIqd: 30_000 });
  const { teeth } = await clinic.ask("dentist", "GET", `/patients/${id}/teeth`);
  expect(teeth).toMatchObject([{ status: "problem", note: "كسر" }]);
  expect(teeth[0].history.map(({ status }: { status: string }) => status)).toEqual(["watch", "problem"]);
}

test("a morning's work without a network reaches the clinic when the network is back", async ({
  page,
  context,
  clinic,
}) => {
  await morningWithoutNetwork({ page, context, clinic });
});

test("the same works in an installed app", async ({ page, context, clinic, remotePages }) => {
  await morningWithoutNetwork({ page, context, clinic }, remotePages);
});

test("a patient added more than a week ago still reaches the clinic, once", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "reception");
  // Awaited before the cut, because the reload below has to open the app without asking the
  // clinic.
  await sessionIsKept(page);
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح");
  // The keys are aged after the patient is stored and before the reload, so the waiting change has
  // to be read with keys that are already eight days older.
  await ageDeviceKeys(page);
  await page.reload();
  await expect(page.getByRole("heading", { name: "حيدر صالح" })).toBeVisible();
  await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");
  await joinNetwork(context);
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  expect(await clinic.ask("reception", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
});

/** Makes the keys that seal the clinic's data on the device eight days older. */
async function ageDeviceKeys(page: Page) {
  await page.evaluate(async () => {
    // Turns an IndexedDB request, which reports by events, into a promise that can be awaited.
    const answerOf = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const db = await answerOf(indexedDB.open("tvr-keys"));
    // Each call opens a new transaction, since an IndexedDB transaction ends by itself once no
    // request is pending and can't be kept for later work.
    const keys = () => db.transaction("keys", "readwrite").objectStore("keys");
    // Eight days in milliseconds, 691,200,000, which is one day beyond a week.
    const days = 8 * 24 * 60 * 60 * 1000;
    for (const row of await answerOf(keys().getAll())) {
      // Both dates move by the same amount, so a key's lifetime keeps its length and only its
      // place in time changes.
      await answerOf(
        keys().put({ ...row, createdAt: row.createdAt - days, expiresAt: row.expiresAt - days }),
      );
    }
    // A connection left open would hold up a later upgrade or deletion of this database.
    db.close();
  });
}

test("a request approved here and declined by a colleague meanwhile is listed for attention", async ({
  page,
  context,
  clinic,
}) => {
  const tomorrow = new Date(Date.now() + 24 * 60 * 60 * 1000).toISOString();
  const id = putBooking(clinic.platform, { nameAr: "زينة فاضل", status: "requested", slotStart: tomorrow });
  await signIn(page, "reception");
  const request = page.getByRole("article").filter({ hasText: "زينة فاضل" });
  await expect(request).toBeVisible();
  await cutNetwork(context);
  await request.getByRole("button", { name: "قبول" }).click();
  await expect(request).toContainText("بانتظار المزامنة");
  // This goes to the clinic directly and not through the cut network. The decline is therefore in
  // force before the waiting approval arrives.
  await clinic.ask("dentist", "POST", `/reservations/${id}/decline`, { reason: "لا يوجد طبيب" });
  await joinNetwork(context);

  await expect(syncChip(page)).toContainText("انتباهك", SENT_BY);
  await syncChip(page).click();
  const entry = page.getByRole("dialog", { name: "حالة المزامنة" }).getByRole("listitem");
  // The refused approval must be listed once and not be dropped in silence.
  await expect(entry).toHaveCount(1);
  await expect(entry).toContainText("رفض من الخادم · سبق رفض هذا الطلب");
  await entry.getByRole("button", { name: "تجاهل" }).click();
  // Dismissing takes a second press to confirm. As this was the only entry, the chip goes away
  // afterwards.
  await entry.getByRole("button", { name: "تأكيد الحذف؟" }).click();
  await expect(syncChip(page)).toBeHidden();
});

test("changes made in two tabs are sent by one of them", async ({ page, context, clinic }) => {
  await signIn(page, "dentist");
  const other = await context.newPage();
  await other.goto("/app");
  // The second tab has to settle first, so that nothing from its start is counted among the writes
  // below.
  await everythingIsSent(other);
  const before = (await clinic.requests("/api/staff/")).length;
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح");
  await openNotes(page);
  await addPatient(other, "زينة فاضل");
  await openNotes(other);
  await addNote(other, "تفضّل المساء");
  await addNote(page, "يخاف من الإبرة");

  // Slow answers widen the time in which both tabs could send the same change, so a double sending
  // would show up in the list.
  await clinic.rule({ method: "POST", path: "/api/staff/*", delayMs: 300 });
  await joinNetwork(context);
  await everythingIsSent(page);
  await everythingIsSent(other);
  const [haider] = await clinic.ask("dentist", "GET", "/patients?q=حيدر");
  const [zina] = await clinic.ask("dentist", "GET", "/patients?q=زينة فاضل");
  // Exactly four writes, in the order they were made across both tabs: Haider, Zina, Zina's note,
  // Haider's note. Each patient comes before the note that needs the new id.
  expect(await writesOf(clinic, before)).toEqual([
    "POST /patients 200",
    "POST /patients 200",
    `POST /patients/${zina.id}/annotations 200`,
    `POST /patients/${haider.id}/annotations 200`,
  ]);
});

test("the sections of the history sheet need no network, even if nobody has opened them before", async ({
  page,
  context,
}) => {
  await signIn(page, "dentist");
  await sessionIsKept(page);
  await goOffline(context);
  await addPatient(page, "حيدر صالح");
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
  await page.locator("[data-role=sp-picker-trigger]").click();
  // Compared with the table itself, so the test holds when sections are added or removed.
  await expect(page.locator("[data-sp-pick]")).toHaveCount(SPECIALTY_SECTIONS.length);
});
