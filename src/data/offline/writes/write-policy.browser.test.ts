/*
 * Checks the table of waiting writes from outside: the labels, the answer a screen gets at once,
 * the change to the copies on the device, and how the id of a made record is read from an answer.
 * Tests seed copies with `keep`, run an operation through `wait` or `write`, and read the copies
 * back with `kept`. `wait` only asks for the provisional answer, while `write` also hands the
 * operation to `keepTaken`, which changes the copies. They share `scope`, which gets its own
 * database before each test. The clock stands still, so times can be compared exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ClinicData } from "../../api/clinic-source.ts";
import type { StaffSession } from "../../records/session.ts";
import { signIn } from "../device/device-fixture.ts";
import { cacheGet, cachePut } from "../device/stored-cache.ts";
import type { QueuedWrite } from "../queued-write.ts";
import { invoicesKey, isPendingId, READ_POLICY } from "../read-policy.ts";
import { answerHere } from "../reads/waiting-here.ts";
import type { OfflineScope } from "../scope.ts";
import { newPendingId } from "./id-map.ts";
import { keepTaken } from "./taken-writes.ts";
import { WRITE_POLICY } from "./write-policy.ts";

/**
 * The frozen present. A field that equals this was stamped by the write under test, and one that
 * equals `BEFORE` was carried over from the seeded copy.
 */
const NOW = "2025-03-09T11:05:00.000Z";
const BEFORE = "2025-03-01T08:00:00.000Z";
/**
 * Only the clinician is filled in. The id "dentist" comes back below as `authorId`, `updatedBy`,
 * `doneBy`, `recordedBy`, `reportedBy` and `fromId`.
 */
const session = { clinician: { id: "dentist", fullName: "د. زينب" } } as StaffSession;

let scope: OfflineScope;

beforeEach(async () => {
  // Only `Date` is faked. Timers stay real, so that waiting for IndexedDB works as usual.
  vi.useFakeTimers({ now: new Date(NOW), toFake: ["Date"] });
  // A random user gives each test a database name of its own, so nothing left by an earlier test
  // can be read.
  const userId = crypto.randomUUID();
  scope = { clinicId: "clinic", userId, db: `tvr-clinic-${userId}` };
  signIn("sara");
  // Provisional records take their author from this cached copy, not from the name given to
  // `signIn`: the tests expect "dentist", not "sara".
  await keep("getSession", session);
});

afterEach(() => {
  vi.useRealTimers();
  // The deletion isn't awaited. That does no harm, because the next test opens a database with
  // another name.
  indexedDB.deleteDatabase(scope.db);
});

/** The group of a key is what stands before its first bar. */
const groupOf = (key: string) => key.split("|")[0] ?? "";
/**
 * Takes the group from the key itself: "getTeeth|p1" goes into group "getTeeth", and "getSession",
 * which has no bar, is its own group. `kept` has to derive it in the same way to find the copy
 * again.
 */
const keep = (key: string, value: unknown) => cachePut(scope, groupOf(key), key, value);
/**
 * Undefined means that there is no copy, which differs from a stored null or an empty list.
 * Several tests rely on this difference.
 */
const kept = async (key: string) => (await cacheGet(scope, groupOf(key), key))?.value;

/**
 * Each call makes a new pending id, so two writes with equal arguments still make two records.
 * `createdAt` comes from the frozen clock and therefore equals `NOW`.
 */
const made = (op: string, args: unknown[]): QueuedWrite => ({
  ...{ op, args, createdAt: Date.now(), label: "" },
  pendingId: newPendingId(),
});

/** What the screen of a write gets while it waits. */
const wait = (op: string, ...args: unknown[]) => answerHere(scope, made(op, args), 1);

/** Shows a write in the copies, as if the clinic had just taken it, and returns what its screen gets while it waits. */
async function write(op: string, ...args: unknown[]) {
  // The same object serves for the answer and for the copies, so both show the same pending id.
  const written = made(op, args);
  // Operations with `realIdOf` make a record that is read out of the answer, so their answer is
  // needed before the copies change and is passed on as what the clinic replied. For the others
  // this stays undefined.
  const answer = WRITE_POLICY[op]?.realIdOf && (await answerHere(scope, written, 1));
  await keepTaken(scope, [{ ...written, taken: { answer, at: Date.now() } }]);
  // Without such an answer, the screen's answer is asked for only now, after the copies have been
  // changed.
  return answer ?? answerHere(scope, written, 1);
}

/**
 * Sixteen characters, so that a cut to 8 ("01234567") can be told from a cut to 12
 * ("0123456789ab").
 */
const id = "0123456789abcdef";
/**
 * Longer than the 60 letters at which labels cut free text.
 */
const long = "ن".repeat(100);

// Besides the wording, the rows fix the fallbacks: an edit without a name, or with an empty one,
// is called by its id, a missing amount or number of units counts as 0, and a missing tooth status
// leaves the end of the label blank.
test.each<[string, unknown[], string]>([
  ["booking:approve", [id], "Approve booking request · 01234567"],
  ["booking:decline", [id, "full"], "Decline booking request · 01234567"],
  ["addAnnotation", ["p1", long], `Note · ${"ن".repeat(60)}`],
  ["putTooth", ["p1", "11", { status: "ok" }], "Tooth · 11 · ok"],
  ["putTooth", ["p1", "11"], "Tooth · 11 · "],
  ["clearTooth", ["p1", "11"], "Tooth cleared · 11"],
  ["updatePatient", [id, { age: 3 }], "Patient edit · 01234567"],
  ["markNotificationRead", [id], "Notification read · 01234567"],
  ["markNotificationDone", [id, true], "Notification done · 01234567"],
  ["markNotificationPinned", [id, true], "Notification pin · 01234567"],
  ["addMxItem", ["v1", "drug", { name: long }], `Mx · ${"ن".repeat(60)}`],
  ["updateMxItem", [id, { name: "حشوة" }], "Mx edit · حشوة"],
  ["updateMxItem", [id, { cost: 5 }], "Mx edit · 0123456789ab"],
  ["removeMxItem", [id], "Mx remove · 0123456789ab"],
  ["invoice:createPayment", ["p1", "v1", { amountIqd: 25000 }, "ref"], "Invoice payment · 25000 IQD"],
  ["invoice:createPayment", ["p1", "v1", { kind: "refund", amountIqd: 5 }], "Invoice refund · 5 IQD"],
  ["invoice:createPayment", [], "Invoice payment · 0 IQD"],
  ["rx:patchRegimen", [id, { drugName: "Amoxicillin" }], "Rx edit · Amoxicillin"],
  ["rx:patchRegimen", [id, { drugName: "" }], "Rx edit · 0123456789ab"],
  ["arrival:markArrived", [id], "Arrival · 01234567"],
  ["patients:addPatient", [{ fullName: "سارة علي" }], "New patient · سارة علي"],
  ["inventory:reportUsage", [{ itemName: "Gloves", itemId: id, units: 2.5 }], "Stock used · Gloves ×2.5"],
  ["inventory:reportUsage", [{ itemName: "", itemId: id }], "Stock used · 01234567 ×0"],
  ["chat:addComms", [{ body: "وصل المختبر" }], "Message · وصل المختبر"],
])("%s of %j is called %s", (op, args, label) => {
  // If the operation is not in the table, the optional chain gives undefined and the row fails.
  expect(WRITE_POLICY[op]?.label(args)).toBe(label);
});

test("every write has a label, even without arguments", () => {
  // An empty argument list is the hardest case: a label that reads a field of its first argument
  // without a check would throw here.
  const labels = Object.values(WRITE_POLICY).map((entry) => entry?.label([]));
  // The number of entries in `POLICY`. It has to be raised together with a new entry, whose label
  // is then covered by the next check as well.
  expect(labels).toHaveLength(18);
  // Joining the labels lets one pattern look for a missing value in all of them.
  expect(labels.join()).not.toMatch(/undefined|null|NaN/);
});

test("a write that waits changes no copy, because the clinic may refuse it", async () => {
  await keep("getComms", []);
  await keep("getTeeth|p1", []);
  await keep("listPatients|", []);
  // Uses `wait`, not `write`: nothing is handed to `keepTaken`, so the lists seeded above must
  // stay empty.
  await wait("chat:addComms", { body: "hello" });
  await wait("putTooth", "p1", "11", { status: "ok" });
  const result = await wait("patients:addPatient", { fullName: "سارة" });
  expect(await Promise.all(["getComms", "getTeeth|p1", "listPatients|"].map(kept))).toEqual([[], [], []]);
  // The new patient's pending id is taken from the answer to look for a file under it. There must
  // be none yet, while `write` does make one, as a later test shows.
  expect(await kept(`getPatient|${WRITE_POLICY["patients:addPatient"]?.realIdOf?.(result)}`)).toBeUndefined();
});

test("a new note is last in its patient's notes and first in the clinic's", async () => {
  await keep("getAnnotations|p1", [{ id: "n1" }]);
  // A second patient's list, to show that the note goes only to the patient it is about.
  await keep("getAnnotations|p2", []);
  await keep("getAllAnnotations", [{ id: "n1" }]);
  // The empty visibility becomes "private". `clientRef` is meant for the request, and the exact
  // comparison below fails if it gets into the note.
  const note = await write("addAnnotation", "p1", "يتصل غداً", "", { forReception: true, clientRef: "ref" });
  expect(note).toEqual({
    id: expect.toSatisfy(isPendingId),
    patientId: "p1",
    authorId: "dentist",
    authorName: "د. زينب",
    body: "يتصل غداً",
    visibility: "private",
    visitFrom: null,
    visitTo: null,
    createdAt: NOW,
    forReception: true,
    sharedWith: [],
  });
  // The two lists run in opposite directions: the patient's list grows at its end, the clinic's at
  // its start.
  expect(await kept("getAnnotations|p1")).toEqual([{ id: "n1" }, note]);
  expect(await kept("getAnnotations|p2")).toEqual([]);
  expect(await kept("getAllAnnotations")).toEqual([note, { id: "n1" }]);
});

test("without a cached session a note has no author", async () => {
  // Replaces the session stored before the test. The note is still made, with empty strings for
  // its author.
  await keep("getSession", null);
  expect(await write("addAnnotation", "p1", "x")).toMatchObject({ authorId: "", authorName: "" });
});

test("a write to a tooth keeps the fields it leaves out and clears those set to null, and 60 writes are remembered", async () => {
  // Exactly as many entries as are kept, so that one more has to push out the oldest, whose note
  // is "0".
  const history = Array.from({ length: 60 }, (_, n) => ({ at: BEFORE, note: `${n}` }));
  const charted = { condition: "caries", procedureStatus: "planned", surfaces: ["M", "O"], history };
  await keep("getTeeth|p1", [
    { tooth: "21", ...charted },
    { tooth: "36", ...charted },
  ]);

  // Covers the three cases at once: `status` and `note` are given, `condition` is cleared by null,
  // and `procedureStatus` and `surfaces` are left out and must survive.
  const record = await write("putTooth", "p1", "21", { status: "problem", note: "ألم", condition: null });
  // The history entry holds the state after the write, including the kept `procedureStatus`, and
  // not just the fields that were sent.
  const entry = {
    at: NOW,
    by: "dentist",
    status: "problem",
    condition: null,
    procedureStatus: "planned",
    note: "ألم",
  };
  // Of 60 old entries and the new one, the last 60 remain: `slice(1)` drops the first and leaves
  // 59, and the entry makes 60.
  expect(record).toEqual({
    tooth: "21",
    status: "problem",
    condition: null,
    procedureStatus: "planned",
    surfaces: ["M", "O"],
    note: "ألم",
    updatedAt: NOW,
    recordedAt: NOW,
    updatedBy: "dentist",
    history: [...history.slice(1), entry],
  });

  const kept21 = { status: "problem", note: "ألم", surfaces: ["M", "O"] };
  // Works on the copy that the previous write left behind, so its status and note have to be found
  // there.
  expect(await write("putTooth", "p1", "21", { condition: "caries" })).toMatchObject(kept21);
  // Puts the first result back, so that the list below can be compared with `record` itself.
  await keep("getTeeth|p1", [record, { tooth: "36", ...charted }]);

  // This tooth has no record yet, so the fields left out get defaults, with status "watch". Null
  // for `surfaces` gives an empty list, not null.
  const added = await write("putTooth", "p1", "18", { surfaces: null });
  expect(added).toMatchObject({ status: "watch", note: "", condition: null, surfaces: [] });
  // Tooth 18 stands before 21 and 36, although it was charted last.
  expect(await kept("getTeeth|p1")).toEqual([added, record, { tooth: "36", ...charted }]);

  await write("clearTooth", "p1", "21");
  // Clearing takes the whole record out of the list and doesn't leave an empty one.
  expect(await kept("getTeeth|p1")).toMatchObject([{ tooth: "18" }, { tooth: "36" }]);
});

test("a patient's edit shows in the file and in every list", async () => {
  const patient = { id: "p1", fullName: "سارة", age: 30 };
  await keep("getPatient|p1", patient);
  // One list holds another patient too, who must stay unchanged and in place. The other stands for
  // a search, with a key of its own.
  await keep("listPatients|", [{ id: "p2", age: 8 }, patient]);
  await keep("listPatients|سا", [patient]);
  const older = { ...patient, age: 31 };
  // What is for the clinic only doesn't show.
  expect(await write("updatePatient", "p1", { age: 31, seen: { age: [30] }, clientRef: "a" })).toEqual(older);
  expect(await kept("getPatient|p1")).toEqual(older);
  expect(await kept("listPatients|")).toEqual([{ id: "p2", age: 8 }, older]);
  expect(await kept("listPatients|سا")).toEqual([older]);
  // Without a copy, the answer can only be the id and the changed fields. No file is stored from
  // it, since it would lack the rest of the patient.
  expect(await write("updatePatient", "p9", { age: 4 })).toEqual({ id: "p9", age: 4 });
  expect(await kept("getPatient|p9")).toBeUndefined();
});

test("alerts are marked on this device, and keep the time at which they were first read", async () => {
  const alert = { readAt: null, doneAt: null, doneBy: null, pinned: false };
  await keep("getNotifications", [
    { id: "a", ...alert },
    { id: "b", ...alert, readAt: BEFORE },
  ]);
  // The first alert is unread and gets the present time. The second was read before, so the next
  // write must leave its `BEFORE` alone.
  await write("markNotificationRead", "a");
  await write("markNotificationRead", "b");
  await write("markNotificationDone", "a", true);
  await write("markNotificationPinned", "b", true);
  expect(await kept("getNotifications")).toEqual([
    { id: "a", readAt: NOW, doneAt: NOW, doneBy: "dentist", pinned: false },
    { id: "b", readAt: BEFORE, doneAt: null, doneBy: null, pinned: true },
  ]);
  // Taking "done" back clears both the time and the person.
  await write("markNotificationDone", "a", false);
  // The empty object matches whatever the second alert holds, so only the number of alerts and the
  // first one are checked.
  expect(await kept("getNotifications")).toMatchObject([{ doneAt: null, doneBy: null }, {}]);
});

test("charges that wait change no copy, because reads of the ledger add them", async () => {
  const gel = { id: "gel", visitId: "v1", kind: "drug", name: "Gel", cost: 3 };
  const ledger = { v1: { procedures: [], drugs: [gel] } };
  await keep("getMx|p1", ledger);
  const fields = { name: "Ibuprofen", cost: 2.5 };
  // Unlike a note, a provisional charge keeps its `clientRef`.
  expect(await wait("addMxItem", "v1", "drug", { ...fields, clientRef: "ref" })).toEqual({
    id: expect.toSatisfy(isPendingId),
    clientRef: "ref",
    visitId: "v1",
    kind: "drug",
    ...fields,
  });
  // The answer is the charge from the stored ledger with the change laid over it: the cost goes
  // from 3 to 2, and the name stays.
  expect(await wait("updateMxItem", "gel", { cost: 2 })).toEqual({ ...gel, cost: 2 });
  await wait("removeMxItem", "gel");
  expect(await kept("getMx|p1")).toEqual(ledger);
  // No ledger on the device holds this charge, so the answer is filled up with defaults: a
  // procedure that costs 0 and has no visit.
  expect(await wait("updateMxItem", "gone", { name: "X" })).toEqual({
    id: "gone",
    visitId: "",
    kind: "procedure",
    name: "X",
    cost: 0,
  });
});

test("a refund that waits is shown by reads of the invoice, and changes no copy", async () => {
  const invoice = { visitId: "v1", totalIqd: 200_000, paidIqd: 150_000, remainingIqd: 50_000, payments: [] };
  await keep(invoicesKey("p1"), [invoice]);
  // `recipient` and `methodNote` are missing and become empty strings, and the empty `paidAtISO`
  // becomes the present time.
  const refund = { kind: "refund", amountIqd: 50_000, method: "card", payer: "العيادة", paidAtISO: "" };
  const answer = await wait("invoice:createPayment", "p1", "v1", refund, "ref");
  const payment = {
    id: expect.toSatisfy(isPendingId),
    visitId: "v1",
    patientId: "p1",
    kind: "refund",
    amountIqd: 50_000,
    method: "card",
    methodNote: "",
    payer: "العيادة",
    recipient: "",
    paidAtISO: NOW,
    createdAtISO: NOW,
    recordedBy: "dentist",
    clientRef: "ref",
  };
  expect(answer).toEqual({ ok: true, payment });
  // Still 150,000 paid and no payments. If the copy were changed too, reads that add the waiting
  // refund would count it twice.
  expect(await kept(invoicesKey("p1"))).toEqual([invoice]);
});

test("a prescription line is changed in its stored copy, and can't be changed without one", async () => {
  // The write names only the line, not its patient, so the line has to be found in the stored
  // lists.
  await keep("getRegimens|p1", [{ id: "r1", drugName: "Amoxicillin", updatedAt: BEFORE }, { id: "r2" }]);
  // A note moves `updatedAt` but leaves the prescription the same, so `since` takes over the
  // earlier `updatedAt`.
  const noted = { id: "r1", drugName: "Amoxicillin", notes: "Ask again", updatedAt: NOW, since: BEFORE };
  expect(await write("rx:patchRegimen", "r1", { notes: "Ask again" })).toEqual(noted);
  // Another drug starts anew: now `since` is the present time as well.
  const changed = { ...noted, drugName: "Metronidazole", since: NOW };
  expect(await write("rx:patchRegimen", "r1", { drugName: "Metronidazole" })).toEqual(changed);
  expect(await kept("getRegimens|p1")).toEqual([changed, { id: "r2" }]);
  // No stored list holds this line, so there is nothing to lay the change over, and the answer is
  // null.
  expect(await write("rx:patchRegimen", "r9", { drugName: "X" })).toBeNull();
});

test("an arrival shows in every list of bookings, but a booking that is over stays as it is", async () => {
  const waiting = { patient: null, visit: null, queued: true };
  const booked = { id: "b1", name: "سارة", status: "booked" };
  const completed = { id: "b2", status: "completed" };
  // The same booking stands in two lists with different ranges of days, and the arrival has to
  // reach both.
  await keep("listReservations||", [booked, completed]);
  await keep("listReservations|2025-03-09|2025-03-09", [booked]);

  const arrived = { ...booked, status: "arrived" };
  expect(await write("arrival:markArrived", "b1")).toEqual({ reservation: arrived, ...waiting });
  // The answer shows the booking as "completed", so a late arrival can't reopen it.
  expect(await write("arrival:markArrived", "b2")).toEqual({ reservation: completed, ...waiting });
  // For a booking that no list holds, the answer has just its id and new status.
  expect(await write("arrival:markArrived", "b9")).toEqual({
    reservation: { id: "b9", status: "arrived" },
    ...waiting,
  });
  expect(await kept("listReservations||")).toEqual([arrived, completed]);
  expect(await kept("listReservations|2025-03-09|2025-03-09")).toEqual([arrived]);
});

test("a decision about a request changes no copy before the server has confirmed it", async () => {
  await keep("listReservations||", [{ id: "b1", status: "requested" }]);
  // The answer has no reservation, only the sign that the decision waits.
  expect(await wait("booking:approve", "b1")).toEqual({ reservation: null, queued: true });
  expect(await wait("booking:decline", "b1", "full")).toEqual({ reservation: null, queued: true });
  expect(await kept("listReservations||")).toEqual([{ id: "b1", status: "requested" }]);
});

test("a patient added without a network has a chart that opens and accepts notes and tooth marks", async () => {
  // These fields go to different places: the complaint and the allergy belong to the baseline, the
  // rest to the patient, and `clientRef` and `createAnyway` to neither.
  const typed = {
    fullName: "سارة علي",
    mobilePhone: "07701234567",
    sex: "female",
    dentalConditionCategory: "",
    chiefComplaint: "ألم",
    drugAllergy: "Penicillin",
    clientRef: "ref",
    createAnyway: true,
  };
  const answer = await write("patients:addPatient", typed, { createAnyway: true });
  // The pending id is read from the answer in the same way as a real one, and is part of every key
  // below.
  const patientId = WRITE_POLICY["patients:addPatient"]?.realIdOf?.(answer) ?? "";
  const patient = {
    id: expect.toSatisfy(isPendingId),
    fullName: "سارة علي",
    fullNameAr: "",
    mobilePhone: "07701234567",
    sex: "female",
    dentalConditionCategory: "",
    createdAt: NOW,
  };
  expect(answer).toEqual({ duplicate: false, patient });
  expect(await kept(`getPatient|${patientId}`)).toEqual(patient);
  expect(await kept(`getBaseline|${patientId}`)).toEqual({
    patientId,
    chiefComplaint: "ألم",
    duration: "",
    presentIllness: "",
    systemsReview: "",
    pastMedicalSurgical: "",
    drugAllergy: "Penicillin",
    familyHistory: "",
    socialHistory: "",
  });
  const lists = ["getVisits", "getPlanSteps", "getMedia", "getAdvice", "getRegimens", "getPatientQueries"];
  // The lists have to be stored as empty: a missing copy would give undefined here. The second
  // argument of `expect` names the list that fails.
  for (const list of lists) expect(await kept(`${list}|${patientId}`), list).toEqual([]);
  // An object and not a list, because the ledger is grouped by visit.
  expect(await kept(`getMx|${patientId}`)).toEqual({});
  expect(await kept(`getOpenQueryCount|${patientId}`)).toBe(0);
  // The keys for bookings and invoices come from the code that reads them, so the test notices if
  // a new patient is stored under others.
  expect(await kept(READ_POLICY.listReservations?.({ patientId }) ?? "")).toEqual([]);
  expect(await kept(invoicesKey(patientId))).toEqual([]);

  // Later writes can refer to the pending id like any other, and their records join the new chart.
  const note = await write("addAnnotation", patientId, "أول زيارة", "private");
  const tooth = await write("putTooth", patientId, "11", { status: "problem" });
  expect(await kept(`getAnnotations|${patientId}`)).toEqual([note]);
  expect(await kept(`getTeeth|${patientId}`)).toEqual([tooth]);
});

test("a new patient comes first in the lists that match", async () => {
  // The first four searches match: no text, a name with another final letter (ه for ة), capitals,
  // and Arabic digits with a space, which stand for 0770123. The next two match neither name nor
  // phone. The last two carry filters and are left alone, although their text would fit.
  const searches: Parameters<ClinicData["listPatients"]>[] = [
    [""],
    ["ساره"],
    ["SAR"],
    ["٠٧٧٠ 123"],
    ["علي"],
    ["0781"],
    ["", { from: "2025-03-01" }],
    ["sara", { filterId: "f" }],
  ];
  const keys = searches.map((search) => READ_POLICY.listPatients?.(...search) ?? "");
  for (const key of keys) await keep(key, [{ id: "p1" }]);
  await write("patients:addPatient", { fullName: "Sara", fullNameAr: "سارة", mobilePhone: "0770 123 4567" });
  const lists = (await Promise.all(keys.map(kept))) as { id: string }[][];
  // Looks only at the first place: a patient who was added further down would count as not found.
  const found = searches.filter((_, n) => isPendingId(lists[n]?.[0]?.id));
  expect(found).toEqual([[""], ["ساره"], ["SAR"], ["٠٧٧٠ 123"]]);
});

test("reported stock use and messages come first in their lists, without the sent reference", async () => {
  // A new report is pending, so it belongs in this list as well as in the list of all.
  await keep("listInventoryUsage|pending", [{ id: "u1" }]);
  await keep("listInventoryUsage|all", []);
  await keep("getComms", [{ id: "m1" }]);

  const usage = await write("inventory:reportUsage", {
    itemId: "i1",
    itemName: "Gloves",
    units: 2,
    clientRef: "r",
  });
  // Fields that were not given are null, and so are those about the confirmation, which hasn't
  // happened yet.
  expect(usage).toEqual({
    id: expect.toSatisfy(isPendingId),
    itemId: "i1",
    itemName: "Gloves",
    units: 2,
    patientId: null,
    note: null,
    status: "pending",
    reportedBy: "dentist",
    confirmedBy: null,
    confirmedAt: null,
    appliedUnits: null,
    createdAt: NOW,
  });
  expect(await kept("listInventoryUsage|pending")).toEqual([usage, { id: "u1" }]);
  expect(await kept("listInventoryUsage|all")).toEqual([usage]);

  // The empty topic becomes "general", and the single text fills both `body` and `bodyAr`.
  const message = await write("chat:addComms", { body: "وصل", toId: "reception", topic: "", clientRef: "r" });
  expect(message).toEqual({
    id: expect.toSatisfy(isPendingId),
    clinicId: "clinic",
    fromId: "dentist",
    toId: "reception",
    patientId: null,
    topic: "general",
    body: "وصل",
    bodyAr: "وصل",
    urgent: false,
    resolved: false,
    createdAt: NOW,
    audience: "direct",
    recipients: [],
    ref: "",
    replyTo: null,
  });
  expect(await kept("getComms")).toEqual([message, { id: "m1" }]);
});

// The id may stand at the top of the answer or inside `payment` or `patient`. The last column
// holds answers that made nothing: for a duplicate, "8" is the patient who was there already and
// must not be taken for the new one.
test.each<[string, unknown, unknown]>([
  ["addMxItem", { id: "7" }, null],
  ["invoice:createPayment", { ok: true, payment: { id: "7" } }, { ok: false, error: "refund_exceeds_paid" }],
  ["patients:addPatient", { duplicate: false, patient: { id: "7" } }, { duplicate: true, duplicateOf: "8" }],
  ["inventory:reportUsage", { id: "7" }, null],
  ["chat:addComms", { id: "7" }, null],
])("the server's answer to %s says which record was made", (op, made, none) => {
  expect(WRITE_POLICY[op]?.realIdOf?.(made)).toBe("7");
  // Null, and no error, even when the answer itself is null.
  expect(WRITE_POLICY[op]?.realIdOf?.(none)).toBeNull();
});
