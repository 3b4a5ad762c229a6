/*
 * Checks, without a page, how a draft turns into the body of a save and how it is merged with what
 * a colleague stored meanwhile. The drafts are copies of `found` with a few things replaced, and
 * `changesIn` compares them with the states that the server may hold. The last test runs the whole
 * path: a draft meets newer hours in `overtakenBy`, and the merged draft goes through `changesIn`
 * again.
 */
import { expect, test } from "vitest";
import type { BookingAvailability } from "../../../data/records/bookings.ts";
import { changesIn, overtakenBy } from "./hours-changes.ts";
import { type Days, type DoctorHours, draftOf, type HoursDraft, toggleDay } from "./hours-draft.ts";

const day = { open: "09:00", close: "17:00" };
const morning = { open: "09:00", close: "13:00" };
const week: Days = { sun: day, mon: day, tue: day, wed: day, thu: day, fri: null, sat: day };
const names = { nameAr: "", nameEn: "" };
/**
 * One doctor has own hours with a room, which has to be sent along with a changed day, and the
 * other follows the clinic.
 */
const stored: BookingAvailability = {
  bookingHours: { zone: "+03", days: week, slotMinutes: 30 },
  team: [
    { ...names, teamId: "own", availability: { days: week, room: 2 } },
    { ...names, teamId: "with", availability: null },
  ],
};
const found = draftOf(stored);

/** As somebody leaves it who changes these days of the clinic and these things of its doctors. */
const edited = (days: Partial<Days>, doctors: Record<string, Partial<DoctorHours>> = {}): HoursDraft => ({
  ...found,
  clinic: { ...found.clinic, days: { ...week, ...days } },
  doctors: found.doctors.map((doctor) => ({ ...doctor, ...doctors[doctor.teamId] })),
});

// `seen` holds what was found for the days that are sent, with "" for a closed one. A doctor who
// gets own hours without a changed day still sends an empty `days`, and one who follows the clinic
// sends nothing, whatever was typed.
test.each<[string, HoursDraft, object | null]>([
  ["nothing", found, null],
  [
    "a day of the clinic",
    edited({ mon: morning }),
    { bookingHours: { zone: "+03", days: { mon: morning }, seen: { mon: [day] } } },
  ],
  [
    "a day of a doctor",
    edited({}, { own: { days: { ...week, fri: morning } } }),
    { team: [{ teamId: "own", availability: { room: 2, days: { fri: morning }, seen: { fri: [""] } } }] },
  ],
  [
    "a doctor gets own hours",
    edited({}, { with: { follows: false } }),
    { team: [{ teamId: "with", availability: { days: {}, seen: {} } }] },
  ],
  ["own hours were typed and left out again", edited({}, { with: { days: { ...week, mon: null } } }), null],
])("what is sent when %s changes", (_, draft, changes) => {
  expect(changesIn(draft, [found])).toEqual(changes);
});

test("a doctor who is to follow the clinic gives up only days that somebody has seen", () => {
  const [change] = changesIn(edited({}, { own: { follows: true } }), [found])?.team ?? [];
  // Null drops the whole week, so `seen` covers days that weren't edited, the closed Friday among
  // them.
  expect(change).toMatchObject({ teamId: "own", availability: null, seen: { mon: [day], fri: [""] } });
});

test("after a lost answer a day that is typed back is sent too", () => {
  const lost = edited({ mon: morning });
  // The draft equals `found` but not `lost`, and the server may hold either. So Monday is sent,
  // with both 17:00 and 13:00 as ends that were seen.
  const { seen, days } = changesIn(found, [found, lost])?.bookingHours ?? {};
  expect([days, seen]).toEqual([{ mon: day }, { mon: [day, morning] }]);
});

test("what a colleague has changed stays, and where both changed the same, what was typed and what the clinic has", () => {
  const draft = edited(
    { mon: morning, tue: morning },
    { own: { days: { ...week, mon: null }, lastOpen: { mon: day } } },
  );
  // Tuesday of the clinic and Monday of the doctor are changed on both sides. The clinic's
  // Wednesday and the doctor's Thursday are changed by the colleague alone.
  const present = draftOf({
    ...stored,
    bookingHours: { days: { ...week, tue: null, wed: null } },
    team: [{ ...names, teamId: "own", availability: { days: { ...week, mon: morning, thu: null } } }],
  });
  const { draft: next, theirs } = overtakenBy(present, draft, [found]);
  expect(next.clinic.days).toEqual({ ...week, mon: morning, tue: morning, wed: null });
  expect(next.doctors[0]?.days).toEqual({ ...week, mon: null, thu: null });
  // The doctor's Monday is closed in the merged draft. Opened again, it has the colleague's 09:00
  // to 13:00 and not the older hours in the draft's `lastOpen`.
  const [reopened] = next.doctors.map((doctor) => toggleDay(doctor, "mon").days?.mon);
  expect(reopened).toEqual(morning);
  // Just the days in conflict are listed. Wednesday and Thursday were taken over without a word.
  expect(theirs).toEqual([
    { doctor: undefined, day: "tue", hours: null },
    { doctor: present.doctors[0], day: "mon", hours: morning },
  ]);
  // Measured against the present hours, what was typed is all that is left to send, and `seen` now
  // has the colleague's values.
  expect(changesIn(next, [present])).toMatchObject({
    bookingHours: { days: { mon: morning, tue: morning }, seen: { mon: [day], tue: [""] } },
    team: [{ availability: { days: { mon: null }, seen: { mon: [morning] } } }],
  });
});
