// Without a network the bookings of some days come from copies of other spans of time.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WantedBookings } from "../../api/clinic/bookings.ts";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { markArrivedDurable } from "../../clinic-data/durable-writes.ts";
import type { Reservation } from "../../records/bookings.ts";
import { reservationsWindow } from "../../tables/reservations-window.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../clinic-fixture.ts";
import { NEWEST_PATIENTS, READ_POLICY } from "../read-policy.ts";
import { drainNow } from "../writes/drain.ts";
import { changeCopy } from "../writes/taken-writes.ts";
import { sampleReadSignals } from "./read-signals.ts";

const DAY_MS = 86_400_000;
const db = getClinicData();
/** The clinic's bookings: the time of each by its id. */
let booked: Record<string, string> = {};
/**
 * The other ids have no patient here, so their rows are sent without a `patientId`.
 */
const whose: Record<string, string> = { a: "p1", b: "p2" };

const keyOf = (wanted: WantedBookings) => READ_POLICY.listReservations?.(wanted) ?? "";

/**
 * All times in these tests have this one format in UTC, so comparing them as text, as the fake
 * server does, orders them by time.
 */
const on = (day: string) => `${day}T00:00:00.000Z`;

/** Reads the bookings from the first day up to the second one, and returns their ids. */
async function read(from: string, to: string, shown: (booking: Reservation) => string = ({ id }) => id) {
  const range = { from: on(from), to: on(to) };
  const query = new URLSearchParams(range);
  // The rows are worked out when the request comes, from `booked` as it is then. A later change to
  // `booked` reaches the device only through another read, which is how the tests make older and
  // newer copies differ.
  server.answers[`GET /reservations?${query}`] = () => {
    const byTime = Object.entries(booked).sort(([, one], [, other]) => (one < other ? -1 : 1));
    const rows = byTime.map(([id, slotStart]) => ({ id, slotStart, status: "booked", patientId: whose[id] }));
    // The first day belongs to the span and the end does not, so spans that meet at a midnight
    // share no booking.
    return Response.json(rows.filter(({ slotStart }) => range.from <= slotStart && slotStart < range.to));
  };
  return (await db.listReservations(range)).map(shown).join(" ");
}

// Tests change `booked` or replace it, so each one starts from a new object.
beforeEach(async () => {
  await openPage();
  booked = {
    mon: "2025-03-10T09:00:00.000Z",
    tue: "2025-03-11T09:00:00.000Z",
    thu: "2025-03-13T09:00:00.000Z",
  };
});

afterEach(() => vi.useRealTimers());

/** Such a read, and of which days the answer knows nothing. */
async function readPart(from: string, to: string) {
  // The signals are looked at only after the answer has come, since the read is still under way
  // when this returns. `missing` stays undefined when the whole span is known.
  const [answer, signals] = sampleReadSignals(() => read(from, to));
  const shown = await answer;
  const missing = signals.missing?.map((part) => `${part.from.slice(0, 10)}–${part.to.slice(0, 10)}`);
  return { shown, missing };
}

// The first copy has the 1st to the 20th without `late`, the second only the 11th to the 13th with
// it. For the 10th to the 12th, `mon` can come only from the older copy and `late` only from the
// newer one, so the two have to be combined.
test("any copy that covers the days answers, the newest first, and shows who has arrived", async () => {
  await read("2025-03-01", "2025-03-20");
  booked.late = "2025-03-11T18:00:00.000Z";
  await read("2025-03-11", "2025-03-13");
  cutNetwork();
  expect(await read("2025-03-10", "2025-03-12")).toBe("mon tue late");
  expect(await read("2025-03-11", "2025-03-12")).toBe("tue late");

  await markArrivedDurable(db, "tue");
  const status = ({ id, status }: Reservation) => `${id}: ${status}`;
  expect(await read("2025-03-11", "2025-03-12", status)).toBe("tue: arrived late: booked");

  // The server answers reads but takes no writes.
  server.answers["POST /reservations/tue/arrive"] = noAnswer;
  // The fake server still says `booked` for `tue`. The expected `arrived` comes from the waiting
  // write, which is laid over the fresh answer.
  joinNetwork();
  expect(await read("2025-03-11", "2025-03-14", status)).toBe("tue: arrived late: booked thu: booked");
  cutNetwork();
  // `askServer` returns the answer without waiting until it is stored, so the copy may come a
  // moment later.
  await expect
    .poll(() => read("2025-03-11", "2025-03-14", status))
    .toBe("tue: arrived late: booked thu: booked");
});

test.each([
  ["comes on Thursday", undefined, "2025-03-13T10:00:00.000Z", { tuesday: "", thursday: "thu tue" }],
  ["came then", "2025-03-11T09:00:00.000Z", "2025-03-11T09:00:00.000Z", { tuesday: "tue", thursday: "thu" }],
])(
  "without a network too, whoever was booked for Tuesday and %s is on the lists of the day on which they came",
  async (_when, cameAt, pressedAt, lists) => {
    // Only the date is faked, so the timers behind requests and storage keep running. The time is
    // Thursday at 10:00, which is the `pressedAt` expected in the first case.
    vi.useFakeTimers({ now: Date.parse("2025-03-13T10:00:00.000Z"), toFake: ["Date"] });
    await read("2025-03-08", "2025-03-20");
    const booking = { id: "tue", slotStart: booked.tue, status: "booked" } as Reservation;
    cutNetwork();
    await markArrivedDurable(db, "tue", { booking, cameAt });
    // Without `cameAt` the arrival counts as now: `tue` leaves Tuesday and follows `thu`, which is
    // at 09:00, on Thursday. With Tuesday's time it stays where it was booked.
    const tuesday = await read("2025-03-11", "2025-03-12");
    expect({ tuesday, thursday: await read("2025-03-13", "2025-03-14") }).toEqual(lists);
    // A day passes before the write is sent. Its body must still carry the time of the arrival and
    // not that of the sending.
    vi.setSystemTime(Date.parse("2025-03-14T08:00:00.000Z"));
    expect(await restoreNetwork()).toBe(true);
    expect(writes().map((sent) => bodyOf(sent).pressedAt)).toEqual([pressedAt]);
  },
);

test("after the device's clock was set back, what was read before that counts as the oldest", async () => {
  const now = Date.now();
  // These first copies get a time two days ahead. After the clock goes back, the later reads have
  // lower times although they are newer, so the greatest time alone would pick the wrong copy.
  vi.useFakeTimers({ toFake: ["Date"], now: now + 2 * DAY_MS });
  await read("2025-03-01", "2025-03-20");
  await db.listPatients();
  vi.setSystemTime(now);
  booked.tue = "2025-03-11T18:00:00.000Z";
  await read("2025-03-11", "2025-03-13");
  server.answers[`GET /patients?limit=${NEWEST_PATIENTS}`] = () => Response.json([{ id: "new" }]);
  await db.listPatients("", undefined, NEWEST_PATIENTS);
  cutNetwork();
  const start = ({ slotStart }: Reservation) => slotStart;
  expect(await read("2025-03-10", "2025-03-12", start)).toBe(`${booked.mon} ${booked.tue}`);
  // The whole list and the newest 100 have separate keys. The whole list was read under the wrong
  // clock, so the later copy of the newest patients answers for it.
  expect(await db.listPatients()).toMatchObject([{ id: "new" }]);
});

test("copies that follow each other answer together, each booking once", async () => {
  await read("2025-03-10", "2025-03-12");
  // `tue` moves from the first span into the second between the two reads, so both copies hold it.
  // The joined answer must show it once.
  booked.tue = "2025-03-12T09:00:00.000Z";
  await read("2025-03-12", "2025-03-20");
  cutNetwork();
  expect(await read("2025-03-10", "2025-03-14")).toBe("mon tue thu");
});

test("of some days the device tells what it knows, and of which days it knows nothing", async () => {
  await read("2025-03-10", "2025-03-11");
  await read("2025-03-12", "2025-03-14");
  cutNetwork();
  // `tue` is on the 11th, which no copy covers, so it is not shown and its day is reported as
  // missing. The copies cover the 10th and then the 12th and 13th, which leaves three gaps.
  expect(await readPart("2025-03-09", "2025-03-20")).toEqual({
    shown: "mon thu",
    missing: ["2025-03-09–2025-03-10", "2025-03-11–2025-03-12", "2025-03-14–2025-03-20"],
  });
  expect(await readPart("2025-03-12", "2025-03-14")).toEqual({ shown: "thu", missing: undefined });
  // The copy before this span ends on the 14th, exclusive, so it knows none of these days. The
  // read fails instead of returning an empty list, which a screen would show as days without
  // bookings.
  await expect(read("2025-03-14", "2025-03-20")).rejects.toThrow(/unknown, not empty/);
});

test("a part doesn't end the wait for a slow answer, but is better than none", async () => {
  await read("2025-03-10", "2025-03-12");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const slow = Promise.withResolvers<void>();
  const wanted = { from: on("2025-03-10"), to: on("2025-03-14") };
  const path = `GET /reservations?${new URLSearchParams(wanted)}`;
  server.answers[path] = async () => {
    await slow.promise;
    return Response.json([{ id: "whole", slotStart: booked.thu }]);
  };
  const answer = db.listReservations(wanted);
  // The clock may move only once the request is out. Otherwise the 20 seconds could pass before
  // the wait for the answer has begun.
  await expect.poll(() => server.log.map(pathOf)).toContain(path);
  await vi.advanceTimersByTimeAsync(20_000);
  slow.resolve();
  // The device had `mon` and `tue` for the first two days all along. Getting `whole` shows that
  // the read held out for the server.
  expect(await answer).toMatchObject([{ id: "whole" }]);
  vi.useRealTimers();

  const more = { ...wanted, to: on("2025-03-20") };
  server.answers[`GET /reservations?${new URLSearchParams(more)}`] = noAnswer;
  // The copy just read covers the 10th to the 14th and is newer than the one with `mon` and `tue`,
  // so for those days it alone counts. The days after it are unknown, and the part is served
  // because the server gives no answer.
  expect(await db.listReservations(more)).toMatchObject([{ id: "whole" }]);
});

test("a patient's bookings come from their own copy or from one of all bookings, and show who has arrived", async () => {
  const all = [
    { id: "a", patientId: "p1", slotStart: booked.mon, status: "booked" },
    { id: "b", patientId: "p2", slotStart: booked.tue, status: "booked" },
  ];
  const shown = async (patientId: string) =>
    (await db.listReservations({ patientId })).map(({ id, status }) => `${id}: ${status}`);
  server.answers["GET /reservations?patientId=p1"] = () => Response.json([all[0]]);
  expect(await shown("p1")).toEqual(["a: booked"]);
  booked = { a: on("2025-03-10"), b: on("2025-03-11") };
  await read("2025-03-01", "2025-03-20");
  cutNetwork();
  await markArrivedDurable(db, "a");
  expect(await shown("p1")).toEqual(["a: arrived"]);
  // The copy of the 1st to the 20th does hold `b`, but it can't tell whether `p2` has bookings
  // outside that span. Only a copy of all bookings, read below without a span, can answer for a
  // patient who has no copy.
  await expect(shown("p2")).rejects.toThrow(/unknown, not empty/);

  joinNetwork();
  server.answers["GET /reservations"] = () => Response.json(all);
  await db.listReservations();
  cutNetwork();
  expect(await shown("p2")).toEqual(["b: booked"]);
});

test("the requests that wait come from their own copy, which is nobody else's, and none comes back that was answered", async () => {
  const asked = { id: "a", patientId: "p1", slotStart: "2027-03-10T09:00:00.000Z", status: "requested" };
  server.answers["GET /reservations?status=requested"] = () => Response.json([asked, { ...asked, id: "b" }]);
  const requests = async () => (await db.listReservations({ status: "requested" })).map(({ id }) => id);
  expect(await requests()).toEqual(["a", "b"]);
  cutNetwork();
  expect(await requests()).toEqual(["a", "b"]);
  // The row stays in the copy with its new status. It is missing from the next answer because the
  // status is checked again when the copy is read.
  await changeCopy<Reservation[]>(keyOf({ status: "requested" }), (rows) =>
    rows.map((row) => (row.id === "a" ? { ...row, status: "booked" } : row)),
  );
  expect(await requests()).toEqual(["b"]);
  // The copy holds a booking of `p1`, but only as a request. Neither the patient's list nor the
  // list of all bookings may be made from it, as both would look complete.
  await expect(db.listReservations({ patientId: "p1" })).rejects.toThrow(/unknown, not empty/);
  await expect(db.listReservations()).rejects.toThrow(/unknown, not empty/);
});

test("an arrival that waited stays when an answer from before it comes after it was sent", async () => {
  const statuses = async () => (await db.listReservations()).map(({ status }) => status);
  let status = "booked";
  server.answers["GET /reservations"] = () => Response.json([{ id: "tue", slotStart: booked.tue, status }]);
  await db.listReservations();
  cutNetwork();
  await markArrivedDurable(db, "tue");

  const old = Promise.withResolvers<void>();
  const asked = vi.fn();
  server.answers["GET /reservations"] = async () => {
    // The status is taken when the request arrives, so the first answer stays `booked` even though
    // it is sent after the arrival was accepted.
    const told = status;
    asked();
    if (told === "booked") await old.promise;
    return Response.json([{ id: "tue", slotStart: booked.tue, status: told }]);
  };
  // The clinic takes no writes when the read begins, and takes them again before it is answered.
  server.answers["POST /reservations/tue/arrive"] = refuse(503);
  joinNetwork();
  const late = statuses();
  await expect.poll(() => asked.mock.calls.length).toBe(1);
  server.answers["POST /reservations/tue/arrive"] = () => {
    status = "arrived";
    return Response.json({ reservation: { id: "tue", status } });
  };
  expect(await drainNow()).toBe(true);
  old.resolve();
  // `askServer` sees that a write was waiting when it asked and that one has settled since, so it
  // asks once more. The second request finds `arrived` and is not held back.
  expect(await late).toEqual(["arrived"]);
});

test("on the first of a month the home's days are known, although they have moved since yesterday", async () => {
  vi.useFakeTimers({ now: new Date("2025-03-31T12:00:00"), toFake: ["Date"] });
  const { from, to } = reservationsWindow(0, "Asia/Baghdad");
  await db.listReservations({ from, to });
  // The second span starts exactly where the first ends, so the two copies leave no gap for the
  // window that has moved on.
  await db.listReservations({ from: to, to: new Date(Date.parse(to) + 90 * 86_400_000).toISOString() });
  vi.setSystemTime(new Date("2025-04-01T08:00:00"));
  cutNetwork();
  // If the window were the same, the copy with its own key would answer and the joining of copies
  // would not be tested. The empty list below is a known answer: unknown days would make the read
  // fail.
  expect(reservationsWindow(0, "Asia/Baghdad")).not.toEqual({ from, to });
  expect(await db.listReservations(reservationsWindow(0, "Asia/Baghdad"))).toEqual([]);
});
