/*
 * Fills small clinics with overlapping visits and checks, through the staff reservations route,
 * whose time each visit takes. Every test opens its own clinic, puts bookings in through the
 * fixture and then asks as reception, so no bookings carry over between tests. Two kinds of answer
 * are covered: the `clashes` on bookings that are read or changed, and the list of bookings that
 * stand in the way of a time not yet booked. The expected names depend on how many dentists are
 * free, so an extra booking or a shifted minute in the setup can change several answers at once.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putColleague } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = "/api/staff/reservations";
/**
 * All times are UTC on one fixed day, in the full form with milliseconds, because the code under
 * test also compares such times as plain strings.
 */
const at = (time: string) => `2025-03-10T${time}:00.000Z`;
const { dentist, owner, secure } = seats;

/** With the names of those by whom its time is taken. */
const clashesOf = (bookings: Reservation[]) =>
  Object.fromEntries(bookings.map(({ name, clashes }) => [name, clashes?.map((clash) => clash.name)]));

test("the book names the bookings by which a time is taken: the dentist's own, or all when nobody is left", async () => {
  const { platform, as } = openClinic();
  const put = (name: string, time: string, assignedClinicianId: string | null, row = {}) =>
    putBooking(platform, { name, slotStart: at(time), assignedClinicianId, ...row });
  // Starts before the span that is read below but lasts until 08:30, so it must still count. As a
  // completed visit it takes time from others and gets no clashes of its own.
  put("long", "07:30", dentist.id, { slotMinutes: 60, status: "completed" });
  put("second", "08:00", dentist.id);
  // A request is told whose time it would take, yet it takes none itself: "second" overlaps it and
  // does not name it.
  put("asks", "08:15", dentist.id, { status: "requested" });
  put("canceled", "08:00", dentist.id, { status: "canceled" });
  put("behind", "08:30", dentist.id, { status: "arrived" });
  put("other", "08:05", secure.id);
  put("any", "08:00", null);
  const read = async () => {
    const span = `?from=${encodeURIComponent(at("07:45"))}&to=${encodeURIComponent(at("23:00"))}`;
    return (await as("reception")("GET", path + span)).body as Reservation[];
  };

  const book = await read();
  // "any" also overlaps "second" and could have the same dentist, but "long" is bound to that
  // dentist, so "long" alone is named.
  expect(clashesOf(book)).toEqual({
    second: ["long"],
    asks: ["long", "second", "behind"],
    // Three dentists: the owner has time for whoever comes to any of them.
    ...{ canceled: undefined, behind: undefined, other: undefined, any: undefined },
  });
  // An exact match, so a clash that carried more of the booking, such as its status, would fail
  // here.
  expect(book.find(({ name }) => name === "second")?.clashes?.[0]).toEqual({
    ...{ id: expect.any(String), name: "long", nameAr: "سارة علي", slotStart: at("07:30"), slotMinutes: 60 },
  });

  // This takes the third dentist. "any" now finds nobody free at 08:00 and names everyone it
  // overlaps who holds a time; "asks" is only a request, and "behind" starts when "any" is over.
  put("last", "08:15", owner.id);
  expect(clashesOf(await read())).toMatchObject({
    any: ["long", "second", "other", "last"],
    // Whoever came for any dentist would have this one's.
    last: ["any"],
    behind: undefined,
  });
  // Whoever asks for all bookings looks for those of a patient.
  const all: Reservation[] = (await as("reception")("GET", path)).body;
  expect(all.filter(({ clashes }) => clashes)).toEqual([]);
});

test("when a dentist leaves the clinic, only their coming visits take somebody else's time", async () => {
  const { platform, as } = openClinic();
  for (const time of ["08:00", "12:00"]) {
    for (const { id } of [owner, secure, dentist]) {
      putBooking(platform, { name: `${id} ${time}`, slotStart: at(time), assignedClinicianId: id });
    }
  }
  // At 08:00 the dentist still counts, so three visits have three dentists. At 12:00 two dentists
  // are left for three visits: one finds no room, and each of the other two holds a place it could
  // have had.
  platform.store.update("seats", dentist.id, { archivedAt: at("10:00") });
  const span = `?from=${at("07:00")}&to=${at("23:00")}`;
  const book: Reservation[] = (await as("reception")("GET", path + span)).body;
  const withOthers = book.filter(({ clashes }) => clashes).map(({ slotStart }) => slotStart);
  expect(withOthers).toEqual([at("12:00"), at("12:00"), at("12:00")]);
});

test("whoever comes on another day than booked takes nobody's time, until staff give them one", async () => {
  const { platform, as } = openClinic();
  // The arrival falls within Noor's visit, and differs from the 08:15 given later. A start equal
  // to the arrival is what marks a visit from another day as having no time of its own.
  platform.clock.set(Date.parse(at("08:10")));
  const reception = as("reception");
  putBooking(platform, { name: "Noor", slotStart: at("08:00") });
  const id = putBooking(platform, { name: "Huda", slotStart: "2025-03-11T08:00:00.000Z" });
  const read = async () =>
    clashesOf((await reception("GET", `${path}?from=${at("07:00")}&to=${at("23:00")}`)).body);
  await reception("POST", `${path}/${id}/arrive`);
  expect(await read()).toEqual({ Noor: undefined, Huda: undefined });
  // Now the start is no longer the moment of arrival, so Huda's visit counts like any other and
  // both name each other.
  await reception("PATCH", `${path}/${id}`, { slotStart: at("08:15") });
  expect(await read()).toEqual({ Noor: ["Huda"], Huda: ["Noor"] });
});

test("whoever books, moves or refers is told in the answer whose time it is too", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  putBooking(platform, { name: "Noor", slotStart: at("08:00") });
  const booking = {
    ...{
      patientId: null,
      name: "Huda",
      mobilePhone: "07709990000",
      sex: "female",
      visitIntent: "new_patient",
    },
    ...{ slotStart: at("08:15"), slotMinutes: 30, assignedClinicianId: dentist.id, clientRef: "b1" },
  };
  const told = async (answer: ReturnType<typeof reception>) => clashesOf([(await answer).body]).Huda;
  const { id } = (await reception("POST", path, booking)).body;
  // The same `clientRef` again must find the first booking. A second one would overlap it with the
  // same dentist, and Huda would be named beside Noor.
  expect(await told(reception("POST", path, booking))).toEqual(["Noor"]);
  const change = (body: object) => told(reception("PATCH", `${path}/${id}`, body));
  expect(await change({ slotStart: at("08:30") })).toBeUndefined();
  expect(await change({ slotStart: at("08:00"), clientRef: "m1" })).toEqual(["Noor"]);
  // A repeated change must carry the clashes too, not only the first answer.
  expect(await change({ slotStart: at("08:00"), clientRef: "m1" })).toEqual(["Noor"]);
  expect(await change({ assignedClinicianId: secure.id })).toBeUndefined();
  expect(await change({ assignedClinicianId: dentist.id })).toEqual(["Noor"]);
});

test("whoever books is warned of those who have the time, and of nobody while there is room", async () => {
  const { platform, as } = openClinic();
  const put = (name: string, time: string, assignedClinicianId: string | null) =>
    putBooking(platform, { name, slotStart: at(time), assignedClinicianId });
  const who = async (more: string) => {
    const asked = `?overlapStart=${at("08:15")}&overlapMinutes=30&taken=1${more}`;
    return (await as("reception")("GET", path + asked)).body.map(({ name }: Reservation) => name);
  };
  const [ofDentist, ofSecure] = [`&clinician=${dentist.id}`, `&clinician=${secure.id}`];
  const first = put("first", "08:00", dentist.id);
  put("any", "08:05", null);
  // With no dentist asked for, the third one is still free. For the dentist only "first" is named,
  // as "any" could go elsewhere, and for the same reason the last list is empty.
  expect([await who(""), await who(ofDentist), await who(ofSecure)]).toEqual([[], ["first"], []]);
  put("last", "08:10", owner.id);
  // Only one dentist is left, and somebody has come for any.
  expect([await who(""), await who(ofSecure)]).toEqual([["first", "any", "last"], ["any"]]);
  // Leaving out "first", as when that booking itself is being moved, frees its dentist for "any",
  // so the other dentist has room again.
  expect(await who(`${ofSecure}&exclude=${first}`)).toEqual([]);
});

test("whoever is away has no time for a new booking, unless nobody is at work then", async () => {
  const { platform, as } = openClinic();
  // No working days at all, which leaves one dentist for new bookings.
  for (const { id } of [owner, secure]) putColleague(platform, { staffId: id, availability: { days: {} } });
  // In Baghdad it is three hours later.
  for (const time of ["08:00", "20:00"]) putBooking(platform, { name: time, slotStart: at(time) });
  const who = async (time: string) => {
    const { body } = await as("reception")(
      "GET",
      `${path}?overlapStart=${at(time)}&overlapMinutes=30&taken=1`,
    );
    return body.map(({ name }: Reservation) => name);
  };
  // At 08:00 the one dentist at work is taken, at 09:00 free again. At 20:00, 23:00 in Baghdad,
  // nobody works, so those away count as well and one booking leaves room.
  expect([await who("08:00"), await who("09:00"), await who("20:00")]).toEqual([["08:00"], [], []]);
});
