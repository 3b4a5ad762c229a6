/*
 * Checks the weekly hours of a clinic and its doctors through the one route that reads and saves
 * them, then through the staff, site and portal routes that offer times by them. A save may hold
 * the clinic's hours, those of some doctors, or both, and is merged into what is stored. Most
 * checks read the hours back afterwards, as the saved state shows whether days were merged, kept
 * or refused. Until a clinic publishes hours, it is treated as open from 09:00 to 21:00 on all
 * seven days.
 */
import { expect, test } from "vitest";
import type { BookingAvailability } from "../../../src/data/records/bookings.ts";
import type { SlotDay } from "../../../src/data/records/portal.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putColleague, putService } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

const path = "/api/staff/booking-availability";

/**
 * Answers name all seven weekdays even without visits, so exact comparisons need the full objects.
 */
const NO_VISITS = { sun: 0, mon: 0, tue: 0, wed: 0, thu: 0, fri: 0, sat: 0 };
const NO_TIMES = { sun: [], mon: [], tue: [], wed: [], thu: [], fri: [], sat: [] };

/**
 * Friday is closed here, and null is how a closed day is stored. That differs from the default
 * week, where Friday is open.
 */
const everyDay = (open: string, close: string) => {
  const hours = { open, close };
  return { sun: hours, mon: hours, tue: hours, wed: hours, thu: hours, fri: null, sat: hours };
};

test("all staff can read the hours, editors can change them, and a save changes only what it contains", async () => {
  const { platform, as } = openClinic();
  const dentist = putColleague(platform);
  const secure = putColleague(platform, { staffId: seats.secure.id, sortOrder: 2 });
  // One without a clinician to book, and one who isn't on the public site.
  putColleague(platform, { staffId: null });
  putColleague(platform, { staffId: seats.owner.id, published: false });
  const names = { nameAr: "د. رند", nameEn: "Dr. Rand", coming: NO_VISITS, comingAt: NO_TIMES };
  // Null availability means that the doctor follows the clinic's hours.
  const dentistRow = { teamId: dentist, ...names, tagAr: seats.dentist.specialtyAr, availability: null };
  const secureRow = { teamId: secure, ...names, tagAr: seats.secure.specialtyAr, availability: null };
  // closeHour is the start of the last open hour: closing at 21:00 gives 21 - 1 = 20.
  const legacy = { openHour: 9, closeHour: 20, closedDows: [] };
  expect((await as("dentist")("GET", path)).body).toEqual({
    bookingHours: null,
    legacy,
    coming: NO_VISITS,
    comingAt: NO_TIMES,
    team: [dentistRow, secureRow],
  });

  // The server has no use of its own for season, nor for since below. Both must come back
  // untouched, because saves keep fields that they don't know.
  const bookingHours = { days: everyDay("08:00", "23:45"), slotMinutes: 30, season: { name: "Ramadan" } };
  const evenings = { days: everyDay("16:00", "20:00"), since: 2024 };
  expect((await as("dentist")("POST", path, { bookingHours })).status).toBe(403);
  const reception = as("reception");
  expect(await reception("POST", path, { bookingHours })).toMatchObject({
    status: 200,
    body: { ok: true, bookingHours, team: [dentistRow, secureRow] },
  });
  await reception("POST", path, { team: [{ teamId: secure, availability: evenings }] });
  // Sends only the dentist. The clinic's hours and the other doctor's, saved just before, must
  // survive it.
  const saved = await reception("POST", path, { team: [{ teamId: dentist, availability: evenings }] });
  // Until now Friday had the hours of a clinic that has published none.
  const lastOpen = { fri: { open: "09:00", close: "21:00" } };
  // The doctor's own week starts from the clinic's days and lastOpen. Friday is null there
  // already, so its 09:00 to 21:00 is taken from the clinic's lastOpen.
  const availability = { ...evenings, lastOpen };
  const kept = { ...secureRow, availability };
  expect(saved.body).toEqual({
    ok: true,
    bookingHours: { ...bookingHours, lastOpen },
    legacy,
    coming: NO_VISITS,
    comingAt: NO_TIMES,
    team: [{ ...dentistRow, availability }, kept],
  });
  // Null discards the doctor's own hours, and the row looks as it did before they were set.
  await reception("POST", path, { team: [{ teamId: dentist, availability: null }] });
  expect((await as("dentist")("GET", path)).body).toMatchObject({ bookingHours, team: [dentistRow, kept] });
  expect((await as("secondOwner")("GET", path)).body).toMatchObject({ bookingHours: null, team: [] });
});

test("people who change different days all keep theirs, and the same day is never replaced unseen", async () => {
  const { platform, as } = openClinic();
  const teamId = putColleague(platform);
  const [owner, reception] = [as("owner"), as("reception")];
  const day = { open: "09:00", close: "21:00" };
  const short = { open: "10:00", close: "14:00" };
  // seen lists, for each thing being changed, the values that the sender has had on the page. If
  // the stored value isn't among them, the save is answered with 409.
  const clinics = (days: object, seen: object) => ({ bookingHours: { days, seen } });
  const doctors = (days: object, seen: object) => ({ team: [{ teamId, availability: { days, seen } }] });
  // Reads the weeks of the clinic and the doctor from a normal answer or from the present state
  // inside a refusal, so both can be compared alike.
  const daysIn = ({ body }: { body: BookingAvailability }) => [
    body.bookingHours?.days,
    body.team?.[0]?.availability?.days,
  ];
  // everyDay closes Friday, but the unpublished default has it open.
  const week = { ...everyDay("09:00", "21:00"), fri: day };

  // All have read the hours before anybody saves. Nobody has published any yet.
  await owner("POST", path, clinics({ tue: null }, { tue: [day] }));
  // Reception hasn't seen that Tuesday was closed meanwhile. It is accepted all the same, as only
  // the days that are sent get compared.
  await reception("POST", path, clinics({ mon: short }, { mon: [day] }));
  const theirs = { ...week, mon: short, tue: null };
  expect(daysIn(await owner("GET", path))).toEqual([theirs, undefined]);

  // A doctor's own hours begin with those of the clinic.
  await reception("POST", path, doctors({ sat: short }, { sat: [day] }));
  await owner("POST", path, doctors({ sun: null }, { sun: [day] }));
  // The first own save copied the clinic's week, so Monday's short hours and the closed Tuesday
  // are here as well.
  const own = { ...theirs, sat: short, sun: null };
  expect(daysIn(await owner("GET", path))).toEqual([theirs, own]);

  // With availability null there is no object to hold seen, so it stands beside it. Saturday is
  // short by now, and a page that saw only the old hours may not discard them.
  const follows = { teamId, availability: null, seen: { sat: [day] } };
  // In the first case Wednesday was seen correctly and Tuesday wasn't, and the whole save is
  // refused. In the last the stored length is the default 15, not the 30 that was seen.
  for (const late of [
    clinics({ wed: null, tue: short }, { wed: [day], tue: [day] }),
    doctors({ sun: short }, { sun: [day] }),
    { team: [follows] },
    { bookingHours: { days: {}, slotMinutes: 60, seen: { slotMinutes: [30] } } },
  ]) {
    const refused = await reception("POST", path, late);
    expect([late, refused.status, refused.body.error]).toEqual([late, 409, "changed_meanwhile"]);
    // The refusal carries the present hours, so a page can show them without asking again.
    expect(daysIn({ body: refused.body.present })).toEqual([theirs, own]);
  }
  expect(daysIn(await owner("GET", path))).toEqual([theirs, own]);
  // Now they have seen it.
  await reception("POST", path, clinics({ tue: short }, { tue: [""] }));
  // seen may hold several values, the older and the newer one. The present Saturday is among them,
  // so the doctor goes back to following the clinic.
  await reception("POST", path, { team: [{ ...follows, seen: { sat: [day, short] } }] });
  expect(daysIn(await owner("GET", path))).toEqual([{ ...theirs, tue: short }, undefined]);
});

test("a closed day keeps the hours that it had, whatever else changes and whatever pages send for them", async () => {
  const { platform, as } = openClinic();
  const teamId = putColleague(platform);
  const owner = as("owner");
  const day = { open: "09:00", close: "17:00" };
  const evening = { open: "16:00", close: "22:00" };
  const late = { open: "18:00", close: "23:00" };
  // Sends the same made-up lastOpen with each save, for the clinic and the doctor. The server
  // works out its own and puts it over what was sent, so these values must never come back.
  const save = async (clinic: object, doctor: object) => {
    const sent = { lastOpen: { mon: day, tue: day } };
    const team = [{ teamId, availability: { ...sent, days: doctor } }];
    const { body } = await owner("POST", path, { bookingHours: { ...sent, days: clinic }, team });
    return [body.bookingHours.lastOpen, body.team[0].availability.lastOpen];
  };
  // No day is closed yet, so there is nothing to remember.
  expect(await save({ mon: evening }, { mon: late })).toEqual([{}, {}]);
  const closed = [{ mon: evening }, { mon: late }];
  // Monday was open until this save, and the hours that it had are remembered: 16:00 for the
  // clinic, 18:00 for the doctor.
  expect(await save({ mon: null }, { mon: null })).toEqual(closed);
  // The answer was lost, and the page sends it once more.
  expect(await save({ mon: null }, { mon: null })).toEqual(closed);
  expect(await save({ sun: day }, { sun: day })).toEqual(closed);
  // Once Monday is open again its entry goes.
  expect(await save({ mon: evening }, { mon: late })).toEqual([{}, {}]);
});

test("the hours come with the visits that are still to come on each weekday, and their times by the clinic's clocks", async () => {
  const { platform, as } = openClinic();
  putColleague(platform);
  // 15:00 on a Friday by the clinic's clocks.
  const friday = "2025-03-14T12:00:00.000Z";
  // In Baghdad it is Friday already.
  putBooking(platform, { slotStart: "2025-03-20T21:30:00.000Z" });
  // Starts at 23:30 on a Monday and would last until 01:30. The end is cut at 24:00, so nothing is
  // counted for Tuesday.
  putBooking(platform, { slotStart: "2025-06-02T20:30:00.000Z", slotMinutes: 120 });
  // Without a clinician these count for the clinic and for no doctor. Having the same start and
  // end, they become one entry with two visits.
  for (const _ of [1, 2]) putBooking(platform, { slotStart: friday, assignedClinicianId: null });
  putBooking(platform, { slotStart: "2025-06-02T12:00:00.000Z" });
  // None of these may count: a visit that is over, a canceled one, a request not yet approved, and
  // one at another clinic.
  for (const row of [
    { slotStart: "2025-03-07T12:00:00.000Z" },
    { slotStart: friday, status: "canceled" },
    { slotStart: friday, status: "requested" },
    { slotStart: friday, clinicId: clinics.dhifaf.id },
  ]) {
    putBooking(platform, row);
  }
  const { coming, comingAt, team } = (await as("owner")("GET", path)).body;
  // The clinic's three on Friday are the two unassigned visits and the one at night. Only the last
  // is the doctor's.
  expect([coming, team[0].coming]).toEqual([
    { ...NO_VISITS, mon: 2, fri: 3 },
    { ...NO_VISITS, mon: 2, fri: 1 },
  ]);
  // Times follow the date of the visits, not the clock. On Friday 15:00 therefore stands before
  // 00:30, being a week earlier.
  const mon = [
    { from: "15:00", to: "15:30", visits: 1 },
    { from: "23:30", to: "24:00", visits: 1 },
  ];
  const night = { from: "00:30", to: "01:00", visits: 1 };
  expect([comingAt, team[0].comingAt]).toEqual([
    { ...NO_TIMES, mon, fri: [{ from: "15:00", to: "15:30", visits: 2 }, night] },
    { ...NO_TIMES, mon, fri: [night] },
  ]);
});

test("a clinic that has set no slot length can choose one", async () => {
  const owner = openClinic().as("owner");
  // Null is a valid slot length and is stored as such. When seen is compared, the default of 15
  // takes its place.
  await owner("POST", path, { bookingHours: { days: everyDay("09:00", "17:00"), slotMinutes: null } });
  // People see 15 minutes until then.
  const change = { days: {}, slotMinutes: 30, seen: { slotMinutes: [15] } };
  expect(await owner("POST", path, { bookingHours: change })).toMatchObject({
    status: 200,
    body: { bookingHours: { slotMinutes: 30 } },
  });
});

test("invalid hours are refused, and then nothing of that save is stored", async () => {
  const { platform, as } = openClinic();
  const teamId = putColleague(platform);
  // This teamId exists, but at another clinic. The lookup asks for both, so the answer is 404 as
  // for an unknown id.
  const foreign = putColleague(platform, { clinicId: clinics.dhifaf.id, staffId: seats.secondOwner.id });
  const owner = as("owner");
  const good = { days: everyDay("09:00", "17:00"), slotMinutes: 15 };
  // Replaces Monday alone in an otherwise valid week, so nothing else can be the cause of the 400.
  const withMonday = (mon: unknown) => ({ bookingHours: { ...good, days: { ...good.days, mon } } });
  // Hours are compared as text, which works only with two digits for the hour, so "9:00" is
  // refused. A doctor's availability may be null but not left out, and the clinic's hours may not
  // be null. In the last case the clinic's hours and the first doctor's are written before the
  // unknown id is reached, and those writes must be undone.
  const cases: [body: object, status: number][] = [
    [withMonday({ open: "17:00", close: "09:00" }), 400],
    [withMonday({ open: "09:00", close: "09:00" }), 400],
    [withMonday({ open: "9:00", close: "17:00" }), 400],
    [withMonday({ open: "09:00", close: "24:00" }), 400],
    [withMonday({ open: "09:60", close: "17:00" }), 400],
    [withMonday({ open: "09:00" }), 400],
    [withMonday("closed"), 400],
    [{ bookingHours: null }, 400],
    [{ bookingHours: [] }, 400],
    [{ bookingHours: { slotMinutes: 15 } }, 400],
    [{ bookingHours: { ...good, slotMinutes: 20 } }, 400],
    [{ bookingHours: good, team: [{ teamId }] }, 400],
    [{ bookingHours: good, team: [{ teamId, availability: { days: [] } }] }, 400],
    [{ bookingHours: good, team: [{ teamId: foreign, availability: good }] }, 404],
    [
      {
        bookingHours: good,
        team: [
          { teamId, availability: good },
          { teamId: "nobody", availability: null },
        ],
      },
      404,
    ],
  ];
  for (const [body, status] of cases) {
    expect([body, (await owner("POST", path, body)).status]).toEqual([body, status]);
  }
  // The cases share one clinic, so this single look covers them all.
  expect((await owner("GET", path)).body).toMatchObject({
    bookingHours: null,
    team: [{ availability: null }],
  });
});

test("saved hours count at once for staff, public site and portal", async () => {
  const clinic = openClinic();
  const { platform, ask, as } = clinic;
  const teamId = putColleague(platform);
  const serviceId = putService(platform);
  putPortalPatient(platform);
  const patient = await signIn(clinic);
  // The first time offered for tomorrow, 10 March, which is a Monday and so open in everyDay.
  const staffSees = async (clinician = "") => {
    const { body } = await as("reception")("GET", `/api/staff/slots?dayOffset=1&minutes=30${clinician}`);
    return body.hours[0].quarters[0].t;
  };
  const visitorsSee = async (team = "") => {
    const { body } = await ask("GET", `/api/site/slots?dayOffset=1&minutes=30${team}`);
    return (body as SlotDay[])[0]?.quarters[0]?.t;
  };
  // Gives only the status: 200 if the portal took the booking, 400 if the time isn't on offer. A
  // null dentist leaves the choice open.
  const patientBooks = async (time: string, dentist: string | null = null) => {
    const wish = { op: "create", serviceId, teamId: dentist, dateKey: "2025-03-10", time, note: "Pain" };
    return (await patient("POST", "/api/portal/booking", wish)).status;
  };
  expect([await staffSees(), await visitorsSee(), await patientBooks("09:00")]).toEqual([
    "09:00",
    "09:00",
    200,
  ]);

  const bookingHours = { days: everyDay("14:00", "20:00"), slotMinutes: 60 };
  const availability = { days: everyDay("16:00", "20:00") };
  // Clinic and doctor are saved together, and the checks below follow with no step between.
  await as("owner")("POST", path, { bookingHours, team: [{ teamId, availability }] });
  expect([await staffSees(), await staffSees(`&clinician=${seats.dentist.id}`)]).toEqual(["14:00", "16:00"]);
  expect([await visitorsSee(), await visitorsSee(`&team=${teamId}`)]).toEqual(["14:00", "16:00"]);
  expect([await patientBooks("09:00"), await patientBooks("14:00")]).toEqual([400, 200]);
  // 15:00 is within the clinic's new hours but before this doctor's, which shows that the doctor's
  // own hours decide once one is named.
  expect([await patientBooks("15:00", teamId), await patientBooks("16:00", teamId)]).toEqual([400, 200]);
});
