// What the clinic has taken is in the device's copies, when the network is lost before anything is read again.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { approveRequestDurable, markArrivedDurable } from "../../clinic-data/durable-writes.ts";
import { createInvoicePayment, fetchPatientInvoices } from "../../clinic-data/invoices.ts";
import { cutNetwork, joinNetwork, openPage, restoreNetwork, server } from "../clinic-fixture.ts";
import { cacheGet, cachePut } from "../device/stored-cache.ts";
import { currentScope } from "../scope.ts";
import { copiesAreChanged, keepTaken } from "./taken-writes.ts";

/**
 * Runs reads and writes of the data source against the fixture's server and checks what the copies
 * on the device hold once the network is gone. A table of cases names what the server answers, a
 * read, a write and the records expected afterwards. One parametrized test takes each case through
 * the same steps: read to make the copies, write, wait for the copies, cut the network, read
 * again. The remaining tests check the order of the stores' changes, the times that decide whether
 * a copy already has a write, and a read that overlaps a write.
 */
const db = getClinicData();

beforeEach(async () => {
  await openPage();
});

// One test below fakes the date. Restoring it here works even when that test fails halfway.
afterEach(() => vi.useRealTimers());

/**
 * Keys are method and path. Each call builds a new Response, because a body can be read only once.
 * Answers given earlier under other keys stay, so those of a write can be added to those of the
 * reads.
 */
const answers = (all: Record<string, unknown>) => {
  for (const [path, answer] of Object.entries(all)) server.answers[path] = () => Response.json(answer);
};

const DAYS = { from: "2025-03-09T21:00:00.000Z", to: "2025-03-10T21:00:00.000Z" };
/**
 * Begins where DAYS ends, so the two ranges don't overlap. `booking`, on March 10 at 08:00 UTC,
 * falls into the first and `moved`, a day later, into the second.
 */
const NEXT_DAYS = { from: DAYS.to, to: "2025-03-12T21:00:00.000Z" };
const daysPath = (days: typeof DAYS) => `GET /reservations?${new URLSearchParams(days)}`;
const booking = { id: "b1", name: "سارة", status: "booked", slotStart: "2025-03-10T08:00:00.000Z" };
const moved = { ...booking, slotStart: "2025-03-11T08:00:00.000Z" };
const readBook = async () => [await db.listReservations(DAYS), await db.listReservations(NEXT_DAYS)];
const book = (first: object[], next: object[]) => ({ [daysPath(DAYS)]: first, [daysPath(NEXT_DAYS)]: next });

const visit = { id: "v1", patientId: "p1", notes: "", createdAt: "2025-03-01T08:00:00.000Z" };
/**
 * In thousands, while invoices count single units: the line with `costIqd` 3000 in the arrival
 * case below is expected here as `cost` 3.
 */
const gel = { id: "gel", visitId: "v1", kind: "drug", name: "Gel", cost: 3 };
const marked = { at: "2025-03-10T08:00:00.000Z", by: "sara", status: "ok", condition: null, note: "" };
const tooth = { tooth: "11", ...marked, history: [{ ...marked, procedureStatus: null }] };
const invoice = {
  visitId: "v1",
  totalIqd: 20_000,
  paidIqd: 0,
  remainingIqd: 20_000,
  lines: [],
  payments: [],
};
/**
 * The charges are compared as entries because `toMatchObject` lets an object have more properties
 * than expected: `{}` would match even if v1 were still there. An array must have the expected
 * length, so `[]` proves that nothing is left.
 */
const readBills = async () => [
  await db.getVisits("p1"),
  Object.entries(await db.getMx("p1")),
  await fetchPatientInvoices("p1"),
];
const bills = (visits: object[], mx: object, invoices: object[]) => ({
  "GET /patients/p1/visits": visits,
  "GET /patients/p1/mx": mx,
  "GET /patients/p1/invoices": { invoices },
});
/**
 * What `readBills` is to give for a visit without charges, in its order: visits, charges by visit,
 * invoices.
 */
const unbilled = [[visit], [["v1", { procedures: [], drugs: [] }]], [{ visitId: "v1", totalIqd: 0 }]];

const payment = { id: "pay", visitId: "v1", patientId: "p1", kind: "payment", amountIqd: 5000 };

type Case = {
  /** What the clinic answers to the reads, and then to the write. */
  before: Record<string, unknown>;
  /**
   * Called twice: first with the network, to make the copies, and then without it, to see what
   * they hold.
   */
  read: () => Promise<unknown>;
  write: () => Promise<unknown>;
  answer: Record<string, unknown>;
  /**
   * Compared with `toMatchObject`: properties may be left out, but every array must have exactly
   * the length given here.
   */
  shown: unknown;
  /**
   * The case then runs a second time, with the write made while the network is cut and sent after
   * it returns.
   */
  mayWait?: true;
};

/** Nobody can bill the empty visit in the patient's file any more. */
const goneWith = (what: string, write: Case["write"], answer: Case["answer"]): Record<string, Case> => ({
  [`the visit of ${what}`]: {
    before: bills([visit], { v1: { procedures: [], drugs: [] } }, [invoice]),
    read: readBills,
    ...{ write, answer, shown: [[], [], []] },
  },
});

const saraNamed = (fullName: string) => ({
  ...{ id: "p1", fullName, fullNameAr: "", mobilePhone: "" },
  createdAt: "2025-03-01",
});

const CASES: Record<string, Case> = {
  "a corrected name, as the clinic writes it": {
    before: {
      "GET /patients/p1": { id: "p1", fullName: "Sara", age: 30 },
      "GET /patients": [{ id: "p1", age: 30 }],
    },
    read: async () => [await db.getPatient("p1"), await db.listPatients()],
    // The answer has neither the stray spaces nor the age. The expected copies have the clinic's
    // spelling and still the age of 30, so the answer must be merged into the copy and not replace
    // it.
    write: () => db.updatePatient("p1", { fullName: " Sara  Ali " }),
    answer: { "PATCH /patients/p1": { id: "p1", fullName: "Sara Ali" } },
    shown: [{ id: "p1", fullName: "Sara Ali", age: 30 }, [{ id: "p1", fullName: "Sara Ali", age: 30 }]],
    mayWait: true,
  },
  "a corrected name, in the searches that find it and no longer in the others": {
    before: {
      "GET /patients?q=sara": [saraNamed("Sara")],
      "GET /patients?q=ali": [
        { id: "p2", fullName: "Ali", fullNameAr: "", mobilePhone: "", createdAt: "2025-03-02" },
      ],
    },
    read: async () => [await db.listPatients("sara"), await db.listPatients("ali")],
    // "Zahra Ali" no longer contains "sara" but now contains "ali", so the patient has to leave
    // the first list and join the second, which never had this record.
    write: () => db.updatePatient("p1", { fullName: "Zahra Ali" }),
    answer: { "PATCH /patients/p1": saraNamed("Zahra Ali") },
    shown: [[], [{ id: "p2" }, saraNamed("Zahra Ali")]],
  },
  "an allergy": {
    before: { "GET /patients/p1/baseline": { patientId: "p1", drugAllergy: "" } },
    read: () => db.getBaseline("p1"),
    write: () => db.updateBaseline("p1", { drugAllergy: "Latex" }),
    answer: { "PATCH /patients/p1/baseline": { patientId: "p1", drugAllergy: "Latex" } },
    shown: { patientId: "p1", drugAllergy: "Latex" },
  },
  "a new booking": {
    before: book([], []),
    read: readBook,
    // The empty argument is enough, as the expected booking comes from the answer alone.
    write: () => db.addReservation({} as Parameters<typeof db.addReservation>[0]),
    answer: { "POST /reservations": booking },
    shown: [[booking], []],
  },
  "a booking that was moved to other days": {
    before: book([booking], []),
    read: readBook,
    write: () => db.updateReservation("b1", { slotStart: moved.slotStart }),
    answer: { "PATCH /reservations/b1": moved },
    shown: [[], [moved]],
  },
  "an arrival": {
    before: book([booking], []),
    read: readBook,
    write: () => markArrivedDurable(db, "b1"),
    answer: {
      "POST /reservations/b1/arrive": { reservation: { ...booking, status: "arrived", patientId: "p1" } },
    },
    shown: [[{ ...booking, status: "arrived", patientId: "p1" }], []],
    mayWait: true,
  },
  "the visit that an arrival has opened": {
    before: bills([], {}, []),
    read: readBills,
    // The answer brings a visit but no invoice. The empty charges and the invoice of 0 must
    // therefore be made from the visit itself.
    write: () => markArrivedDurable(db, "b1"),
    answer: { "POST /reservations/b1/arrive": { reservation: { ...booking, status: "arrived" }, visit } },
    shown: unbilled,
    mayWait: true,
  },
  "what a dentist had billed before the patient’s arrival was pressed": {
    before: bills([visit], { v1: { procedures: [], drugs: [] } }, [{ ...invoice, totalIqd: 0 }]),
    read: readBills,
    // Here the answer brings an invoice too. Its line has to appear in two copies: among the
    // charges as a drug, and in the invoice, whose total goes from 0 to 20,000.
    write: () => markArrivedDurable(db, "b1"),
    answer: {
      "POST /reservations/b1/arrive": {
        ...{ reservation: { ...booking, status: "arrived" }, visit: { ...visit, visitDate: "2025-03-01" } },
        invoice: { ...invoice, lines: [{ id: "gel", kind: "drug", name: "Gel", costIqd: 3000 }] },
      },
    },
    shown: [
      [{ ...visit, visitDate: "2025-03-01" }],
      [["v1", { procedures: [], drugs: [gel] }]],
      [{ totalIqd: 20_000, lines: [{ id: "gel" }] }],
    ],
    mayWait: true,
  },
  "a new visit": {
    before: bills([], {}, []),
    read: readBills,
    write: () => db.addVisit("p1", {} as Parameters<typeof db.addVisit>[1]),
    answer: { "POST /patients/p1/visits": visit },
    shown: unbilled,
  },
  "a deleted visit, which nobody owes any more": {
    before: bills([visit], { v1: { procedures: [], drugs: [gel] } }, [invoice]),
    read: readBills,
    // Neither the argument nor the answer names the patient, so the three copies of p1 have to be
    // found by the visit's id.
    write: () => db.removeVisit("v1"),
    answer: { "DELETE /visits/v1": { ok: true } },
    shown: [[], [], []],
  },
  ...goneWith("an arrival that was taken back", () => db.markUnarrived("b1"), {
    "POST /reservations/b1/unarrive": { status: "booked", archivedVisitId: "v1" },
  }),
  ...goneWith("a canceled arrival", () => db.updateReservation("b1", { status: "canceled" }), {
    "PATCH /reservations/b1": { ...booking, status: "canceled", archivedVisitId: "v1" },
  }),
  ...goneWith("a booking that got another patient’s file", () => db.linkChart("b1", { patientId: "p2" }), {
    "POST /reservations/b1/link-chart": { patient: { id: "p2", fullName: "Huda" }, archivedVisitId: "v1" },
  }),
  "an approved request": {
    before: { "GET /reservations?status=requested": [{ ...booking, status: "requested" }], ...book([], []) },
    // Three lists in the order of `shown`: the requests, then the two ranges of days. Approval
    // takes the booking out of the first and puts it into the second.
    read: async () => [await db.listReservations({ status: "requested" }), ...(await readBook())],
    write: () => approveRequestDurable("b1"),
    answer: { "POST /reservations/b1/approve": { reservation: booking } },
    shown: [[], [booking], []],
    mayWait: true,
  },
  "the text of a visit": {
    before: { "GET /patients/p1/visits": [visit] },
    read: () => db.getVisits("p1"),
    write: () => db.updateVisit("v1", { notes: "Healed" }),
    answer: { "PATCH /visits/v1": { ...visit, notes: "Healed" } },
    shown: [{ ...visit, notes: "Healed" }],
  },
  "a tooth, and one entry in its history": {
    before: { "GET /patients/p1/teeth": { teeth: [] } },
    read: () => db.getTeeth("p1"),
    // The single `expect.anything()` requires a history of exactly one entry, so an answer that
    // was applied twice would fail.
    write: () => db.putTooth("p1", "11", { status: "ok" }),
    answer: { "PUT /patients/p1/teeth/11": tooth },
    shown: [{ ...tooth, history: [expect.anything()] }],
    mayWait: true,
  },
  "stock that was taken, and the report of it": {
    before: {
      "GET /inventory": { items: [{ id: "gloves", quantity: 14 }] },
      "GET /inventory/usage": { events: [{ id: "use" }, { id: "other" }] },
    },
    read: async () => [await db.listInventoryItems(), await db.listInventoryUsage()],
    // The quantity goes from 14 to the answer's `remaining` of 1. The decided event leaves the
    // report and the other one stays.
    write: () => db.decideInventoryUsage("use", "confirm"),
    answer: { "PATCH /inventory/usage/use": { event: { id: "use", itemId: "gloves" }, remaining: 1 } },
    shown: [[{ id: "gloves", quantity: 1 }], [{ id: "other" }]],
  },
  "a new kind of stock": {
    before: { "GET /inventory": { items: [{ id: "gloves" }] } },
    read: () => db.listInventoryItems(),
    write: () => db.addInventoryItem({ name: "Masks" } as Parameters<typeof db.addInventoryItem>[0]),
    answer: { "POST /inventory": { id: "masks" } },
    shown: [{ id: "gloves" }, { id: "masks" }],
  },
  "a shared card, and one that was dismissed": {
    before: { "GET /highlights": [{ id: "crown", visibility: "private" }, { id: "done" }] },
    read: () => db.getHighlights(),
    // Two writes to one list. That only the card "crown" is left proves that the dismissed one is
    // gone, since the length must match.
    write: async () => [
      await db.setHighlightVisibility("crown", "shared"),
      await db.dismissHighlight("done"),
    ],
    answer: {
      "PATCH /highlights/crown": { id: "crown", visibility: "shared" },
      "POST /highlights/done/dismiss": { id: "done" },
    },
    shown: [{ id: "crown", visibility: "shared" }],
  },
  "an old message that was settled, only among the old ones": {
    before: { "GET /comms": [{ id: "new" }], "GET /comms?before=T": [{ id: "old", resolved: false }] },
    read: async () => [await db.getComms(), await db.getOlderComms("T")],
    // Both lists are copies of messages. The settled one must change where it already is and must
    // not be added to the recent ones.
    write: () => db.resolveComms("old"),
    answer: { "PATCH /comms/old": { id: "old", resolved: true } },
    shown: [[{ id: "new" }], [{ id: "old", resolved: true }]],
  },
  "a patient's question that was closed": {
    before: {
      "GET /queries": [{ id: "q1", status: "open" }],
      "GET /patients/p1/queries?limit=500": [{ id: "q1", status: "open" }],
    },
    read: async () => [await db.getAllPatientQueries(), await db.getPatientQueries("p1")],
    write: () => db.setQueryStatus("q1", "closed"),
    answer: { "PATCH /queries/q1": { id: "q1", status: "closed" } },
    shown: [[{ id: "q1", status: "closed" }], [{ id: "q1", status: "closed" }]],
  },
  "a charge": {
    before: { "GET /patients/p1/mx": { v1: { procedures: [], drugs: [] } } },
    read: () => db.getMx("p1"),
    write: () => db.addMxItem("v1", "drug", { name: "gel", cost: 3 }),
    answer: { "POST /visits/v1/mx": gel },
    shown: { v1: { procedures: [], drugs: [gel] } },
    mayWait: true,
  },
  "a payment": {
    before: { "GET /patients/p1/invoices": { invoices: [invoice] } },
    read: () => fetchPatientInvoices("p1"),
    write: () =>
      createInvoicePayment("p1", "v1", {
        ...payment,
        kind: "payment",
        method: "cash",
        payer: "",
        recipient: "",
      }),
    answer: { "POST /patients/p1/invoices/v1/payments": { payment } },
    shown: [{ paidIqd: 5000, payments: [payment] }],
    mayWait: true,
  },
};

/**
 * A case with `mayWait` gives two rows and any other gives one: "an arrival" runs both ways, "an
 * allergy" only as saved at once.
 */
const WAYS = Object.entries(CASES).flatMap(([what, each]) =>
  (each.mayWait ? ["saved at once", "that waited"] : ["saved at once"]).map((how) => ({ what, each, how })),
);

test.each(WAYS)("$what, $how, shows when the network is lost right after it", async ({ each, how }) => {
  answers(each.before);
  await each.read();
  // A write that is to wait must find no network, and its answer is given only later. One that is
  // sent at once needs its answer beforehand.
  if (how === "that waited") cutNetwork();
  else answers(each.answer);
  // With the network cut, this has to resolve without an answer, since the network returns only
  // afterwards.
  await each.write();
  if (how === "that waited") {
    answers(each.answer);
    expect(await restoreNetwork()).toBe(true);
  }
  // Waits its turn behind the changes already under way. Without it, the last read could come
  // before the copy was changed.
  await copiesAreChanged();
  // The server would still answer reads with the records from `before`, so only a read without it
  // shows what the device has.
  cutNetwork();
  expect(await each.read()).toMatchObject(each.shown as object);
  joinNetwork();
});

test("a write leaves the queue only when the copies have it, as the page may be closed in between", async () => {
  answers({ "GET /patients/p1": { id: "p1", fullName: "Sara" }, "PATCH /patients/p1": { id: "p1" } });
  await db.getPatient("p1");
  const scope = currentScope();
  // The copy may be stored after the read has resolved. The spies must start later than that, or
  // its `put` would be counted as well.
  await expect.poll(() => scope && cacheGet(scope, "getPatient", "getPatient|p1")).toBeTruthy();
  // Spying on the prototype catches every object store, and the `this` of each call tells which
  // one it was.
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  const remove = vi.spyOn(IDBObjectStore.prototype, "delete");
  await db.updatePatient("p1", { fullName: "Sara Ali" });
  await copiesAreChanged();
  const storesOf = (spy: typeof put | typeof remove) =>
    spy.mock.contexts.map((store) => (store as IDBObjectStore).name);
  // Exactly one copy is written and one entry is removed from the queue.
  expect([storesOf(put), storesOf(remove)]).toEqual([["cache"], ["queue"]]);
  expect(put).toHaveBeenCalledBefore(remove);
  vi.restoreAllMocks();
});

test("a copy that was read after the clinic's answer has the write already, and what a colleague changed since", async () => {
  // Only the date stands still, so real timers go on working. The time of 5000 matters: a copy's
  // time beyond it counts as being in the future.
  vi.useFakeTimers({ toFake: ["Date"], now: 5000 });
  const scope = currentScope();
  if (!scope) throw new Error("nobody is here");
  // Stores the same copy anew with the given time and then applies a write taken at 4000. At 4001
  // the copy is later and stays. At 3999 it is older and gets the write. At 9000 it lies beyond
  // 5000, so it isn't trusted as later and gets the write too.
  const nameAfter = async (readAt: number) => {
    await cachePut(scope, "getPatient", "getPatient|p1", { fullName: "a colleague's" }, readAt);
    const write = { op: "updatePatient", args: ["p1", { fullName: "mine" }], createdAt: 3000, label: "" };
    await keepTaken(scope, [{ ...write, taken: { answer: { fullName: "mine" }, at: 4000 } }]);
    return (await cacheGet(scope, "getPatient", "getPatient|p1"))?.value;
  };
  expect(await nameAfter(4001)).toEqual({ fullName: "a colleague's" });
  expect(await nameAfter(3999)).toEqual({ fullName: "mine" });
  // The device's clock was set back.
  expect(await nameAfter(9000)).toEqual({ fullName: "mine" });
});

test.each([
  ["into the copy", true],
  ["when it is the first", false],
])("a read that was under way brings nothing old back %s", async (_, hasCopy) => {
  const named = (fullName: string) => Response.json({ id: "p1", fullName });
  server.answers["GET /patients/p1"] = () => named("Sara");
  if (hasCopy) await db.getPatient("p1");
  // Holds the second read open until the write is through.
  const slow = Promise.withResolvers<Response>();
  server.answers["GET /patients/p1"] = () => slow.promise;
  // Noted before the read, so that the poll below can tell when its request has reached the server
  // and the write surely comes second.
  const asked = server.log.length;
  const read = db.getPatient("p1");
  await expect.poll(() => server.log.length).toBe(asked + 1);
  // Lets the clock move on, so that the write gets a later time than the start of the read.
  await new Promise((done) => setTimeout(done, 2));
  await db.updatePatient("p1", { fullName: "Sara Ali" });
  await copiesAreChanged();
  // The old name arrives after the write was taken. Changes are numbered for this: `keepMissed`
  // applies to the new copy those with a higher number than was noted when the read began.
  slow.resolve(named("Sara"));
  await read;
  // From here on the poll can only get the copy. A read that fails because there is none yet
  // becomes null, and the poll tries again.
  cutNetwork();
  // The copy is made after the answer.
  await expect.poll(() => db.getPatient("p1").catch(() => null)).toMatchObject({ fullName: "Sara Ali" });
  joinNetwork();
});
