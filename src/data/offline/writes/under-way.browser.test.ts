// A write lies in the queue from the moment it is made until the clinic's answer is there.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { addPatientDurable, markArrivedDurable } from "../../clinic-data/durable-writes.ts";
import { noteWork } from "../../requests/api-fetch.ts";
import {
  answer,
  bodyOf,
  cutNetwork,
  joinNetwork,
  leavePaymentWaiting,
  noAnswer,
  openDataIn,
  openPageAt,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../clinic-fixture.ts";
import { openTab, signIn, type Tab } from "../device/device-fixture.ts";
import { closeConnection } from "../device/scoped-store.ts";
import { queueCount, queueLetWait, queueListAll, queueUnderWay } from "../device/stored-queue.ts";
import { deviceStore } from "../device-store.ts";
import type { OfflineScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { drain } from "./drain.ts";
import { inTurn } from "./in-turn.ts";
import { asUnderWay } from "./under-way.ts";
import { listAttention } from "./write-queue.ts";

/**
 * Follows a change while the clinic's answer to it is still open, and compares three views of it:
 * the rows in the device's queue, the count from deviceStore.waiting(), and whether the page
 * objects to being closed. Most tests hold an answer back with slowly(), look at these views, then
 * let the answer come and check the order of the requests. Others part the write from its page or
 * its store: a second tab that closes or falls asleep, a sign-out, a full device, a database that
 * can't be opened. Time is the test's own clock, moved on with advanceTimersByTimeAsync.
 */
const db = getClinicData();
const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
let scope: OfflineScope;

beforeEach(async () => {
  scope = await openPageAt();
});

// What is sent once more after a moment would wait for ever on this test's clock, and hold up the next one.
afterEach(async () => {
  // Emptied first, so that what is sent again during this second gets the fixture's ordinary
  // answer and not one that the test held back or refused.
  server.answers = {};
  await vi.advanceTimersByTimeAsync(1000);
});

/** The answer to this request comes when the returned function is called. */
function slowly(path: string): () => void {
  // The promise is made once and not per request, so whatever is asked on this path shares one
  // Response.
  const slow = Promise.withResolvers<Response>();
  server.answers[path] = () => slow.promise;
  return () => slow.resolve(Response.json({}));
}
/**
 * dispatchEvent returns false once a listener calls preventDefault() on a cancelable event, which
 * is how a page asks before it is closed. So true means that nobody objects.
 */
const mayLeavePage = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("writes under way and lined up are in the queue, count as unsent, and don't show as waiting", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const saves = [db.updatePatient("p1", {}), db.putTooth("p1", "11", { status: "ok" })];
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // One request but two rows: the tooth is stored already, while its request stays back until the
  // first one is answered.
  await vi.waitFor(async () => expect(await queueListAll(scope)).toHaveLength(2));
  expect(await deviceStore.waiting()).toBe(2);
  // queueCount and the snapshot leave out rows that are under way, while waiting() counts them.
  // The page may be closed, because another page can send what lies in the queue.
  expect([await queueCount(scope), getSyncSnapshot().queued, mayLeavePage()]).toEqual([0, 0, true]);
  answerNow();
  await Promise.all(saves);
  expect(await queueListAll(scope)).toEqual([]);
  expect(server.log.map(pathOf)).toEqual(["PATCH /patients/p1", "PUT /patients/p1/teeth/11"]);
});

test.each([
  ["new patient", () => addPatientDurable(db, newPatient), "POST /patients"],
  ["arrival", () => markArrivedDurable(db, "r1"), "POST /reservations/r1/arrive"],
])("a write that is being sent counts once, and is safe: %s", async (_what, save, path) => {
  const answerNow = slowly(path);
  const saved = save();
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // The write has a row and an open request at the same time. Adding up both would give 2.
  expect([mayLeavePage(), await deviceStore.waiting()]).toEqual([true, 1]);
  answerNow();
  await saved;
});

test("a refusal is told to the screen that waits for it, and isn't listed for attention", async () => {
  const known = { error: "duplicate_phone", duplicateOf: "p1" };
  server.answers["POST /patients"] = refuse(409, known);
  server.answers["PATCH /patients/p1"] = refuse(403);
  // The known phone comes back as a value, the 403 as a rejection. Both rows must be gone by then,
  // or the same refusal would be told on the screen and again in the list.
  expect(await addPatientDurable(db, newPatient)).toMatchObject({ duplicate: true });
  await expect(db.updatePatient("p1", {})).rejects.toThrow("→ 403");
  expect([await queueListAll(scope), await listAttention()]).toEqual([[], []]);
});

/** Opens a tab whose change of a patient gets no answer. */
async function changeInOtherTab(changes: { fullName: string }): Promise<Tab> {
  const tab = await openTab();
  const asked = vi.fn();
  // Reads are answered from the fixture, so that the tab can open its data. The change gets a
  // promise that never settles, which keeps its lock held while the tab is open, and its request
  // doesn't appear in this page's writes().
  tab.window.fetch = async (url, init) => {
    const method = init?.method ?? "GET";
    if (method === "GET")
      return answer({ method, url: String(url), headers: new Headers(), init, before: 0 });
    asked();
    return new Promise(() => {});
  };
  const there = await openDataIn(tab);
  void there.updatePatient("p1", changes);
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  return tab;
}

test("another tab leaves a write to its own page, and sends it before newer ones when that page is closed", async () => {
  const tab = await changeInOtherTab({ fullName: "old" });
  await drain();
  const newer = db.updatePatient("p1", { fullName: "new" });
  await vi.waitFor(async () => expect(await queueListAll(scope)).toHaveLength(2));
  // Neither the drain nor the newer change may send anything yet, since the other tab still holds
  // the lock of the older write. If "new" went first, "old" would overwrite it later.
  expect(writes()).toEqual([]);
  tab.close();
  await newer;
  await vi.waitFor(() =>
    expect(writes().map(bodyOf)).toMatchObject([{ fullName: "old" }, { fullName: "new" }]),
  );
});

test("a write of a page that was put to sleep is sent by another tab after a while", async () => {
  const tab = await changeInOtherTab({ fullName: "old" });
  expect(await drain()).toBe(true);
  // The tab stays open until the end of the test, so it is time that frees the write, not a
  // released lock. Nothing is sent after 80 seconds, but it is after about 90.
  await vi.advanceTimersByTimeAsync(80_000);
  expect(writes()).toEqual([]);
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(async () => expect(await queueListAll(scope)).toEqual([]));
  expect(writes().map(bodyOf)).toMatchObject([{ fullName: "old" }]);
  tab.close();
});

test("a new patient whom another tab has sent meanwhile keeps the id that this page shows", async () => {
  const lost = Promise.withResolvers<Response>();
  // `before` counts the earlier requests to this path: the first gets the answer that will be
  // lost, the second gets p77.
  server.answers["POST /patients"] = ({ before }) => (before ? Response.json({ id: "p77" }) : lost.promise);
  const save = addPatientDurable(db, newPatient);
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // as another tab does when this page has been asleep
  const [row] = (await queueListAll(scope)) ?? [];
  // The row now waits like any other although this page's request is still open, so the drain
  // sends the patient again and learns p77. When the first request fails after that, `save` must
  // take over this result and not report a failure.
  await queueLetWait(scope, Number(row?.seq));
  await drain();
  lost.reject(new TypeError("Failed to fetch"));
  const made = await save;
  await db.updatePatient(made.duplicate ? "" : made.patient.id, {});
  expect(writes().map(pathOf)).toEqual(["POST /patients", "POST /patients", "PATCH /patients/p77"]);
});

test("the page warns before it is closed only while a write that lies in no queue has no answer", async () => {
  const answerNow = slowly("PATCH /reservations/r1");
  const save = db.updateReservation("r1", { name: "Ali" });
  await vi.waitFor(() => expect(mayLeavePage()).toBe(false));
  expect(await deviceStore.waiting()).toBe(1);
  // Started while the answer is still open, so it has to wait for a write that has no row in the
  // queue.
  const isSent = deviceStore.drain();
  answerNow();
  await Promise.all([save, isSent]);
  expect([await deviceStore.waiting(), mayLeavePage()]).toEqual([0, true]);
});

test("a sign-out waits for a booking that first looks for a free time", async () => {
  const answerBooking = slowly("PATCH /reservations/r1");
  const freeTime = Promise.withResolvers<void>();
  // noteWork counts the search before there is any request. Without it the drain below could find
  // nothing open and end before the booking is sent.
  const save = noteWork(freeTime.promise).then(() => db.updateReservation("r1", { name: "Ali" }));
  const steps: string[] = [];
  const isSent = deviceStore.drain().then(() => steps.push("nothing is under way"));
  await drain();
  freeTime.resolve();
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await drain();
  expect(await deviceStore.waiting()).toBe(1);
  steps.push("the clinic answers");
  answerBooking();
  await Promise.all([save, isSent]);
  expect(steps).toEqual(["the clinic answers", "nothing is under way"]);
});

test("a booking counts as unsent, whatever the queue is doing at that moment", async () => {
  const body = new TransformStream<Uint8Array, Uint8Array>();
  // The response is there at once, but its body stays open until the writer closes it. So the
  // queue is in the middle of reading an answer when the booking starts.
  server.answers["PATCH /patients/p1"] = () => new Response(body.readable);
  const change = db.updatePatient("p1", {});
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // The answer has begun to arrive.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  const answerNow = slowly("PATCH /reservations/r1");
  const booking = db.updateReservation("r1", {});
  await vi.waitFor(() => expect(writes()).toHaveLength(2));
  expect(mayLeavePage()).toBe(false);
  answerNow();
  await booking;
  // The change of p1 has no complete answer yet, but it lies in the queue, so the page no longer
  // objects.
  expect(mayLeavePage()).toBe(true);
  const writer = body.writable.getWriter();
  // These calls settle as the other end reads, so `change` is awaited in their place.
  void writer.write(new TextEncoder().encode("{}"));
  void writer.close();
  await change;
});

test.each([
  ["the queue", () => db.updatePatient("p1", {}), joinNetwork, true],
  ["the queue without a network", () => db.updatePatient("p1", {}), cutNetwork, true],
  ["the clinic, after older ones", () => db.updateReservation("r1", {}), joinNetwork, false],
])("a write on its way into %s counts as unsent from the press", async (_where, save, setNetwork, isKept) => {
  await leavePaymentWaiting();
  const answerNow = slowly("PATCH /patients/p1");
  const answerBooking = slowly("PATCH /reservations/r1");
  setNetwork();
  // Includes the payment that already waits, so one more than this is expected below. waiting()
  // can give null, hence the Number().
  const before = await deviceStore.waiting();
  expect(mayLeavePage()).toBe(true);
  const saved = save();
  // Checked in the same turn as the press, before a row can have been stored, so the write must be
  // noted synchronously.
  expect([mayLeavePage(), await deviceStore.waiting()]).toEqual([false, Number(before) + 1]);
  // For a patient's change the objection ends as soon as its row is stored, without an answer. A
  // booking gets no row, so the page would object until the clinic answers.
  if (isKept) await vi.waitFor(() => expect(mayLeavePage()).toBe(true));
  expect(await deviceStore.waiting()).toBe(Number(before) + 1);
  answerNow();
  answerBooking();
  await vi.advanceTimersByTimeAsync(30_000);
  await saved;
  expect(mayLeavePage()).toBe(true);
});

test("a change that waits until an earlier one of the same thing is answered counts as unsent too", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const saves = ["p1", "p2"].map((id) => inTurn("the same", () => db.updatePatient(id, {})));
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // The second change is held back by the shared key although it is for another patient. It has no
  // row yet, and is the reason why the page objects.
  expect([mayLeavePage(), await deviceStore.waiting()]).toEqual([false, 2]);
  answerNow();
  await Promise.all(saves);
  expect([writes().length, mayLeavePage()]).toEqual([2, true]);
});

/**
 * From here on add and put throw as they do when the quota is used up, while reading and deleting
 * still work. The returned function ends this.
 */
function fillDevice(): () => void {
  const isFull = () => {
    throw new DOMException("full", "QuotaExceededError");
  };
  const spies = (["add", "put"] as const).map((way) =>
    vi.spyOn(IDBObjectStore.prototype, way).mockImplementation(isFull),
  );
  return () => {
    for (const spy of spies) spy.mockRestore();
  };
}

test("on a full device a new patient is sent once, and later writes for them still reach the clinic", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const openId = made.duplicate ? "" : made.patient.id;
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
  const makeRoom = fillDevice();
  expect(await restoreNetwork()).toBe(true);
  expect([await deviceStore.waiting(), getSyncSnapshot().queued]).toEqual([0, 0]);
  // One row is left after the patient was sent, though both counts leave it out. It must not lead
  // to a second POST: the next drain sends the PATCH alone.
  expect(await queueListAll(scope)).toHaveLength(1);
  await db.updatePatient(openId, { fullName: "Ali Hasan" });
  await drain();
  expect(writes().map(pathOf)).toEqual(["POST /patients", "PATCH /patients/p77"]);

  makeRoom();
  await drain();
  expect(await queueListAll(scope)).toEqual([]);
  deviceStore.forgetPage();
  await db.updatePatient(openId, {});
  expect(writes().map(pathOf).at(-1)).toBe("PATCH /patients/p77");
});

test("an answer that comes after a sign-out touches nothing that is made after the next sign-in", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const save = db.updatePatient("p1", {});
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await deviceStore.wipe();
  answerNow();
  await save;
  signIn("sara");
  await db.getSession();
  server.answers["PATCH /patients/p2"] = noAnswer;
  await db.updatePatient("p2", {});
  await restoreNetwork();
  // The one change made by sara waits. If the late answer still removed or counted something,
  // these would not both be 1.
  expect([await deviceStore.waiting(), getSyncSnapshot().queued]).toEqual([1, 1]);
});

test("on a full device the write of a closed page is still sent", async () => {
  const write = { op: "updatePatient", args: ["p1", {}], createdAt: 1, label: "" };
  // No page holds a lock of this name. adoptWrites notes that in memory before it tries to change
  // the row, so isUnderWay turns false even if the device can't store the change.
  await queueUnderWay(scope, write, "of a closed page");
  const makeRoom = fillDevice();
  await drain();
  makeRoom();
  expect(writes().map(pathOf)).toEqual(["PATCH /patients/p1"]);
});

test("a change that the full device could not store is sent before the next one, which it could", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const makeRoom = fillDevice();
  // This change gets no row, so its open request is the one sign of it. The second does get a row,
  // and three drains must still hold it back.
  const first = db.updatePatient("p1", { fullName: "old" });
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  makeRoom();
  const second = db.putTooth("p1", "11", { status: "ok" });
  for (const _time of [1, 2, 3]) await drain();
  expect(writes()).toHaveLength(1);
  answerNow();
  await Promise.all([first, second]);
  expect(writes()).toHaveLength(2);
});

/** The browser opens no database until the returned function is called. */
function closeStore(): () => void {
  const open = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  // Without this, a connection that was opened earlier could be used further, and the mock would
  // not be reached.
  closeConnection();
  return () => {
    open.mockRestore();
    closeConnection();
  };
}

test("while the device's store is away, a change doesn't overtake an older one that lies in it", async () => {
  cutNetwork();
  await db.updatePatient("p1", { fullName: "old" });
  joinNetwork();
  const openStore = closeStore();
  // null, not 0: the number can't be known, and an older change does lie in the store.
  expect(await deviceStore.waiting()).toBeNull();
  await expect(db.updatePatient("p1", { fullName: "new" })).rejects.toMatchObject({
    name: "QueueWriteFailedError",
  });
  expect(await addPatientDurable(db, newPatient)).toMatchObject({ duplicate: false });
  expect(writes().map(pathOf)).toEqual(["POST /patients"]);

  openStore();
  await db.updatePatient("p1", { fullName: "new" });
  expect(writes().map(bodyOf).slice(1)).toMatchObject([{ fullName: "old" }, { fullName: "new" }]);
  closeStore();
  // Nothing older lies in the store this time, so the change goes straight out: the POST, "old",
  // "new" and "newest" make four.
  await db.updatePatient("p1", { fullName: "newest" });
  expect(writes()).toHaveLength(4);
});

test("who left the page in Safari, which ends its locks, is told the clinic's answer when they come back", async () => {
  const locks = vi.spyOn(navigator.locks, "request");
  locks.mockImplementationOnce(async (_name: string, ...given: unknown[]) => {
    // The callback is the last argument, with or without options before it. It runs before the
    // lock request fails, so asUnderWay has the write's own promise to fall back on and must not
    // pass on the AbortError.
    void (given.at(-1) as () => unknown)();
    throw new DOMException("the browsing context is going away", "AbortError");
  });
  const told = Promise.withResolvers<string>();
  const shown = asUnderWay(() => told.promise);
  told.resolve("saved");
  expect(await shown).toBe("saved");
  locks.mockRestore();
});
