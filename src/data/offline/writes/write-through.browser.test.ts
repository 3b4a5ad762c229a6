// How a write is made: at once when it can be, else stored, shown and answered provisionally.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import {
  addCommsDurable,
  addPatientDurable,
  approveRequestDurable,
  markArrivedDurable,
  reportInventoryUsageDurable,
} from "../../clinic-data/durable-writes.ts";
import { createInvoicePayment, fetchPatientInvoices } from "../../clinic-data/invoices.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { dropHeldSession } from "../../requests/held-session.ts";
import { setShellNavigate } from "../../requests/session-hooks.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPage,
  openPageAt,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../clinic-fixture.ts";
import { openTab, signIn } from "../device/device-fixture.ts";
import { closeConnection } from "../device/scoped-store.ts";
import { queueCount, queueList } from "../device/stored-queue.ts";
import type { OfflineScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { drain, drainNow } from "./drain.ts";

const db = getClinicData();
/**
 * Set again before each test, and by one test in its middle.
 */
let scope: OfflineScope;

beforeEach(async () => {
  scope = await openPageAt();
});

/**
 * Reads `scope` when it is called, so after a change of page it counts the queue of the new one.
 */
const queued = () => queueCount(scope);

test("without a network a decision is stored at once, without a request", async () => {
  cutNetwork();
  // Watches `fetch` itself, so that even an attempt that fails at once would be noticed.
  const request = vi.spyOn(globalThis, "fetch");
  expect(await approveRequestDurable("r1")).toEqual({ reservation: null, queued: true });
  expect(await markArrivedDurable(db, "r2")).toMatchObject({ queued: true });
  expect(request).not.toHaveBeenCalled();
  expect(getSyncSnapshot()).toMatchObject({ queued: 2, connectivity: "offline" });
});

// The two booleans say whether the write is accepted, first for a decision, then for a change of a
// patient. Both wait when there is no answer or only a proxy's. After 429, 408 or the clinic's own
// 503 only the decision waits, and a 409 is final for both.
test.each([
  ["no answer", true, true, noAnswer],
  ["429", true, false, refuse(429)],
  ["408", true, false, refuse(408)],
  ["a proxy's 502", true, true, refuse(502)],
  ["the clinic's own 503", true, false, refuse(503, { error: "closed" })],
  ["409", false, false, refuse(409)],
])("after %s a decision waits: %s, a change of a patient: %s", async (_answer, decision, change, answer) => {
  server.answers["POST /reservations/r1/approve"] = answer;
  expect(await isTaken(approveRequestDurable("r1"))).toBe(decision);
  // A write that is accepted here must be in the queue, and one that fails must not be.
  expect(await queued()).toBe(decision ? 1 : 0);

  // A fresh page, so that the decision above isn't counted with the change of the patient.
  scope = await openPage();
  server.answers["PATCH /patients/p1"] = answer;
  expect(await isTaken(db.updatePatient("p1", {}))).toBe(change);
  expect(await queued()).toBe(change ? 1 : 0);
});

test("on a line that swallows everything nobody waits for long, and each write is made once", async () => {
  // Settled by hand further down, which makes the clinic slow but not silent.
  const slow = Promise.withResolvers<Response>();
  server.answers["PUT /patients/p1/teeth/11"] = () => slow.promise;
  // While the clinic answers others, it is only slow to save.
  const saved = db.putTooth("p1", "11", { status: "ok" });
  // Twenty seconds pass and the write is still under way, not queued: only a silent line cuts the
  // wait short.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await queued()).toBe(0);
  slow.resolve(Response.json({ tooth: "11" }));
  expect(await saved).toEqual({ tooth: "11" });
  // Forgets the requests so far, so that the counts below start at zero.
  server.log.length = 0;

  const hang = () => new Promise<never>(() => {});
  server.answers["PUT /patients/p1/teeth/11"] = hang;
  // The session request hangs too, so the line as a whole gives no sign of life.
  server.answers["GET /session"] = hang;
  const begun = Date.now();
  expect(await isTaken(db.putTooth("p1", "11", { status: "ok" }))).toBe(true);
  expect(Date.now() - begun).toBeLessThan(5000);
  await passTime(db.putTooth("p1", "12", { status: "ok" }));
  // One request but two waiting writes: once the line is known to be silent, the second is stored
  // without being tried.
  expect([writes().length, await queued()]).toEqual([1, 2]);

  server.answers = {};
  // A read that gets its answer, before the queue is sent.
  await passTime(db.getStaff());
  // The first attempt may have begun while the line was still silent.
  await expect.poll(() => passTime(drain())).toBe(true);
  // Tooth 11 appears twice, for the attempt that hung and its repetition. Tooth 12 was never tried
  // before, so it appears once.
  expect(writes().map(pathOf)).toEqual(["11", "11", "12"].map((tooth) => `PUT /patients/p1/teeth/${tooth}`));
  const [first, again] = writes().map((sent) => bodyOf(sent).clientRef);
  // Compares the first reference with the second, and the second with any string. Two missing
  // references would be equal, but fail the second half.
  expect([first, again]).toEqual([again, expect.any(String)]);
});

test("nobody is told to be offline while the clinic only takes no changes", async () => {
  // Only this path hangs. Other requests are answered, which is what keeps the connection "online"
  // although the write has to wait.
  server.answers["PUT /patients/p1/teeth/11"] = () => new Promise<never>(() => {});
  const saved = db.putTooth("p1", "11", { status: "ok" });
  await expect.poll(() => writes().length).toBe(1);
  await passTime(saved);
  expect([await queued(), getSyncSnapshot().connectivity]).toEqual([1, "online"]);

  const sent = drainNow();
  // Time may pass only when the repetition is on its way, or the wait for its answer would not be
  // what is tested.
  await expect.poll(() => writes().length).toBe(2);
  // Sending the queue fails and returns false, but that doesn't make the page offline either.
  expect([await passTime(sent), getSyncSnapshot().connectivity]).toEqual([false, "online"]);
});

test("a write after the session has ended is stored at once, before the page is left", async () => {
  // Takes the place of the real navigation, so that the test page stays where it is.
  setShellNavigate(vi.fn());
  server.answers["POST /patients/p1/annotations"] = refuse(401);
  // A 401 is no refusal of the note itself: the screen gets its provisional note, and the write
  // stays for later.
  expect(await db.addAnnotation("p1", "يتصل غداً")).toMatchObject({ body: "يتصل غداً" });
  expect(await queued()).toBe(1);
});

test("a write made when another request has just found out that the session has ended waits for its person", async () => {
  // Takes the session away without any request, as another request would after a 401.
  dropHeldSession(documentCookies);
  expect(await markArrivedDurable(db, "r1")).toMatchObject({ queued: true });
  // With nobody signed in, nothing is sent, though the network is there.
  expect([writes(), await queued()]).toEqual([[], 1]);
  signIn("sara");
  await drain();
  expect(writes().map(pathOf)).toEqual(["POST /reservations/r1/arrive"]);
});

test("when the device can't store anything, a write reaches the server or fails with an error", async () => {
  // Every attempt to open a database now throws, as in a browser that blocks storage.
  const refuseToOpen = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  // A connection that is already open would go on working. Closing it forces the next access to
  // open one, and so to fail.
  closeConnection();
  // The server can be reached, so the decision is made there without the queue.
  expect(await approveRequestDurable("r1")).toMatchObject({ reservation: {} });
  expect(getSyncSnapshot().storeBlocked).toBe("refused");
  server.answers["POST /reservations/r1/approve"] = noAnswer;
  // The request went out and got no answer, so it may have arrived. `isUnsent` is therefore false,
  // and a person can't be told that nothing happened.
  await expect(passTime(approveRequestDurable("r1"))).rejects.toMatchObject({
    name: "OfflineStoreUnavailableError",
    message: expect.stringMatching(/^"booking:approve" was NOT recorded: /),
    isUnsent: false,
  });
  server.answers["POST /reservations/r1/approve"] = refuse(503);
  // A 503 would normally let the decision wait. Without a store it can't, so the server's own
  // error comes through.
  await expect(passTime(approveRequestDurable("r1"))).rejects.toThrow("→ 503");
  cutNetwork();
  // Here no request could leave the device, so the write is certainly unsent.
  await expect(passTime(approveRequestDurable("r1"))).rejects.toMatchObject({ isUnsent: true });
  refuseToOpen.mockRestore();
  closeConnection();
  // With the store working again, the queue is empty: none of the failed writes was half kept.
  expect(await queued()).toBe(0);
});

test("a device store that failed is tried again by itself, and what waits in it is sent", async () => {
  cutNetwork();
  await db.putTooth("p1", "11", { status: "ok" });
  const refuseToOpen = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  closeConnection();
  // The write is still stored, but a store that can't be opened counts as empty.
  expect(await queued()).toBe(0);
  refuseToOpen.mockRestore();
  joinNetwork();
  // Five minutes on the fake clock, with no call to `drain`: the new attempt has to come from the
  // code's own timers.
  await vi.advanceTimersByTimeAsync(300_000);
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
});

test("a write made for one clinic is not sent to the clinic to which another tab has switched", async () => {
  const tab = await openTab();
  // The other tab makes "c2" the clinic of this browser, while `scope` still belongs to the first
  // one.
  tab.scope.writeScope("c2", "sara");
  tab.close();
  server.clinicId = "c2";
  expect(await addPatientDurable(db, newPatient)).toMatchObject({ duplicate: false });
  // The old scope is passed on purpose: its queue must not be sent under the session of the other
  // clinic.
  expect(await drain(scope)).toBe(false);
  expect([writes(), await queued()]).toEqual([[], 1]);
});

test("a new write is sent after the waiting ones, or waits behind them", async () => {
  cutNetwork();
  await db.putTooth("p1", "11", { status: "problem" });
  joinNetwork();
  // The network is back, but nothing has sent the queue yet. This write has to send the waiting
  // one first, or "problem" would overwrite "ok" on the server.
  await db.putTooth("p1", "11", { status: "ok" });
  expect(writes().map(bodyOf)).toMatchObject([{ status: "problem" }, { status: "ok" }]);
  expect(await queued()).toBe(0);

  server.answers["PUT /patients/p1/teeth/11"] = noAnswer;
  await db.putTooth("p1", "11", { status: "watch" });
  expect(await drain()).toBe(false);
  server.answers = {};
  // The clinic would answer now, but "watch" still waits. Sending "ok" at once would overtake it,
  // so it joins the queue.
  await db.putTooth("p1", "11", { status: "ok" });
  expect(await queued()).toBe(2);
  await restoreNetwork();
  // Only the last two requests count, because the log also holds the failed attempts.
  expect(writes().map(bodyOf).slice(-2)).toMatchObject([{ status: "watch" }, { status: "ok" }]);
});

test("a change keeps its reference when it is sent again, so that a late one undoes nothing", async () => {
  server.answers["GET /patients/p1"] = () => Response.json({ id: "p1", fullName: "Sara" });
  // Brings a copy to the device, from which the provisional answer below takes its fields.
  await db.getPatient("p1");
  server.answers["PATCH /patients/p1"] = noAnswer;
  expect(await db.updatePatient("p1", { fullName: "Sara Ali" })).toEqual({ id: "p1", fullName: "Sara Ali" });
  server.answers = {};
  await restoreNetwork();
  // The same change again, but made by a person and not by the queue, so it is a new write with a
  // new reference.
  await db.updatePatient("p1", { fullName: "Sara Ali" });
  const [lost, repeated, next] = writes().map((sent) => bodyOf(sent).clientRef);
  // Makes sure that there is a reference at all, because two missing ones would also be equal.
  expect(lost).toMatch(/./);
  expect(repeated).toBe(lost);
  expect(next).not.toBe(lost);

  cutNetwork();
  await db.clearTooth("p1", "11");
  await restoreNetwork();
  expect(writes().map(pathOf).at(-1)).toBe("DELETE /patients/p1/teeth/11");

  server.answers["POST /reservations/r1/arrive"] = noAnswer;
  await markArrivedDurable(db, "r1");
  server.answers = {};
  await restoreNetwork();
  const arrivals = writes()
    .slice(-2)
    .map((sent) => [pathOf(sent), sent.clientRef]);
  // An arrival's reference is read from the request as logged, not from its body.
  expect(arrivals[0]).toEqual(["POST /reservations/r1/arrive", expect.any(String)]);
  expect(arrivals[1]).toEqual(arrivals[0]);
});

test("quick taps keep their order and all their changes, with and without a network", async () => {
  const statuses = ["problem", "watch", "ok"] as const;
  // Holds back the first answer while the later taps are made.
  const slow = Promise.withResolvers<void>();
  const stored: string[] = [];
  server.answers["GET /patients/p1/teeth"] = () => Response.json({ teeth: [] });
  server.answers["PUT /patients/p1/teeth/11"] = async (sent) => {
    // `before` counts the earlier requests of this kind, so only the first one waits.
    if (!sent.before) await slow.promise;
    // Noted after the wait: if the taps were sent side by side, the later ones would be stored
    // first and the order would be wrong.
    stored.push(bodyOf(sent).status);
    return Response.json({});
  };
  await db.getTeeth("p1");
  // Begun together, without waiting for each other, as with quick taps.
  const taps = statuses.map((status) => db.putTooth("p1", "11", { status }));
  await vi.waitFor(() => expect(writes()).not.toEqual([]));
  slow.resolve();
  await Promise.all(taps);
  expect(stored).toEqual(statuses);

  cutNetwork();
  await Promise.all(["21", "22", "23"].map((tooth) => db.putTooth("p1", tooth, { status: "ok" })));
  // All three writes change the same stored list. If two read it at the same time, one tooth would
  // be missing here.
  expect((await db.getTeeth("p1")).map(({ tooth }) => tooth)).toEqual(["11", "21", "22", "23"]);
  expect((await queueList(scope)).map(({ write }) => write.args[1])).toEqual(["21", "22", "23"]);
});

test("a request that hangs blocks the next write only for a while, and is sent again with the same reference", async () => {
  // The first note request never gets an answer, and its repetition does.
  server.answers["POST /patients/p1/annotations"] = ({ before }) =>
    before ? Response.json({ id: "n1" }) : new Promise(() => {});
  const first = db.addAnnotation("p1", "first");
  const second = db.updatePatient("p1", { fullName: "Sara" });
  // The change of the patient has begun too, but isn't sent while the note is under way.
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  expect((await passTime(first)).id).toMatch(/^pending:/);
  await passTime(second);
  await restoreNetwork();
  expect(writes().map(pathOf)).toEqual([
    "POST /patients/p1/annotations",
    "POST /patients/p1/annotations",
    "PATCH /patients/p1",
  ]);
  // The bodies are compared whole, so neither the text nor the reference may change between the
  // attempts.
  const [tried, repeated] = writes().map(bodyOf);
  expect(tried.clientRef).toBeTruthy();
  expect(repeated).toEqual(tried);
});

/**
 * Used by a test further up as well, which works because tests run only after the whole module has
 * been evaluated.
 */
const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
const payment = { kind: "payment", amountIqd: 5000, method: "cash", payer: "", recipient: "" } as const;

test.each([
  ["a patient", () => addPatientDurable(db, newPatient), "POST /patients"],
  ["a stock use", () => reportInventoryUsageDurable(db, { itemId: "i1", units: 1 }), "POST /inventory/usage"],
  ["a message", () => addCommsDurable(db, { body: "Hello" }), "POST /comms"],
  ["a payment", () => createInvoicePayment("p1", "v1", payment), "POST /patients/p1/invoices/v1/payments"],
  ["a note", () => db.addAnnotation("p1", "Hello"), "POST /patients/p1/annotations"],
  ["a treatment", () => db.addMxItem("v1", "drug", { name: "X" }), "POST /visits/v1/mx"],
])(
  "%s that is sent again is made once, and one that is saved twice is made twice",
  async (_what, save, path) => {
    // The first two attempts get no answer: the one on saving and the one after the first restored
    // network. The third, after the second, succeeds.
    server.answers[path] = ({ before }) =>
      before < 2 ? noAnswer({} as never) : Response.json({ id: "1", payment: {} });
    await save();
    await restoreNetwork();
    await restoreNetwork();
    await save();
    const references = writes().map((sent) => bodyOf(sent).clientRef);
    // Three attempts for the first save and one for the second. The set reduces the three to one
    // reference, so the clinic can tell that they are the same.
    expect(references).toHaveLength(4);
    expect(new Set(references.slice(0, 3))).toHaveLength(1);
    expect(references[3]).not.toBe(references[0]);
  },
);

// Even a 200 counts as failed when its answer holds no payment. Where the clinic gives a reason,
// it is passed on in place of "failed".
test.each([
  [refuse(500), { error: "failed", httpStatus: 500 }],
  [refuse(200), { error: "failed", httpStatus: 200 }],
  [refuse(400, { error: "Too much", detail: "5" }), { error: "Too much", detail: "5", httpStatus: 400 }],
])("a payment that was answered, but not recorded, says why and doesn't wait (%#)", async (answer, why) => {
  server.answers["POST /patients/p1/invoices/v1/payments"] = answer;
  expect(await passTime(createInvoicePayment("p1", "v1", payment))).toEqual({ ok: false, ...why });
  expect(await queued()).toBe(0);
});

test("a waiting payment shows on the invoice, but not one that could not be stored", async () => {
  const invoice = { visitId: "v1", totalIqd: 20_000, paidIqd: 0, remainingIqd: 20_000, payments: [] };
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoice] });
  // Stores a copy of the invoice, which is read again without a network below.
  await fetchPatientInvoices("p1");
  cutNetwork();
  // Only adding to a store fails, as on a full device. Reading still works, so the invoice can be
  // shown.
  const add = vi.spyOn(IDBObjectStore.prototype, "add").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  const unrecorded = await createInvoicePayment("p1", "v1", payment);
  expect(unrecorded).toEqual({
    ok: false,
    error: expect.stringContaining("could not durably record"),
    messageAr: expect.stringContaining("لم يُسجَّل"),
    messageEn: expect.stringContaining("was not recorded"),
    isUnsent: true,
  });
  // Nothing is paid: a payment that the queue didn't take must not look as if it had been
  // received.
  expect(await fetchPatientInvoices("p1")).toMatchObject([{ paidIqd: 0 }]);

  add.mockRestore();
  expect(await createInvoicePayment("p1", "v1", payment)).toMatchObject({ ok: true });
  // The waiting 5,000 is added on reading: 0 + 5,000 are paid, and 20,000 − 5,000 = 15,000 remain.
  expect(await fetchPatientInvoices("p1")).toMatchObject([{ paidIqd: 5000, remainingIqd: 15_000 }]);
});

/** Lets time pass until it is done. What it needs of the device in between takes real time. */
function passTime<Answer>(write: Promise<Answer>): Promise<Answer> {
  // Runs beside the caller in larger steps. It handles a failure for itself, so the caller still
  // gets the error from the returned promise.
  void isTaken(write, 250);
  return write;
}

/** Whether the write succeeds. */
async function isTaken(write: Promise<unknown>, stepMs = 10): Promise<boolean> {
  // Undefined means that the write is still under way, which false can't express.
  let outcome: boolean | undefined;
  write.then(
    () => (outcome = true),
    () => (outcome = false),
  );
  // Moves the clock in small steps until the write settles. Awaiting each step also lets work that
  // doesn't depend on timers go on in between.
  while (outcome === undefined) await vi.advanceTimersByTimeAsync(stepMs);
  return outcome;
}
