/*
 * Checks the sync chip and its panel in a real browser: when the chip shows and in which words,
 * what the panel says of a write that failed, and what its buttons do. The state to show comes in
 * by three routes. Some tests set the sync status directly, some put ready-made entries in the
 * attention list stored on this device, and the longest ones make durable writes while the network
 * is cut, then restore it and let prepared answers refuse them. Those answers must be in place
 * before the network returns, because the waiting writes go out then. Storage, network and status
 * are shared by the tests, so a hook resets them before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import {
  addCommsDurable,
  addPatientDurable,
  approveRequestDurable,
  declineRequestDurable,
  markArrivedDurable,
  patchRegimenDurable,
  reportInventoryUsageDurable,
} from "../../../data/clinic-data/durable-writes.ts";
import { createInvoicePayment } from "../../../data/clinic-data/invoices.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../../../data/offline/clinic-fixture.ts";
import { clearDevice, queuedWrite } from "../../../data/offline/device/device-fixture.ts";
import { attentionAdd } from "../../../data/offline/device/stored-attention.ts";
import { queuePush } from "../../../data/offline/device/stored-queue.ts";
import type { Attention } from "../../../data/offline/queued-write.ts";
import {
  markReachable,
  markSynced,
  markUnreachable,
  setQueueDepth,
} from "../../../data/offline/sync-status.ts";
import { WRITE_POLICY } from "../../../data/offline/writes/write-policy.ts";
import { withSeen } from "../../../data/seen.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import "../../../shell/boot/global.css";
import { useClinicRead } from "../reads/use-read.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { SyncStatusChip } from "./SyncStatusChip.tsx";

// Without this a test would start with the waiting writes, the cut network or the counts of the
// test before it. Clearing is awaited first, so that the status is set to zero over storage that
// is already empty.
beforeEach(async () => {
  await clearDevice();
  joinNetwork();
  markReachable();
  setQueueDepth(0, 0);
});
// Done here and not at the end of the test that fakes the clock, so that a failed assertion there
// can't leave a frozen date to the tests that follow.
afterEach(() => vi.useRealTimers());

/**
 * The label changes with state and language, so the name matches a word from each form; "متصل"
 * also finds "غير متصل". A role query skips hidden elements, so a chip whose root is hidden counts
 * as not in the document, although its button is still rendered.
 */
const chip = () => page.getByRole("button", { name: /انتباهك|متصل|مزامنة|attention|Offline|Syncing/ });
const panel = () => page.getByRole("dialog");
/**
 * The text is matched as a substring of the whole list item, so a label has to occur in one entry
 * alone, or a press or an assertion finds several elements and fails. Among n0 to n11, for
 * instance, "n11" is unique but "n1" is not.
 */
const entry = (label: string) => panel().getByRole("listitem").filter({ hasText: label });
const press = (label: string, name: string) => entry(label).getByRole("button", { name }).click();

// The columns are server state, waiting writes, refused writes, language, expected label and
// border colour. The rows fix the precedence: attention comes before offline, and offline before
// syncing. So offline with 2 waiting and 1 refused reads "1 needs attention" and doesn't mention
// the 2.
test.each<["online" | "offline", number, number, Lang, string | null, string]>([
  ["online", 0, 0, "en", null, ""],
  ["offline", 0, 0, "en", "Offline", "--warn"],
  ["offline", 3, 0, "en", "Offline · 3 waiting", "--warn"],
  ["online", 2, 0, "en", "Syncing 2", "--info"],
  ["offline", 2, 1, "en", "1 needs attention", "--danger"],
  ["online", 0, 4, "en", "4 need attention", "--danger"],
  ["offline", 3, 0, "ar", "غير متصل · 3 بالانتظار", "--warn"],
  ["online", 0, 4, "ar", "4 تحتاج انتباهك", "--danger"],
])("%s, %i waiting, %i refused, in %s", async (server, queued, refused, lang, text, colour) => {
  // In this test "server" is the word from the table and hides the imported fixture of the same
  // name. The online rows need no call, because the hook has already marked the server reachable.
  if (server === "offline") markUnreachable();
  setQueueDepth(queued, refused);
  const { container } = await renderStaff(<SyncStatusChip />, { lang });
  const root = container.querySelector<HTMLElement>("[data-sync-status]");
  // The data attributes are checked before the early return below, since they have to be right on
  // a hidden chip too.
  expect(root?.dataset).toMatchObject({
    syncVisible: text ? "1" : "0",
    syncOnline: server === "online" ? "1" : "0",
    syncQueued: String(queued),
    syncAttention: String(refused),
  });
  // A null text stands for a chip that mustn't show. Its root stays in the document, so the check
  // is for visibility and not for absence.
  if (!text) {
    await expect.element(root).not.toBeVisible();
    return;
  }
  await expect.element(chip()).toMatchTextContent(text);
  // A computed border colour comes back resolved, while the expected value is the name of a custom
  // property. The probe lets the browser resolve that property to the same form, and it sits
  // inside the root so that it inherits the same variables as the chip.
  const probe = document.createElement("i");
  probe.style.color = `var(${colour})`;
  root?.append(probe);
  expect(getComputedStyle(chip().element()).borderColor).toBe(getComputedStyle(probe).color);
});

test("the panel says whether the server or the network is missing, and when the last data came", async () => {
  // Only Date is faked. The retrying assertions and the rendering depend on real timers and would
  // hang if those stood still as well.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-09T08:00:00Z") });
  markSynced();
  // The clock stands still between these calls, so the age is exactly 90 seconds, or 1.5 minutes.
  // The panel is expected to say "2m ago", which rounding down would not give.
  vi.setSystemTime(Date.now() + 90_000);
  markUnreachable();
  setQueueDepth(1, 0);
  await renderStaff(<SyncStatusChip />);
  await chip().click();
  await expect.element(panel()).toMatchTextContent("Network up, server unreachable");
  await expect.element(panel()).toMatchTextContent("Last synced: 2m ago");
  await expect.element(panel()).toMatchTextContent("1 change saved on this device");
  // The panel stays open over this change, so its text has to follow the status without being
  // opened again. The server was already unreachable; what differs now is that the network is gone
  // too.
  cutNetwork();
  markUnreachable();
  await expect.element(panel()).toMatchTextContent("No connection");
  await chip().click();
  await expect.element(panel()).not.toBeInTheDocument();
});

// The warning needs both conditions. The second row has the same iPad agent with nothing waiting,
// and the third has a waiting write on a computer; neither may show it.
test.each([
  ["on an iPad", "Mozilla/5.0 (iPad; …) AppleWebKit/605.1.15", 1, true],
  ["on an iPad when all is sent", "Mozilla/5.0 (iPad; …) AppleWebKit/605.1.15", 0, false],
  ["on a computer", "Mozilla/5.0 (Windows NT 10.0; …) AppleWebKit/537.36", 1, false],
])("%s, the panel says whether what waits is lost when nobody opens the app for a week", async (...row) => {
  const [, agent, queued, isSaid] = row;
  const userAgent = vi.spyOn(navigator, "userAgent", "get").mockReturnValue(agent);
  markUnreachable();
  setQueueDepth(queued, 0);
  await renderStaff(<SyncStatusChip />);
  await chip().click();
  // The panel arrives through a late import, and the check after this reads its text once, without
  // retrying. Waiting for a line that all three rows show makes sure the text is there to be read.
  await expect.element(panel()).toMatchTextContent("Last synced");
  expect(panel().element().textContent?.includes("at least once a week")).toBe(isSaid);
  userAgent.mockRestore();
});

/**
 * Stores one attention entry for each tuple and returns the scope, so that a test can add entries
 * of its own. The label is also the body of the note, which is how a test finds its entry again.
 * Call it before rendering: the chip counts what is stored when it mounts.
 */
async function openWith(...entries: [string, Attention["reason"], number | null][]) {
  const scope = await openPage();
  for (const [label, reason, status] of entries) {
    const write = { ...queuedWrite(label), op: "addAnnotation", args: ["p1", label, "clinic"] };
    // A stuck write is still due to be sent, so it lies in the queue as well as in the attention
    // list. With the other reasons the write is in the list alone, and sending it again takes a
    // press.
    if (reason === "stuck") await queuePush(scope, write);
    await attentionAdd(scope, { reason, status, message: "", write });
  }
  return scope;
}

async function showPanel(lang: Lang = "en") {
  await renderStaff(<SyncStatusChip />, { lang });
  await chip().click();
}

test("the panel says why each write failed, and can send it again", async () => {
  await openWith(["note", "refused", 422], ["tooth", "exhausted", 503], ["visit", "refused", null]);
  await showPanel();
  await expect.element(entry("note")).toMatchTextContent("server refused · 422");
  await expect.element(entry("tooth")).toMatchTextContent("gave up after repeated attempts · 503");
  // Without a status there is no number to show. The lookahead fails if " · " follows the reason,
  // which would mean that an empty or null code was printed.
  await expect.element(entry("visit")).toMatchTextContent(/server refused(?! ·)/);

  await press("note", "Retry");
  await expect.element(entry("note")).not.toBeInTheDocument();
  // Three entries were stored and one has left the list, so the chip must count 2. The poll after
  // it shows that the write really went to the server and wasn't just removed.
  await expect.element(chip()).toMatchTextContent("2 need attention");
  await expect.poll(() => writes().length).toBe(1);

  // one that the server refuses again is back on the list
  server.answers["POST /patients/p1/annotations"] = () => new Response("", { status: 422 });
  // This entry began as "exhausted" with 503. Reading "server refused · 422" afterwards therefore
  // proves that it carries the new answer and isn't the old entry left in place.
  await press("tooth", "Retry");
  await expect.element(entry("tooth")).toMatchTextContent("server refused · 422");
});

// Both wording and digits follow the language: the amount 25000 is expected as "25,000 IQD" in
// English and "٢٥٬٠٠٠ د.ع" in Arabic. The reason is the server's own message in the matching
// language.
test.each<[Lang, string, string]>([
  [
    "en",
    "Invoice refund · 25,000 IQD · Sara Ali",
    "server refused · A refund cannot exceed what has been paid to date",
  ],
  [
    "ar",
    "استرداد من فاتورة · ٢٥٬٠٠٠ د.ع · سارة علي",
    "رفض من الخادم · لا يمكن استرداد أكثر من المدفوع حتى الآن",
  ],
])("a refund that the clinic refuses later says whose it is, and why, in %s", async (lang, whose, why) => {
  await openPage();
  // The refund itself names its patient only by the id p1, so the name in the entry has to come
  // from this answer.
  server.answers["GET /patients/p1"] = () =>
    Response.json({ id: "p1", fullName: "Sara Ali", fullNameAr: "سارة علي" });
  server.answers["POST /patients/p1/invoices/v1/payments"] = refuse(409, {
    error: "refund",
    messageAr: "لا يمكن استرداد أكثر من المدفوع حتى الآن",
    messageEn: "A refund cannot exceed what has been paid to date",
  });
  // With the network cut the payment is kept on the device, and the refusal comes only when it is
  // sent after the restore. Nobody is waiting at the form by then, so the entry must say by itself
  // whose refund it was.
  cutNetwork();
  const refund = { kind: "refund", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;
  await createInvoicePayment("p1", "v1", refund);
  await restoreNetwork();
  await renderStaff(<SyncStatusChip />, { lang, db: getClinicData() });
  await chip().click();
  await expect.element(panel().getByRole("listitem")).toMatchTextContent(whose);
  await expect.element(panel().getByRole("listitem")).toMatchTextContent(why);
});

// Each key picks one entry by its kind, and each string in its list must appear in that entry.
// Some values are converted on the way: the slot at 07:30 UTC reads 10:30, and the tooth saved as
// 36 reads 19 because the clinic's numbering is set to universal. "750 mg" is the strength that
// was asked for, not the 500 mg on record.
test.each<[Lang, Record<string, string[]>]>([
  [
    "en",
    {
      "Approve booking request": ["Huda Salim", "09/03/2025 · 10:30", "This slot was booked in the meantime"],
      "Decline booking request": ["Omar Adel", "This request was already approved"],
      Arrival: ["Noor Hadi", "This booking was canceled or changed in the meantime"],
      Message: ["Sara Ali", "perhaps the colleague no longer works at the clinic"],
      "Stock used": ["Sara Ali", "The record that this belongs to is no longer there"],
      "Patient edit": ["Sara Ali", "0771 000 0000", "A colleague has changed this in the meantime"],
      "Rx edit": ["Amoxicillin", "Sara Ali", "750 mg"],
      "Tooth ·": ["Sara Ali", "19", "Caries", "mesial"],
      "Mx remove": ["Filling", "Sara Ali", "08/03/2025"],
    },
  ],
  [
    "ar",
    {
      "قبول طلب حجز": ["هدى سالم", "09/03/2025 · 10:30", "حُجز هذا الوقت لمريض آخر"],
      "رفض طلب حجز": ["عمر عادل", "سبق قبول هذا الطلب"],
      "وصول مريض": ["نور هادي", "أُلغي هذا الحجز أو تغيّر في هذه الأثناء"],
      رسالة: ["سارة علي", "ربما لم يعد الزميل يعمل في العيادة"],
      "صرف من المخزون": ["سارة علي", "لم يعد موجوداً"],
      "تعديل بيانات مريض": ["سارة علي", "0771 000 0000", "عدّل أحد زملائك"],
      "تعديل وصفة": ["Amoxicillin", "سارة علي", "750 mg"],
      "حالة سن": ["سارة علي", "19", "مشكلة", "نخر", "mesial"],
      "حذف إجراء": ["Filling", "سارة علي", "08/03/2025"],
    },
  ],
])("what waited and is refused says whose it is, and why, in %s", async (lang, expected) => {
  await openPage();
  const db = getClinicData();
  // The GET answers supply the names, dates and numbering that the entries show, and the refusals
  // cover different statuses and bodies. The ids share the tail 0782cfd7 so that the last check of
  // the test can tell whether a raw id has got into the panel.
  Object.assign(server.answers, {
    "GET /reservations": () =>
      Response.json([
        {
          id: "r1-0782cfd7",
          name: "Huda Salim",
          nameAr: "هدى سالم",
          status: "requested",
          slotStart: "2025-03-09T07:30:00Z",
        },
        { id: "r2-0782cfd7", name: "Omar Adel", nameAr: "عمر عادل", status: "requested" },
        { id: "r3-0782cfd7", name: "Noor Hadi", nameAr: "نور هادي", status: "booked" },
      ]),
    "GET /patients/p1": () => Response.json({ id: "p1", fullName: "Sara Ali", fullNameAr: "سارة علي" }),
    "POST /reservations/r1-0782cfd7/approve": refuse(409, { error: "slot_taken", reason: "slot_taken" }),
    "POST /reservations/r2-0782cfd7/decline": refuse(409, {
      error: "already_approved",
      reason: "already_approved",
    }),
    "POST /reservations/r3-0782cfd7/arrive": refuse(409, { error: "not_booked" }),
    "POST /comms": refuse(400, { error: "bad_request", detail: "toId" }),
    "POST /inventory/usage": refuse(404, { error: "not_found" }),
    "PATCH /patients/p1": refuse(409, { error: "changed_meanwhile", present: { id: "p1" } }),
    "GET /regimens?patientId=p1": () =>
      Response.json([{ id: "m1-0782cfd7", patientId: "p1", drugName: "Amoxicillin", strength: "500 mg" }]),
    "PATCH /regimens/m1-0782cfd7": refuse(403),
    "GET /tooth-numbering": () => Response.json({ system: "universal" }),
    "PUT /patients/p1/teeth/36": refuse(403),
    "GET /patients/p1/visits": () =>
      Response.json([{ id: "v1", patientId: "p1", visitDate: "2025-03-08T06:00:00Z" }]),
    "GET /patients/p1/mx": () =>
      Response.json({
        v1: { procedures: [{ id: "x1-0782cfd7", visitId: "v1", name: "Filling" }], drugs: [] },
      }),
    "DELETE /mx/x1-0782cfd7": refuse(403),
  });
  // These reads must come before the network is cut. The writes below refer to records by id
  // alone, and while offline the server can't be asked who r1 is or which drug m1 stands for.
  await Promise.all([
    ...[db.listReservations(), db.getRegimens("p1")],
    ...[db.getVisits("p1"), db.getMx("p1")],
  ]);
  cutNetwork();
  await approveRequestDurable("r1-0782cfd7");
  await declineRequestDurable("r2-0782cfd7", "");
  await markArrivedDurable(db, "r3-0782cfd7");
  await addCommsDurable(db, { toId: "omar", patientId: "p1", body: "7" });
  await reportInventoryUsageDurable(db, { itemId: "i1", units: 2, patientId: "p1" });
  await db.updatePatient("p1", withSeen({ mobilePhone: "0771 000 0000" }, [{ mobilePhone: "" }]));
  await patchRegimenDurable(db, "m1-0782cfd7", { strength: "750 mg" });
  await db.putTooth("p1", "36", { status: "problem", condition: "caries", note: "mesial" });
  await db.removeMxItem("x1-0782cfd7");
  await restoreNetwork();
  await renderStaff(<SyncStatusChip />, { lang, db });
  await chip().click();
  for (const [kind, words] of Object.entries(expected)) {
    for (const word of words) await expect.element(entry(kind)).toMatchTextContent(word);
  }
  // Finds the common part of the long ids. The phone number in the patient edit begins with 0771,
  // so it doesn't set this off.
  await expect.element(panel()).not.toMatchTextContent(/0782/);
});

/**
 * A small reader of the same patient's notes, placed beside the chip to show whether a resent
 * write reaches the rest of the screen. Before the first answer there is no list, so an empty one
 * stands in.
 */
function Notes() {
  const { last = [] } = useClinicRead("getAnnotations", "p1");
  return <p>{last.map(({ body }) => body)}</p>;
}

test("what somebody left here with an earlier account is no refusal, and says from when it is", async () => {
  const scope = await openWith(["refused one", "refused", 422]);
  const write = { ...queuedWrite("note"), createdAt: Date.parse("2025-03-09T08:00:00Z") };
  // Added after the refused entry, yet expected above it: the pattern below wants the earlier
  // account's heading, its note, and only then the refusals. The "s" flag lets the dots run across
  // line breaks.
  await attentionAdd(scope, { reason: "earlier", status: null, message: "", write });
  await showPanel();
  await expect.element(panel()).toMatchTextContent(/your earlier account.*note.*Refused by.*refused one/s);
  await expect.element(entry("note")).toMatchTextContent("recorded on 09/03/2025");
  // The button is called "Send" here and not "Retry", as this write wasn't refused.
  await press("note", "Send");
  await expect.poll(() => writes().length).toBe(1);
});

test("what is sent again shows on the screen", async () => {
  await openWith(["note", "refused", 422]);
  // Answers with one "Afraid" for each write received so far, so the list is empty until the retry
  // has arrived.
  server.answers["GET /patients/p1/annotations"] = () =>
    Response.json(writes().map(() => ({ body: "Afraid" })));
  const notes = (
    <>
      <Notes />
      <SyncStatusChip />
    </>
  );
  await renderStaff(notes, { db: getClinicData() });
  // Lets a read go out before the retry. "Afraid" can then only appear if the notes are read again
  // afterwards, which is what this test is about.
  await expect.poll(() => server.log.length).toBeGreaterThan(0);
  await chip().click();
  await press("note", "Retry");
  await expect.element(page.getByText("Afraid")).toBeVisible();
});

test("for a new patient with a known phone number the panel says what “Retry” does, and a double click retries only one", async () => {
  const scope = await openWith();
  for (const label of ["Ali", "Sara"]) {
    // The op has to be the one for a new patient, since that and the 409 are what bring up the
    // sentence about creating one anyway.
    const write = { ...queuedWrite(label), op: "patients:addPatient", args: [{ fullName: label }] };
    await attentionAdd(scope, { reason: "refused", status: 409, message: "", write });
  }
  await showPanel();
  await expect.element(entry("Ali")).toMatchTextContent("“Retry” creates a new one anyway");
  await press("Ali", "Retry");
  await expect.element(entry("Ali")).not.toBeInTheDocument();
  // Once Ali's entry has gone, Sara's moves up under the pointer, and the second click of a double
  // click would land on her button. The event imitates that click: a detail of 2 marks it as the
  // second in a row, and it must be ignored.
  const next = entry("Sara").getByRole("button", { name: "Retry" }).element();
  next.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 }));
  // The retry sends the same patient with createAnyway set, which the first attempt lacked. The
  // array holds a single element, so a write for Sara would fail the match.
  await expect.poll(() => writes().map(bodyOf)).toMatchObject([{ fullName: "Ali", createAnyway: true }]);
  await expect.element(entry("Sara")).toBeVisible();
});

test.each<[Lang, string]>([
  ["en", "A file with this number already exists: Huda Salim. “Retry” creates a new one anyway."],
  ["ar", "يوجد ملف بهذا الرقم: هدى سالم. «إعادة المحاولة» تنشئ ملفاً جديداً على أي حال."],
])("a refused new patient says whose file has the number, in %s", async (lang, words) => {
  await openPage();
  // The search returns two files but only one has the number. "0770 123 4567" is the local form of
  // +9647701234567, while the second file's number goes on with 89, so it contains the digits
  // without being equal. Only Huda Salim may be named.
  server.answers["GET /patients?q=9647701234567"] = () =>
    Response.json([
      { id: "p1", fullName: "Huda Salim", fullNameAr: "هدى سالم", mobilePhone: "0770 123 4567" },
      { id: "p2", fullName: "Omar Adel", fullNameAr: "عمر عادل", mobilePhone: "+9647701234567 89" },
    ]);
  server.answers["POST /patients"] = refuse(409, { error: "duplicate_phone", duplicateOf: "p1" });
  cutNetwork();
  const noor = { fullName: "Noor", mobilePhone: "+9647701234567", sex: "female" } as const;
  await addPatientDurable(getClinicData(), { ...noor, dentalConditionCategory: "" });
  await restoreNetwork();
  await renderStaff(<SyncStatusChip />, { lang, db: getClinicData() });
  await chip().click();
  await expect.element(panel().getByRole("listitem")).toMatchTextContent(words);
});

test("of a large family, a refused new patient first names the file that may be theirs", async () => {
  const scope = await openWith();
  const phone = { mobilePhone: "+9647701234567" };
  // All six share one number. "Noor Omar Adel" is last here but must be named first, because it
  // contains both names of the refused "Noor Omar". The others keep their order, and after five
  // names the list is cut: Rand Omar falls under the "…".
  const family = ["Ali Omar", "Sara Omar", "Huda Omar", "Zaid Omar", "Rand Omar", "Noor Omar Adel"];
  server.answers["GET /patients?q=9647701234567"] = () =>
    Response.json(family.map((fullName) => ({ id: fullName, fullName, fullNameAr: "", ...phone })));
  const write = {
    ...queuedWrite("Noor"),
    op: "patients:addPatient",
    args: [{ fullName: "Noor Omar", ...phone }],
  };
  await attentionAdd(scope, { reason: "refused", status: 409, message: "", write });
  await renderStaff(<SyncStatusChip />, { db: getClinicData() });
  await chip().click();
  await expect
    .element(entry("Noor"))
    .toMatchTextContent(/exists: Noor Omar Adel · Ali Omar · .* · Zaid Omar … “Retry” creates/);
});

test("a note waits for its new patient, and is sent with them", async () => {
  await openPage();
  const db = getClinicData();
  const known = refuse(409, { error: "duplicate_phone", duplicateOf: "p1" });
  // Refuses the new patient as a duplicate until the request says to create it anyway, then gives
  // it the id p7.
  server.answers["POST /patients"] = (sent) =>
    bodyOf(sent).createAnyway ? Response.json({ id: "p7" }) : known(sent);
  cutNetwork();
  const huda = { fullName: "Huda", mobilePhone: "", sex: "female", dentalConditionCategory: "" } as const;
  const made = await addPatientDurable(db, huda);
  // Offline, the new patient gets an id made on this device. The note and the tooth below are
  // saved under that id, so they can't be sent until the server has given the real one.
  const id = made.duplicate ? "" : made.patient.id;
  await db.addAnnotation(id, "Afraid of needles");
  await db.putTooth(id, "11", { status: "ok" });
  await restoreNetwork();
  await renderStaff(<SyncStatusChip />, { db });
  await chip().click();
  await expect.element(entry("Note")).toMatchTextContent("waits for “New patient · Huda”");
  await entry("already exists").getByRole("button", { name: "Retry" }).click();
  // All three writes have gone, so nothing waits or needs attention and the chip hides. One press
  // was enough: the note and the tooth follow their patient without being retried.
  await expect.element(chip()).not.toBeInTheDocument();
  const sent = ["POST /patients", "POST /patients/p7/annotations", "PUT /patients/p7/teeth/11"];
  // The first, refused POST is among the writes too, so only the last three are compared. The
  // patient must come first, and the paths after it must have p7 in place of the device's own id.
  expect(writes().map(pathOf).slice(-3)).toEqual(sent);
});

test("in Arabic no write has an English name", async () => {
  // Takes the kind of each write from its policy, called without arguments, and drops what follows
  // the first " · ". The detail put in its place is a digit, so a Latin letter found in the panel
  // can't come from the test's own data.
  const labels = Object.values(WRITE_POLICY).map((policy) => `${policy?.label([]).split(" · ")[0]} · 7`);
  await openWith(...labels.map((label): [string, "refused", number] => [label, "refused", 422]));
  await showPanel("ar");
  // Waits until the entries are drawn; a check for absent letters would also pass on a panel that
  // is still empty.
  await expect.element(panel().getByText("مريض جديد · 7")).toBeVisible();
  await expect.element(panel()).not.toMatchTextContent(/[a-z]/i);
});

test("a write is discarded by a second press on the same button, not by a double click", async () => {
  await openWith(["note", "refused", 422], ["tooth", "refused", 422]);
  await showPanel();
  // The first click turns "Dismiss" into the question, and the second, being part of the same
  // double click, must not count as the answer.
  await entry("note").getByRole("button", { name: "Dismiss" }).dblClick();
  await expect.element(entry("note")).toMatchTextContent("Discard for good?");
  // Asking about one entry withdraws the question on another, so the note goes back to "Dismiss"
  // and a later stray press there can't discard it.
  await press("tooth", "Dismiss");
  await expect.element(entry("note")).toMatchTextContent("Dismiss");
  await press("tooth", "Discard for good?");
  await expect.element(entry("tooth")).not.toBeInTheDocument();
  await expect.element(entry("note")).toBeVisible();
  expect(writes()).toEqual([]);
});

test("a write without an answer can be taken off the list, and still waits to be sent", async () => {
  await openWith(["note", "stuck", null]);
  cutNetwork();
  await showPanel();
  // A stuck write is still in the queue, so there is no "Retry": it would offer to send something
  // that is going to be sent anyway.
  await expect.element(entry("note")).toMatchTextContent("not lost");
  await expect.element(entry("note").getByRole("button", { name: "Retry" })).not.toBeInTheDocument();
  await press("note", "Got it");
  await expect.element(entry("note")).not.toBeInTheDocument();
  // "Got it" removes the entry from the list but leaves the queued write, so the chip goes from
  // attention to a count of 1. Either wording will do, as it depends on whether the failed
  // connection has been noticed yet.
  await expect.element(page.getByText(/1 waiting|Syncing 1/)).toBeVisible();
});

test("the text of a write can be copied if the browser allows it", async () => {
  await openWith(["note", "refused", 422], ["tooth", "refused", 422]);
  await showPanel();
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  await press("note", "Copy text");
  await expect.element(entry("note")).toMatchTextContent("Copied ✓");
  expect(JSON.parse(String(write.mock.lastCall?.[0]))).toMatchObject({ args: ["p1", "note", "clinic"] });
  // Now the browser refuses access to the clipboard. The whole panel is checked, so the mark left
  // on the first entry has to go as well.
  write.mockRejectedValue(new DOMException("", "NotAllowedError"));
  await press("tooth", "Copy text");
  await expect.element(panel()).not.toMatchTextContent("Copied ✓");
  write.mockRestore();
});

test("on a phone the panel fits the window, scrolls inside, and doesn't add to the chip's height", async () => {
  await page.viewport(390, 844);
  // Twelve entries are more than the panel's height can hold, which the scroll check below depends
  // on.
  await openWith(
    ...Array.from({ length: 12 }, (_, i): [string, "refused", number] => [`n${i}`, "refused", 422]),
  );
  await showPanel();
  await expect.element(entry("n11")).toBeInTheDocument();
  const box = panel().element().getBoundingClientRect();
  expect(box.left).toBeGreaterThanOrEqual(0);
  expect(box.right).toBeLessThanOrEqual(window.innerWidth);
  // With a window 844 high the limit is 0.52 × 844 = 438.88 pixels, and the extra 1 allows for
  // rounding.
  expect(box.height).toBeLessThanOrEqual(0.52 * window.innerHeight + 1);
  expect(panel().element().scrollHeight).toBeGreaterThan(box.height);
  // The parent holds both the panel and the chip. A height of 44 with the panel open shows that
  // the panel takes up no room in the layout.
  expect((panel().element().parentElement as HTMLElement).offsetHeight).toBe(44);
});

test.each(["data-push-prompt", "data-update-banner"])(
  "the chip lies above the element with %s",
  async (mark) => {
    markUnreachable();
    const prompt = (
      <div {...{ [mark]: "" }} style={{ position: "fixed", insetInline: 0, bottom: 84, height: 200 }} />
    );
    const { container } = await renderStaff(
      <>
        {prompt}
        <SyncStatusChip />
      </>,
    );
    const top = container.querySelector(`[${mark}]`)?.getBoundingClientRect().top;
    // Polled, because the chip may be moved only after it has first been drawn.
    await expect.poll(() => chip().element().getBoundingClientRect().bottom).toBeLessThan(Number(top));
  },
);
