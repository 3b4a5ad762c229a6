// What becomes of writes that wait: the third to seventh rule of this folder.
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import {
  addPatientDurable,
  approveRequestDurable,
  markArrivedDurable,
} from "../../clinic-data/durable-writes.ts";
import { createInvoicePayment } from "../../clinic-data/invoices.ts";
import { noteClinicTime } from "../../requests/clinic-clock.ts";
import { setShellNavigate, setShellSessionRecovery } from "../../requests/session-hooks.ts";
import {
  bodyOf,
  cutNetwork,
  noAnswer,
  openDataIn,
  openPageAt,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../clinic-fixture.ts";
import { delayNext, openTab, signIn } from "../device/device-fixture.ts";
import { metaPut } from "../device/stored-meta.ts";
import { queueBackoff, queueList, queueListAll, queuePush } from "../device/stored-queue.ts";
import { deviceStore } from "../device-store.ts";
import type { OfflineScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { drain } from "./drain.ts";
import { refreshDepth } from "./queue-depth.ts";
import { dismissAttention, enqueue, listAttention, retryAttention } from "./write-queue.ts";

/**
 * Checks what becomes of changes that can't be sent at once: their order, the pauses after a
 * failure, when they are listed for attention, and how ids made on the device give way to the
 * server's. The tests fill the queue with write() or through the clinic data, set the fixture's
 * answer for a path, and then call drain() or restoreNetwork(). Here true means that nothing is
 * left to be tried again, and false that a write still waits. Pauses are measured against
 * Date.now(), which the tests set themselves, so moving the clock is what makes a write fall due.
 */
const START = Date.parse("2025-03-09T08:00:00Z");
const db = getClinicData();
let scope: OfflineScope;

beforeEach(async () => {
  scope = await openPageAt(START);
});

/**
 * Goes straight to the queue, past the clinic data, so that a test can also store operations that
 * nothing knows how to send.
 */
const write = (op: string, ...args: unknown[]) =>
  enqueue(scope, { op, args, createdAt: Date.now(), label: op });
const lastWrite = () => writes().map(pathOf).at(-1);
/**
 * `scope` is the one from the start of the test, also after somebody else has signed in, so this
 * shows what is left for the first user.
 */
const waiting = async () => (await queueList(scope)).map(({ write: { op } }) => op);
const attention = async () =>
  (await listAttention()).map(({ reason, status, write: { op } }) => [op, reason, status]);

test("writes are sent in the order in which they were made, also those made while others are being sent", async () => {
  cutNetwork();
  await db.putTooth("p1", "11", { status: "problem" });
  await db.putTooth("p1", "11", { status: "ok" });
  expect(getSyncSnapshot().queued).toBe(2);
  server.answers["PUT /patients/p1/teeth/11"] = async (sent) => {
    // The path is asked twice, once for each state of the tooth. `before` is 0 the first time, so
    // one more write is added, in the middle of the drain that must also send it.
    if (!sent.before) await write("updatePatient", "p1", { fullName: "Sara" });
    return Response.json({});
  };
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(bodyOf)).toMatchObject([{ status: "problem" }, { status: "ok" }, { fullName: "Sara" }]);
  expect(getSyncSnapshot()).toMatchObject({ queued: 0, syncing: false });
});

test("an arrival that waited overnight is sent with the time of its press, by the clinic's clock", async () => {
  const setClinicsClock = (now: number) =>
    noteClinicTime(new Response(null, { headers: { date: new Date(now).toUTCString() } }));
  onTestFinished(() => setClinicsClock(Date.now()));
  // The clinic's clock is now an hour ahead of the device's: a press at 08:00 here is 09:00 there.
  setClinicsClock(START + 3_600_000);
  await markArrivedDurable(db, "at once");
  cutNetwork();
  await markArrivedDurable(db, "waited");
  // As an earlier version has stored it.
  await write("arrival:markArrived", "from before", { clientRef: "one" });
  vi.setSystemTime(START + 20 * 3_600_000);
  expect(await restoreNetwork()).toBe(true);
  const pressedAt = "2025-03-09T09:00:00.000Z";
  // The arrival that was sent at once carries no time. The other two leave 20 hours later and
  // still carry 09:00. The last has no time among its arguments, so it has to be worked out from
  // when the write was made.
  expect(writes().map((sent) => bodyOf(sent).pressedAt)).toEqual([undefined, pressedAt, pressedAt]);
});

test("whoever waits until the writes are counted finds the new count, also when they are counted twice at once", async () => {
  await queuePush(scope, { op: "updatePatient", args: ["p1", {}], createdAt: START, label: "" });
  // The second count starts while the first is running. Whoever awaits the first must still find
  // 1, and not the number from before the push.
  const counted = refreshDepth();
  void refreshDepth();
  await counted;
  expect(getSyncSnapshot().queued).toBe(1);
});

test("a write without an answer is tried again after longer and longer pauses, and the others wait for it", async () => {
  // The pauses vary at random. With 0.5 they have their plain length and can be compared exactly.
  const random = vi.spyOn(Math, "random").mockReturnValue(0.5);
  await write("updatePatient", "p1", {});
  await write("updatePatient", "p2", {});
  server.answers["PATCH /patients/p1"] = noAnswer;
  const pauses: number[] = [];
  for (let attempt = 1; attempt <= 16; attempt += 1) {
    expect(await drain()).toBe(false);
    const pause = ((await queueListAll(scope))?.[0]?.nextAt ?? 0) - Date.now();
    pauses.push(pause / 1000);
    // From the fifteenth failure on the write is listed as stuck, but it keeps its place in the
    // queue and is still tried.
    expect(await attention()).toEqual(attempt < 15 ? [] : [["updatePatient", "stuck", null]]);
    // Moves the clock exactly to nextAt, so a write must be due at that very moment.
    vi.setSystemTime(Date.now() + pause);
  }
  random.mockRestore();
  // The pause doubles from 1 second and is capped at 60: the seventh would be 64.
  expect(pauses).toEqual([1, 2, 4, 8, 16, 32, ...Array(10).fill(60)]);
  expect(await waiting()).toHaveLength(2);
  expect(writes().map(pathOf)).toEqual(Array(16).fill("PATCH /patients/p1"));

  const [stuck] = await listAttention();
  // A stuck write still waits in the queue, so there is nothing to put back and the result is
  // false. It leaves the list once it is answered.
  expect(await retryAttention(String(stuck?.id))).toBe(false);
  server.answers = {};
  expect(await drain()).toBe(true);
  expect(await attention()).toEqual([]);
});

test("after eight server errors a write is listed for attention, and the next one is sent", async () => {
  await write("updatePatient", "p1", {});
  await write("updatePatient", "p2", {});
  server.answers["PATCH /patients/p1"] = refuse(429);
  // Other than with a missing answer, the queue gives up here: seven drains end with false, the
  // eighth lists the write and goes on to p2. The step of 72 seconds is longer than the pause of
  // 60, with room for the random part.
  for (let attempt = 1; attempt < 8; attempt += 1) {
    expect(await drain()).toBe(false);
    vi.setSystemTime(Date.now() + 72_000);
  }
  expect(await drain()).toBe(true);
  expect(await attention()).toEqual([["updatePatient", "exhausted", 429]]);
  expect(writes().map(pathOf).at(-1)).toBe("PATCH /patients/p2");
});

test("a refused write is listed until somebody sends it again or dismisses it", async () => {
  server.answers["PATCH /patients/p1"] = refuse(403);
  await write("updatePatient", "p1", {});
  // True, because a refused write no longer waits and holds up nothing behind it.
  expect(await drain()).toBe(true);
  expect(await attention()).toEqual([["updatePatient", "refused", 403]]);

  server.answers = {};
  const [entry] = await listAttention();
  expect(await retryAttention(String(entry?.id))).toBe(true);
  await drain();
  expect([await attention(), await waiting()]).toEqual([[], []]);
  expect(writes()).toHaveLength(2);

  server.answers["PATCH /patients/p1"] = refuse(403);
  await write("updatePatient", "p1", {});
  await drain();
  await dismissAttention(String((await listAttention())[0]?.id));
  expect(getSyncSnapshot()).toMatchObject({ queued: 0, attention: 0 });
});

// The columns are the operation, the attempts until it is listed, the status and the message.
// "toString" is here because a lookup in a plain object would find the inherited method and take
// it for an operation. A lane may still be registered later, so that write gets eight attempts and
// the others one.
test.each([
  ["billing:addCharge", 1, null, /^retired operation "billing:addCharge" — .*سجّل المبلغ على فاتورة المريض$/],
  ["rx:forget", 1, null, /^unknown operation "rx:forget"$/],
  ["toString", 1, null, /^unknown operation "toString"$/],
  ["later:doIt", 8, null, /^replay lane "later" never registered$/],
])("%s, which nothing can send, is listed after %i attempts", async (op, attempts, status, message) => {
  await write(op);
  for (let attempt = 1; attempt < attempts; attempt += 1) {
    expect(await drain()).toBe(false);
    vi.setSystemTime(Date.now() + 72_000);
  }
  expect(await drain()).toBe(true);
  expect(await listAttention()).toMatchObject([{ status, message: expect.stringMatching(message) }]);
});

test("later writes use the server's id of a record made on this device", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const patientId = made.duplicate ? "" : made.patient.id;
  await db.addAnnotation(patientId, "pending: ask the lab", "shared", { sharedWith: ["s1"] });
  await db.putTooth(patientId, "11", { status: "ok" });
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(pathOf)).toEqual([
    "POST /patients",
    "POST /patients/p77/annotations",
    "PUT /patients/p77/teeth/11",
  ]);
  // The text of the note begins like an id made on the device, but it must arrive unchanged, while
  // the id in the path becomes p77.
  expect(writes().map(bodyOf)[1]).toMatchObject({ body: "pending: ask the lab" });
  expect(await attention()).toEqual([]);
});

test("the next write uses the new id even when the device is slow", async () => {
  await metaPut(scope, "u1.idmap", [["pending:1-0.5", "p1", 0]]);
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  await db.putTooth(made.duplicate ? "" : made.patient.id, "11", { status: "ok" });
  let device: ReturnType<typeof delayNext> | undefined;
  server.answers["POST /patients"] = () => {
    // Holds up the next decryption from the moment the server answers. The PUT must leave with p77
    // before goOn() is called, so the next write can't depend on the device having finished with
    // the new id.
    device = delayNext(window, "decrypt");
    return Response.json({ id: "p77" });
  };
  const end = restoreNetwork();
  await vi.waitFor(() => expect(lastWrite()).toBe("PUT /patients/p77/teeth/11"));
  device?.goOn();
  expect(await end).toBe(true);
});

test("a patient's chart that was opened before the server knew the patient still works afterwards", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const openId = made.duplicate ? "" : made.patient.id;
  await db.putTooth(openId, "11", { status: "ok" });
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
  await restoreNetwork();

  cutNetwork();
  await db.putTooth(openId, "12", { status: "ok" });
  await db.updatePatient(openId, { fullName: "Ali Hasan" });
  // Offline, the old id must lead to both teeth: the one already sent for p77 and the one that
  // still waits.
  expect((await db.getTeeth(openId)).map(({ tooth }) => tooth)).toEqual(["11", "12"]);
  expect(await db.getPatient(openId)).toMatchObject({ id: "p77", fullName: "Ali Hasan" });

  server.answers["GET /patients/p77"] = () => Response.json({ id: "p77", fullName: "From the server" });
  await restoreNetwork();
  expect(lastWrite()).toBe("PATCH /patients/p77");
  // This name exists only in the answer for p77, so a read with the old id must have been asked
  // under the new one.
  expect((await db.getPatient(openId)).fullName).toBe("From the server");
  await db.updateBaseline(openId, { duration: "a week" });
  expect(lastWrite()).toBe("PATCH /patients/p77/baseline");
});

test("a patient refused for a known phone is created on the second try, and then their notes and teeth are saved", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const openId = made.duplicate ? "" : made.patient.id;
  await db.putTooth(openId, "11", { status: "ok" });
  const known = refuse(409, { error: "duplicate_phone", duplicateOf: "p1" });
  // Refused until the request carries createAnyway, so the second try can succeed only if the
  // retry adds it.
  server.answers["POST /patients"] = (sent) =>
    bodyOf(sent).createAnyway ? Response.json({ id: "p77" }) : known(sent);
  expect(await restoreNetwork()).toBe(true);
  await db.addAnnotation(openId, "made while the network is there");
  expect(await drain()).toBe(true);
  // The note and the tooth have no status, since it wasn't the server that refused them: their
  // patient was never created. Sorting keeps the check independent of the order in the list.
  expect((await attention()).sort()).toEqual([
    ["addAnnotation", "refused", null],
    ["patients:addPatient", "refused", 409],
    ["putTooth", "refused", null],
  ]);

  // The patient goes first, because the other two need the id p77 that its answer brings.
  for (const op of ["patients:addPatient", "addAnnotation", "putTooth"]) {
    const entry = (await listAttention()).find(({ write }) => write.op === op);
    expect(await retryAttention(String(entry?.id))).toBe(true);
    await drain();
  }
  expect(lastWrite()).toBe("PUT /patients/p77/teeth/11");
  expect(await attention()).toEqual([]);
});

test("the ids of more than 200 new records are kept while a waiting write may need them", async () => {
  const pendingId = (n: number) => `pending:00000000-0000-4000-8000-${String(n).padStart(12, "0")}`;
  // One more than 200, and the deletion below needs the id of the very first record. If the oldest
  // id were dropped at 200, it would be this one.
  for (let n = 0; n < 201; n += 1) {
    const item = { op: "addMxItem", args: ["v1", "drug", {}], createdAt: n, label: "" };
    await queuePush(scope, { ...item, pendingId: pendingId(n) });
  }
  await write("removeMxItem", pendingId(0));
  expect(await drain()).toBe(true);
  expect(lastWrite()).toBe("DELETE /mx/server-1");
});

test.each([
  ["a payment", () => createInvoicePayment("p1", "v1", payment), "POST /patients/p1/invoices/v1/payments"],
  ["a decision", () => approveRequestDurable("r1"), "POST /reservations/r1/approve"],
])(
  "a lost session or an ended operator's switch doesn't count as a refusal of %s",
  async (_what, save, path) => {
    cutNetwork();
    await save();
    const recover = vi.fn(async () => "refreshed" as const);
    setShellSessionRecovery(recover);
    setShellNavigate(vi.fn());
    const good = () => Response.json({ id: "r1", payment: {} });

    server.answers[path] = refuse(409, { error: "switch_invalid" });
    expect(await restoreNetwork()).toBe(false);
    server.answers[path] = refuse(401);
    expect(await restoreNetwork()).toBe(false);
    expect(await attention()).toEqual([]);
    expect(recover).toHaveBeenCalledOnce();

    // The fourth request is the one refused here. Before it came one for the ended switch and two
    // for the lost session, the second of them after the recovery. The fifth, after another
    // recovery, is accepted, which makes the five below.
    server.answers[path] = ({ before }) => (before === 3 ? refuse(401)({} as never) : good());
    expect(await restoreNetwork()).toBe(true);
    expect(writes()).toHaveLength(5);
    expect([await attention(), await waiting()]).toEqual([[], []]);
  },
);

test("a write is not sent with the session of somebody who signed in meanwhile", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  server.answers["POST /reservations/r1/approve"] = refuse(401);
  setShellSessionRecovery(async () => {
    // The recovery reports success, but somebody else is signed in now. Sent again, the approval
    // would be made in the name of ali, so it stays in the first user's queue after a single
    // request.
    signIn("ali");
    return "refreshed";
  });
  expect(await restoreNetwork()).toBe(false);
  setShellSessionRecovery(null);
  expect(writes()).toHaveLength(1);
  expect(await waiting()).toEqual(["booking:approve"]);
});

test("a deletion counts as done when the record no longer exists", async () => {
  await write("clearTooth", "p1", "11");
  await write("removeMxItem", "m1");
  // A 404 says that the record is gone, which is what the deletion was for, so there is nothing to
  // list.
  server.answers["DELETE /patients/p1/teeth/11"] = refuse(404);
  server.answers["DELETE /mx/m1"] = refuse(404);
  expect(await drain()).toBe(true);
  expect([await attention(), await waiting()]).toEqual([[], []]);
});

test("when the network is back, writes are sent at once, without the rest of the pause", async () => {
  vi.setSystemTime(START + 60_000); // long after what other tests have tried in vain
  await write("updatePatient", "p1", {});
  server.answers["PATCH /patients/p1"] = refuse(429);
  expect(await drain()).toBe(false);
  server.answers = {};
  // False although the server would answer by now: the pause after the first attempt is still
  // running, and the online event has to end it.
  expect(await drain()).toBe(false);
  dispatchEvent(new Event("online"));
  await vi.waitFor(async () => expect(await waiting()).toEqual([]));

  // Made while the device's clock is a year ahead. Once the clock is set right, the write must not
  // wait for that year to pass.
  vi.setSystemTime(START + 365 * 86_400_000);
  await write("updatePatient", "p2", {});
  vi.setSystemTime(START);
  expect(await drain()).toBe(true);
});

test("when the server answers a read again, writes are sent at once, without the rest of the pause", async () => {
  vi.setSystemTime(START + 60_000); // long after what other tests have tried in vain
  await write("updatePatient", "p1", {});
  server.answers["PATCH /patients/p1"] = noAnswer;
  expect(await drain()).toBe(false);
  expect(getSyncSnapshot()).toMatchObject({ connectivity: "offline", queued: 1 });
  server.answers = {};
  expect(await drain()).toBe(false);
  // No online event this time: the answer to an ordinary read shows that the server can be
  // reached.
  await db.getStaff();
  await vi.waitFor(async () => expect(await waiting()).toEqual([]));
});

test("a page that was just opened sends at once what pages before it have tried in vain", async () => {
  await write("updatePatient", "p1", {});
  server.answers["PATCH /patients/p1"] = noAnswer;
  expect(await drain()).toBe(false);
  server.answers = {};
  const [row] = (await queueListAll(scope)) ?? [];
  // Puts the next try a minute after START, so the write isn't due yet when the new tab opens.
  await queueBackoff(scope, row?.seq as number, 5, START + 60_000);
  const tab = await openTab();
  tab.window.fetch = fetch;
  await openDataIn(tab);
  await vi.waitFor(async () => expect(await waiting()).toEqual([]));
  tab.close();
});

test("reads that are answered while writes are not don't use up a write's attempts", async () => {
  await write("updatePatient", "p1", {});
  server.answers["PATCH /patients/p1"] = noAnswer;
  expect(await drain()).toBe(false);
  // Twenty reads, 10 seconds apart, cause at least twenty more requests, well over the fifteen
  // after which a write counts as stuck. By the plain pauses (1, 2, 4, 8, 16, 32, 60 and 60
  // seconds, together 183) eight more attempts fall due in these 200 seconds, nine with the first,
  // hence the limit of 10 below.
  for (let tries = 1; tries <= 20; tries += 1) {
    vi.setSystemTime(Date.now() + 10_000);
    await db.getStaff();
    // one more for each that was due meanwhile
    await vi.waitFor(() => expect(writes().length).toBeGreaterThan(tries));
    // Waits until the failed write has set the state back to offline, so that the next read again
    // finds the connection lost.
    await vi.waitFor(() =>
      expect(getSyncSnapshot()).toMatchObject({ connectivity: "offline", syncing: false }),
    );
  }
  expect(await attention()).toEqual([]);
  expect((await queueListAll(scope))?.[0]?.attempts).toBeLessThan(10); // those that were due meanwhile
});

test("while the server answers reads but no writes, not every read sends the waiting write again", async () => {
  await write("updatePatient", "p1", {});
  server.answers["PATCH /patients/p1"] = noAnswer;
  await drain();
  // The clock isn't moved between these reads, unlike in the test above. A read may send the write
  // early, but ten reads must not mean ten requests.
  for (const _read of Array(10).keys()) {
    await db.getStaff();
    await drain();
  }
  expect(writes().length).toBeLessThan(5);
});

test("after a new sign-in the pauses start short again", async () => {
  server.answers["POST /reservations/r1/approve"] = noAnswer;
  await approveRequestDurable("r1");
  // These rounds bring the first user's pause up to its longest, about a minute.
  for (const _attempt of [1, 2, 3, 4, 5, 6, 7]) {
    await drain();
    vi.setSystemTime(Date.now() + 72_000);
  }
  await drain();
  await deviceStore.wipe();
  signIn("sara");
  await db.getSession();
  await approveRequestDurable("r1");
  server.answers = {};
  const before = writes().length;
  // Enough for a first pause of about 1 second, but not for one carried over from the user before.
  await vi.advanceTimersByTimeAsync(1200);
  await vi.waitFor(() => expect(writes()).toHaveLength(before + 1));
});

/**
 * Both constants stand below the tests that use them. That works because they are read inside
 * functions that run later; a table that used `payment` directly would throw while the module
 * loads.
 */
const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
const payment = { kind: "payment", amountIqd: 5000, method: "cash", payer: "", recipient: "" } as const;
