// What is sent of the booking hours that somebody has edited: only the days that they have changed, so that a colleague's
// stay. Keys that this app doesn't know are sent back unchanged.
//
// `known` is the hours as the person found them, and all that they have sent since without an answer.
import type { AvailabilityChanges } from "../../../data/api/booking-availability.ts";
import { changesSince, isSame } from "../../../data/is-same.ts";
import { withSeen } from "../../../data/seen.ts";
import { WEEKDAYS, type Weekday } from "../../../data/tables/booking-hours.ts";
import type { ClinicHours, Days, DoctorHours, HoursDraft } from "./hours-draft.ts";

/** The clinic's, or a doctor's. */
type Week = ClinicHours | DoctorHours;
type Fields = Days & { slotMinutes?: ClinicHours["slotMinutes"]; follows?: boolean };

const fieldsOf = (week: Week): Fields =>
  "follows" in week
    ? { ...week.days, follows: week.follows }
    : { ...week.days, slotMinutes: week.slotMinutes };

const sameWeekIn = ({ clinic, doctors }: HoursDraft, week: Week): Week | undefined =>
  "teamId" in week ? doctors.find(({ teamId }) => teamId === week.teamId) : clinic;

function changedIn(week: Week, known: HoursDraft[]): { changed: Partial<Fields>; seen: Fields[] } {
  const seen = known.flatMap((draft) => sameWeekIn(draft, week) ?? []).map(fieldsOf);
  const changed = changesSince(seen, fieldsOf(week));
  const isFollower = "follows" in week && week.follows;
  if (!isFollower) return { changed, seen };
  // Whoever follows the clinic loses all own days. Before that, nobody sees what was typed into them.
  return { changed: "follows" in changed ? fieldsOf(week) : {}, seen };
}

const isEmpty = (fields: object) => Object.keys(fields).length === 0;

/** Null when nothing was changed. */
export function changesIn({ clinic, doctors }: HoursDraft, known: HoursDraft[]): AvailabilityChanges | null {
  const ofClinic = changedIn(clinic, known);
  const { seen, slotMinutes, ...days } = withSeen(ofClinic.changed, ofClinic.seen);
  const bookingHours = { ...clinic.other, days, ...(slotMinutes && { slotMinutes }), seen };
  const team = doctors.flatMap((doctor) => {
    const own = changedIn(doctor, known);
    if (isEmpty(own.changed)) return [];
    const { follows: _, ...changedDays } = own.changed;
    const { seen, ...days } = withSeen(changedDays, own.seen);
    const { teamId, follows, other } = doctor;
    return [
      follows ? { teamId, availability: null, seen } : { teamId, availability: { ...other, days, seen } },
    ];
  });
  const changes = { ...(!isEmpty(ofClinic.changed) && { bookingHours }), ...(team.length > 0 && { team }) };
  return isEmpty(changes) ? null : changes;
}

/** What a colleague has made of something that somebody else was changing too. `doctor` is missing for the clinic's hours. */
export type Theirs = { doctor?: DoctorHours } & (
  | { day: Weekday; hours: Days[Weekday] }
  | { slotMinutes: ClinicHours["slotMinutes"] }
);

/** A colleague was faster, and the clinic has `present` now. What somebody has changed stays over it as they typed it. */
export function overtakenBy(
  present: HoursDraft,
  draft: HoursDraft,
  known: HoursDraft[],
): { draft: HoursDraft; theirs: Theirs[] } {
  const theirs: Theirs[] = [];
  function withTyped<Kind extends Week>(week: Kind, doctor?: DoctorHours): Kind {
    const typed = sameWeekIn(draft, week);
    if (!typed) return week;
    const { changed, seen } = changedIn(typed, known);
    if (isEmpty(changed)) return week;
    const there = fieldsOf(week);
    const isUnseen = (name: keyof Fields) =>
      name in changed && ![changed, ...seen].some((fields) => isSame(fields[name], there[name]));
    for (const day of WEEKDAYS) if (isUnseen(day)) theirs.push({ doctor, day, hours: there[day] });
    if (there.slotMinutes && isUnseen("slotMinutes")) theirs.push({ slotMinutes: there.slotMinutes });
    const { slotMinutes, follows: _, ...days } = changed;
    return {
      ...week,
      ...("follows" in typed && { follows: typed.follows }),
      ...(slotMinutes && { slotMinutes }),
      days: { ...week.days, ...days },
      // Whoever opens a day again, now that they have read what a colleague has made of it, gets that.
      lastOpen: { ...week.days, ...week.lastOpen },
    };
  }
  const next = {
    clinic: withTyped(present.clinic),
    doctors: present.doctors.map((doctor) => withTyped(doctor, doctor)),
    times: [...new Set([...present.times, ...draft.times])].sort(),
  };
  return { draft: next, theirs };
}
