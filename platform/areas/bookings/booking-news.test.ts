/*
 * Checks who hears of a booking that is requested, moved, canceled or declined, in which words,
 * and when nobody should. Each test opens its own clinic, puts bookings straight into the store,
 * triggers the news, and then reads what came out: staff notifications, rows of `patientAlerts`,
 * the outbox and the pushes. Only the first test calls `alertStaff` directly; the others go
 * through the reservation routes as reception. Slots are fixed dates, so whether a visit counts as
 * ahead, of today or over depends on the fixture's clock.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { alertStaff, type BookingEvent } from "./booking-news.ts";
import { bookingRecords } from "./booking-records.ts";

test("reception is told what patients do with their bookings, and urgently when it changes today", async () => {
  const { platform, as } = openClinic();
  const clinicId = clinics.nakhla.id;
  // Keeps the move from being urgent. `alertStaff` gets no `before` here, so the booking stands
  // for both states and only its own `dayKey` is compared with today.
  const tomorrow = { slotStart: "2025-03-10T08:00:00.000Z", dayKey: "2025-03-10" };
  // With null as `causedBy` the patient is the one who acted. A request then goes to everyone, so
  // "secure" hears it too, while a change goes to one seat directly with the receptionists added
  // as recipients. The names in an audience must keep the order of the loop over people below,
  // because `heard` is filled in that order and compared as it is.
  const cases: [BookingEvent, Record<string, string | null>, audience: string[], urgent: boolean][] = [
    ["requested", {}, ["owner", "dentist", "secure", "reception"], false],
    ["canceled", {}, ["owner", "dentist", "reception"], true],
    ["moved", tomorrow, ["owner", "dentist", "reception"], false],
    ["canceled", { assignedClinicianId: null }, ["owner", "reception"], true],
  ];
  const refs = cases.map(([event, row]) => {
    const id = putBooking(platform, row);
    alertStaff(platform, clinicId, null, event, bookingRecords.find(platform, clinicId, id) as Reservation);
    return id;
  });
  const heard = cases.map((): string[] => []);
  for (const person of ["owner", "dentist", "secure", "reception"] as const) {
    for (const { ref, urgent, toStaffId } of (await as(person)("GET", "/api/staff/notifications")).body) {
      // The booking's id is the alert's `ref`, which leads back to the case it came from.
      const index = refs.indexOf(ref);
      heard[index]?.push(person);
      // The index stands on both sides only so that a failure shows which case broke. An alert for
      // an unknown booking would give -1 and an undefined expectation, and so fail as well.
      expect([index, urgent]).toEqual([index, cases[index]?.[3]]);
      // Case 3 has no clinician, so `alertStaff` finds nobody among the clinicians and falls back
      // to the owner.
      expect(toStaffId).toBe(index === 3 ? seats.owner.id : seats.dentist.id);
    }
  }
  expect(heard).toEqual(cases.map(([, , audience]) => audience));
});

const ahead = { slotStart: "2025-03-12T08:00:00.000Z", dayKey: "2025-03-12" };
/**
 * The channel "website" is what makes `tellOfBooking` send a phone message, and it also lifts the
 * condition that the visit is still ahead.
 */
const online = { channel: "website", confirmedAt: "2025-03-08T08:00:00.000Z" };

// `heard` lists the news of one change in alphabetical order, because it is compared with a sorted
// list. The last two rows lie an hour apart on either side of the clinic's midnight: at 21:00 UTC
// the day is still running and an online booker hears everything, at 20:00 UTC the day is over and
// nobody does.
test.each<[visit: string, row: object, reasonGoesTo: string | null, heard: string[]]>([
  ["that the desk had booked", {}, "portal", ["alert", "push"]],
  ["that was booked online", online, "portal", ["alert", "message", "push"]],
  ["of somebody without a file", { ...online, patientId: null }, "phone", ["message"]],
  ["of a patient without the portal", { patientId: "other" }, null, []],
  ["whose time has passed", { slotStart: "2025-03-09T07:00:00.000Z" }, "portal", []],
  [
    "of today that was booked online and whose time has passed",
    { ...online, slotStart: "2025-03-08T21:00:00.000Z" },
    "portal",
    ["alert", "message", "push"],
  ],
  ["of yesterday that was booked online", { ...online, slotStart: "2025-03-08T20:00:00.000Z" }, "portal", []],
])("a visit %s is moved and canceled: how the patient hears of both", async (_visit, row, goesTo, heard) => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPortalPatient(platform);
  putPatient(platform, { id: "other" });
  const patient = await signIn(clinic);
  await putPhone(patient, "portal", "sara");
  // Counts alerts in the portal and outbox entries together. Nothing is cleared between the two
  // changes, so the list grows.
  const news = () => [
    ...platform.store.all("select 1 from patientAlerts").map(() => "alert"),
    ...readOutbox(platform).map(({ kind }) => kind),
  ];
  // `row` comes last so that it can replace the patient and the slot given before it.
  const id = putBooking(platform, { patientId, ...ahead, ...row });
  const change = async (changes: object) =>
    (await as("reception")("PATCH", `/api/staff/reservations/${id}`, changes)).body;
  const { slotStart } = { ...ahead, ...row };
  // Moves the visit by a quarter of an hour, for example from 08:00 to 08:15, which keeps it on
  // the same day and on the same side of the clock as its row describes.
  const moved = await change({ slotStart: slotStart.replace(":00:00", ":15:00") });
  expect(moved).toMatchObject({ status: "booked", reasonGoesTo: goesTo });
  expect(news().sort()).toEqual(heard);
  await change({ status: "canceled", canceledReason: "Power cut" });
  // The cancellation brings the same kinds of news as the move did, so each kind is there twice by
  // now.
  expect(news().sort()).toEqual([...heard, ...heard].sort());
  // Splitting at the reason gives one part more than it has occurrences. The result [0, 1] means
  // that the push about the move lacks the reason and the one about the cancellation has it
  // exactly once.
  const reasons = sentPushes(platform).map(({ data }) => data.body.split("Power cut").length - 1);
  expect(reasons).toEqual(heard.includes("push") ? [0, 1] : []);
  // On the phone the later news replaces the earlier.
  for (const { data } of sentPushes(platform)) expect(data.tag).toBe(id);
  const cards = (await patient("GET", "/api/portal/upcoming")).body;
  // ISO times in one format sort as text. A visit that has begun has no card, even if its patient
  // was told of the change.
  const isShown = heard.includes("alert") && slotStart > platform.clock.iso();
  expect(cards.map(({ status }: Reservation) => status)).toEqual(isShown ? ["canceled"] : []);
});

test.each([
  ["when the visit is canceled", [{ status: "canceled", canceledReason: "Doesn't pay" }]],
  ["after that", [{ status: "canceled" }, { canceledReason: "Doesn't pay" }]],
])(
  "a reason whose writer was told that nobody reads it stays with the staff, given %s",
  async (_when, changes) => {
    const clinic = openClinic();
    const { platform, as } = clinic;
    // They have got the portal since.
    const patientId = putPortalPatient(platform);
    const id = putBooking(platform, { patientId, ...ahead });
    for (const change of changes) {
      // Without a reason this is undefined, and spreading it adds nothing. The flag therefore
      // travels only with the change that carries the reason.
      const said = change.canceledReason && { reasonIsForPatient: false };
      await as("reception")("PATCH", `/api/staff/reservations/${id}`, { ...change, ...said });
    }
    const patient = await signIn(clinic);
    // The card and the alert are the two places where the patient could come across the reason.
    for (const path of ["upcoming", "notifications"]) {
      const { body } = await patient("GET", `/api/portal/${path}`);
      // An empty list would pass the next check without proving anything.
      expect(body).toHaveLength(1);
      expect(JSON.stringify(body)).not.toContain("pay");
    }
  },
);

test("nobody hears of a double entry that the desk tidies up, and it isn't shown as canceled later either", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPortalPatient(platform);
  // Two bookings of one patient for one time: the first from the desk, the second made online.
  const [visit, double] = [{}, online].map((row) => putBooking(platform, { patientId, ...ahead, ...row }));
  const change = (id: string | undefined, changes: object) =>
    as("reception")("PATCH", `/api/staff/reservations/${id}`, changes);
  const today = { patientId, slotStart: "2025-03-09T07:00:00.000Z" };
  putBooking(platform, { ...today, status: "completed" });
  // The array is built before the loop starts, so the second duplicate of today is stored before
  // the first cancellation. Its counterpart is a completed visit, which also counts as the
  // appointment that the patient still has.
  for (const id of [double, putBooking(platform, { ...today, ...online })])
    expect((await change(id, { status: "canceled" })).status).toBe(200);
  expect(readOutbox(platform)).toEqual([]);
  expect(platform.store.all("select * from patientAlerts")).toEqual([]);
  // Once the real visit has moved away, nothing stands at the old time beside the canceled
  // duplicate, which must stay hidden all the same.
  await change(visit, { slotStart: "2025-03-13T08:00:00.000Z" });
  const patient = await signIn(clinic);
  const cards = async () => (await patient("GET", "/api/portal/upcoming")).body;
  expect(await cards()).toMatchObject([{ id: visit, status: "booked", dateKey: "2025-03-13" }]);
  // Canceled by mistake.
  await change(visit, { status: "canceled" });
  // Now no other booking stands in for the visit, so its card stays and says that it is canceled.
  expect(await cards()).toMatchObject([{ id: visit, status: "canceled" }]);
  const again = putBooking(platform, {
    patientId,
    slotStart: "2025-03-13T08:00:00.000Z",
    dayKey: "2025-03-13",
  });
  // A new booking for the same time replaces the canceled card instead of standing next to it.
  expect(await cards()).toMatchObject([{ id: again, status: "booked" }]);
});

const request = { ...ahead, status: "requested", channel: "website", patientId: null, nameAr: "" };
const EARLIER = { createdAt: "2025-03-08T08:00:00.000Z" };
const LATER = { createdAt: "2025-03-09T08:30:00.000Z" };

// `hers` changes the online request and `other` the booking it is compared with. `isTold` is false
// when that booking counts as hers, or as that of the child she asked for. Names may differ in
// script, length or spelling: "سارة" and "ساره" differ only in the last letter and still match. A
// note such as "لابني" (for my son) makes the request somebody else's than her own visit.
test.each<[other: string, hers: object, other: object, isTold: boolean]>([
  [
    "the desk has booked her by hand",
    { name: "سارة علي", note: "تنظيف" },
    { nameAr: "", name: "ساره علي" },
    false,
  ],
  ["the desk has picked her file, in the other script", { name: "سارة علي" }, { name: "Sara Ali" }, false],
  [
    "the desk has typed her name in the other script",
    { name: "سارة علي" },
    { name: "Sara", patientId: "sara" },
    false,
  ],
  ["her file's names are on the request", { nameAr: "سارة علي" }, { name: "سارة علي", nameAr: "" }, false],
  ["the desk has typed more of her names", { name: "سارة علي" }, { nameAr: "", name: "سارة علي حسن" }, false],
  [
    "her request has her file, and the desk has typed her first name",
    { patientId: "sara" },
    { nameAr: "", name: "Sara" },
    false,
  ],
  [
    "her child, whom she names, had an appointment already",
    { note: "لابني يوسف، ٧ سنوات" },
    { ...EARLIER, nameAr: "", name: "يوسف أحمد" },
    false,
  ],
  [
    "the desk has booked another child than she names",
    { note: "لابنتي مريم، ألم على الضرس" },
    { nameAr: "", name: "علي أحمد" },
    true,
  ],
  [
    "the desk has booked her child under her name",
    { patientId: "sara" },
    { patientId: "sara", fileFoundBy: "booking", chiefComplaint: "ابنها كرم" },
    true,
  ],
  ["she had an appointment already", {}, EARLIER, false],
  ["it is for her child, and she comes at that time herself", { note: "لابني" }, EARLIER, true],
  [
    "it is for her child, and the desk has booked her own visit since",
    { note: "لابني", perhapsOf: "sara" },
    { patientId: "sara", fileFoundBy: "staff" },
    true,
  ],
  ["another child comes at that time", { note: "لابني" }, { note: "لبنتي" }, true],
  ["her sister comes at that time", {}, { name: "Huda Ali", nameAr: "هدى علي" }, true],
  ["somebody with her name has another phone", {}, { phoneKey: "9647805550000" }, true],
  ["her appointment is at another time", {}, { slotStart: "2025-03-12T09:00:00.000Z" }, true],
  ["the other one was canceled", {}, { status: "canceled" }, true],
])(
  "whoever asked for a time online hears that it isn't available only without an appointment then: %s",
  async (_other, hers, row, isTold) => {
    const { platform, as } = openClinic();
    putPatient(platform, { id: "sara", fullName: "Sara Ali", fullNameAr: "سارة علي" });
    const id = putBooking(platform, { ...request, ...hers });
    // The other booking counts as entered later unless its row brings `EARLIER`.
    putBooking(platform, { ...ahead, ...LATER, ...row });
    // Read before declining, since the desk is told beforehand whether a reason will reach
    // anybody. Both answers must agree.
    const { body } = await as("reception")("GET", `/api/staff/reservations?id=${id}`);
    await as("reception")("POST", `/api/staff/reservations/${id}/decline`);
    expect([body.reasonGoesTo, readOutbox(platform).length]).toEqual(isTold ? ["phone", 1] : [null, 0]);
  },
);

test("whoever asked twice for one time hears once that it isn't available, and always that a visit is canceled", async () => {
  const { platform, as } = openClinic();
  const twice = [{}, LATER].map((row) => putBooking(platform, { ...request, ...row }));
  const heard = [];
  for (const id of twice) {
    await as("reception")("POST", `/api/staff/reservations/${id}/decline`);
    heard.push(readOutbox(platform).length);
  }
  // While the second request is open, declining the first says nothing. Declining the second
  // leaves no other, so the message goes out.
  expect(heard).toEqual([0, 1]);
  const visit = putBooking(platform, { ...request, status: "booked" });
  // An open request for the same time can silence a declined one, but not the cancellation of a
  // booked visit. The total of two includes the message from above.
  putBooking(platform, { ...request, ...LATER });
  await as("reception")("PATCH", `/api/staff/reservations/${visit}`, { status: "canceled" });
  expect(readOutbox(platform)).toHaveLength(2);
});

test("a mother hears that her son's visit is canceled, though she comes at that time herself", async () => {
  const { platform, as } = openClinic();
  const patientId = putPortalPatient(platform);
  putBooking(platform, { patientId, ...ahead });
  // Same patient and same time as her own visit, as with a double entry. What sets it apart is
  // that the file was found by the booking and the complaint names her son.
  const forSon = { patientId, fileFoundBy: "booking", chiefComplaint: "ابنها كرم" };
  const id = putBooking(platform, { ...forSon, ...ahead });
  await as("reception")("PATCH", `/api/staff/reservations/${id}`, { status: "canceled" });
  expect(platform.store.all("select 1 from patientAlerts")).toHaveLength(1);
});

// The expected texts run up to the colon, so a name that slips in or is missing breaks the match.
// With a shared phone the name comes from the file, "Sara Ali", not the typed "Sara". If the
// booking's name doesn't fit the file, as with Mazin, the booking's own names are used.
test.each<[whose: string, row: object, hasFamily: boolean, ar: string, en: string]>([
  ["their own phone", {}, false, "ألغت العيادة موعدك:", "The clinic canceled your appointment:"],
  [
    "the family's phone",
    { name: "Sara" },
    true,
    "ألغت العيادة موعد سارة علي:",
    "The clinic canceled your appointment for Sara Ali:",
  ],
  [
    "their own phone, who booked for a son",
    { name: "Mazin", nameAr: "مازن" },
    false,
    "ألغت العيادة موعد مازن:",
    "The clinic canceled your appointment for Mazin:",
  ],
])("a patient with %s reads whose visit it was", async (_whose, row, hasFamily, ar, en) => {
  const { platform, as } = openClinic();
  const patientId = putPortalPatient(platform);
  // A second file with the same phone, so that "your appointment" would no longer say whose it is.
  if (hasFamily) putPatient(platform, { fullName: "Ali Hassan", fullNameAr: "علي حسن" });
  const id = putBooking(platform, { patientId, ...ahead, ...online, ...row });
  await as("reception")("PATCH", `/api/staff/reservations/${id}`, { status: "canceled" });
  const [alert] = platform.store.all<{ body: string; bodyAr: string }>(
    "select body, bodyAr from patientAlerts",
  );
  expect([alert?.bodyAr, alert?.body]).toEqual([expect.stringContaining(ar), expect.stringContaining(en)]);
  const sent = readOutbox(platform).map(({ content }) => (content as { body: string }).body);
  // The phone gets both languages in one message, Arabic first. No reason was given, so nothing
  // follows.
  expect(sent).toEqual([`${alert?.bodyAr}\n${alert?.body}`]);
});

// Names of up to 40 characters pass, marks and invisible joiners included. Digits of either
// script, line breaks and a dot without a blank after it don't.
test.each<[name: string, isTold: boolean]>([
  ["زينب عبد الرضا", true],
  ["مُحَمَّد", true],
  ["د. علي وحسن، أولاد زينب", true],
  ["ئه\u200cحمه\u200cد عبد الله\u200f", true],
  ["Anne-Marie O’Neil D'Souza", true],
  ["José M. Núñez", true],
  ["a".repeat(40), true],
  ["a".repeat(41), false],
  ["casino.example", false],
  ["Cheap teeth: casino.example", false],
  ["Call 07701234567", false],
  ["اتصل ٠٧٧٠", false],
  ["Sara\nBuy now", false],
])("the clinic texts a guest's name only if it looks like one: %j", async (name, isTold) => {
  const { platform, as } = openClinic();
  // Each request is declined before the next is put in, so none is left open at the same time to
  // silence the message.
  const isNamed = async (row: object) => {
    const id = putBooking(platform, { ...request, name, ...row });
    await as("reception")("POST", `/api/staff/reservations/${id}/decline`);
    // The fallback body fails the check below, so a message that was never sent can't pass as one
    // without a name.
    const [{ body } = { body: "" }] = platform.store.all<{ body: string }>(
      "select body from phoneMessages where reservationId = ?",
      id,
    );
    // The text has either the name or the wording without one, "موعدك" (your appointment), never
    // both or neither.
    expect(body.includes("تعذّر تأكيد موعدك:")).toBe(!body.includes(name));
    return body.includes(name);
  };
  // Both name fields must look like names. A plain "Sara" beside an unfit Arabic name isn't sent
  // either.
  expect([await isNamed({}), await isNamed({ name: "Sara", nameAr: name })]).toEqual([isTold, isTold]);
  // Whoever has the booking in their portal is a patient of the clinic.
  expect(await isNamed({ patientId: putPatient(platform) })).toBe(true);
});
