// Which times can still be booked: by staff, on the public site and in the portal. A time is free when the patient can have
// the clinician they ask for, or else somebody who does what they come for, at work for the whole visit, and nobody else
// loses theirs by it. Bookings of clinicians who have left the clinic count like those for any clinician: one of the others
// will see the patient.
import type { BookingHours, Reservation } from "../../../src/data/records/bookings.ts";
import { clockTime, WEEKDAYS } from "../../../src/data/tables/booking-hours.ts";
import { dayKeyInTz, localInputToISO, toDateTimeInputInTz } from "../../../src/data/tables/clinic-days.ts";
import { TIME_TAKING } from "../../../src/data/tables/reservation-status.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import { readClinicValue } from "../../core/clinic-values.ts";
import type { Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { sqlList } from "../../core/store.ts";
import { IS_AT_WORK } from "../../identity/people.ts";
import { findRoom, makeRota, meets, type Span, type Visit } from "./who-sees-whom.ts";

export type Wish = {
  minutes: number;
  /** Null is any clinician. */
  clinicianId: string | null;
  /** What they come for. Without it anybody can see them. */
  serviceId?: string | null;
  /** The booking that is being moved. It must not block its own new time. */
  excluded?: string | null;
  /** For walk-ins outside the booking hours: whoever has no booking then is free. */
  atAnyHour?: boolean;
};

/** In minutes after midnight, by the clinic's clocks. */
export type OpenHours = { opens: number; closes: number };

/** `time` is what the clinic's clocks show at `start`: "14:15". */
export type Start = { time: string; start: string; taken: boolean };

const MINUTE = 60_000;
export const QUARTER = 15;
/** No booking is longer. */
export const DAY = 24 * 60 * MINUTE;

/** The hours of a clinic that has published none. */
export const DEFAULT_HOURS: OpenHours = { opens: 9 * 60, closes: 21 * 60 };

/** For every start of a day. The latest visits end on the next one. */
export const WHOLE_DAY: OpenHours = { opens: 0, closes: 48 * 60 };

export function isTaken(platform: Platform, clinicId: string, start: string, wish: Wish): boolean {
  const from = Date.parse(start);
  return takenTimes(platform, clinicId, from, from + wish.minutes * MINUTE, wish)(from);
}

/**
 * The clinician's own hours if they have any, else the clinic's; null when the clinic has published none. Own hours
 * count only while the clinician is on the public site, since staff can't see or change them otherwise.
 */
export function publishedHours(
  platform: Platform,
  clinicId: string,
  clinicianId: string | null,
): BookingHours | null {
  const own = platform.store.get<{ availability: BookingHours }>(
    `select availability from siteTeam
     where clinicId = ? and staffId = ? and published and not archived and availability is not null`,
    clinicId,
    cliniciansOf(platform, clinicId).find((id) => id === clinicianId) ?? null,
  );
  return own?.availability ?? readClinicValue<BookingHours | null>(platform, clinicId, "bookingHours", null);
}

/** Null on a closed day. */
export function hoursOn(day: string, hours: BookingHours | null): OpenHours | null {
  if (!hours) return DEFAULT_HOURS;
  const weekday = WEEKDAYS[new Date(`${day}T00:00:00Z`).getUTCDay()] ?? "sun";
  const open = hours.days[weekday];
  return open ? { opens: minutesOf(open.open), closes: minutesOf(open.close) } : null;
}

/** The future starts on a day from which the whole visit fits into these hours, every so many minutes. */
export function startsOfDay(
  platform: Platform,
  clinicId: string,
  day: string,
  { opens, closes }: OpenHours,
  every: number,
  wish: Wish,
): Start[] {
  const zone = clinicZone(platform, clinicId);
  const now = platform.clock.iso();
  const instantAt = (time: string) => localInputToISO(`${day}T${time}`, zone) ?? "";
  const closing = Date.parse(instantAt(clockTime(closes)));
  const times: Omit<Start, "taken">[] = [];
  // Visits begin on a full quarter of an hour, never at 8:50.
  const first = Math.ceil(Math.max(opens, 0) / QUARTER) * QUARTER;
  // The clinic's hours may come from an archive. With steps of 0 minutes, this would never end.
  for (let minute = first; minute < Math.min(closes, 24 * 60); minute += Math.max(every, QUARTER)) {
    const time = clockTime(minute);
    const start = instantAt(time);
    const fits = Date.parse(start) + wish.minutes * MINUTE <= closing;
    // When the clocks skip an hour, its starts would repeat those of the next hour.
    const exists = toDateTimeInputInTz(start, zone).endsWith(time);
    if (fits && exists && start > now) times.push({ time, start });
  }
  const [earliest, latest] = [times[0], times.at(-1)];
  if (!earliest || !latest) return [];
  const end = Date.parse(latest.start) + wish.minutes * MINUTE;
  const taken = takenTimes(platform, clinicId, Date.parse(earliest.start), end, wish);
  return times.map((start) => ({ ...start, taken: taken(Date.parse(start.start)) }));
}

/** What tells whether a time is taken, and by whom. Several weeks of it are read at once. */
export type TakenTime = Pick<
  Reservation,
  "id" | "name" | "nameAr" | "slotStart" | "slotMinutes" | "assignedClinicianId" | "serviceId" | "status"
>;

const takenTimeRecords = new Records<TakenTime>("reservations", {
  id: true,
  name: true,
  nameAr: true,
  slotStart: true,
  slotMinutes: true,
  assignedClinicianId: true,
  serviceId: true,
  status: true,
});

/** All bookings in this time, whoever they belong to. Requests, canceled and missed ones take up no time. */
export const bookingsOver = (platform: Platform, clinicId: string, from: number, to: number): TakenTime[] =>
  listOver(platform, clinicId, from, to, `status in ${sqlList(TIME_TAKING)}`);

/** Patients' requests for this time that nobody has answered yet. */
export const requestsOver = (platform: Platform, clinicId: string, from: number, to: number): TakenTime[] =>
  listOver(platform, clinicId, from, to, "status = 'requested'");

function listOver(platform: Platform, clinicId: string, from: number, to: number, condition: string) {
  return takenTimeRecords
    .list(
      platform,
      `where clinicId = ? and slotStart > ? and slotStart < ? and ${condition} and archivedAt is null
       order by slotStart, id`,
      clinicId,
      new Date(from - DAY).toISOString(),
      new Date(to).toISOString(),
    )
    .filter((booking) => overlaps(booking, from, to));
}

export const cliniciansOf = ({ store }: Platform, clinicId: string): string[] =>
  store
    .all<{ id: string }>(
      `select id from seats where clinicId = ? and role = 'clinician' and ${IS_AT_WORK} order by seatOrder`,
      clinicId,
    )
    .map(({ id }) => id);

const HALF_DAY = DAY / 2;
/** Bookings that are further from a visit than this don't change who can see its patient. */
export const AROUND = HALF_DAY;

/** Reads the appointment book and the hours once, for all starts between these two times. */
function takenTimes(platform: Platform, clinicId: string, from: number, to: number, wish: Wish) {
  const around = { from: from - AROUND, to: to + AROUND };
  const team = readTeam(platform, clinicId, wish.atAnyHour ? null : around);
  const bookings = bookingsOver(platform, clinicId, around.from, around.to);
  const { rota } = makeRota(bookings.filter(({ id }) => id !== wish.excluded).map(visitWith(team)));
  return (start: number): boolean => {
    const end = start + wish.minutes * MINUTE;
    const may = whoWorks(whoMaySee(team, wish), start, end).map(({ id }) => id);
    return !findRoom(rota, { from: start, to: end, may });
  };
}

/** Null for those who do everything. */
type Clinician = { id: string; serviceIds: string[] | null; works: Span[] };

/** With their hours in this time. Without one, they are at work at any hour. */
export function readTeam(platform: Platform, clinicId: string, span: Span | null): Clinician[] {
  const members = platform.store.all<Pick<Clinician, "id" | "serviceIds">>(
    "select staffId as id, serviceIds from siteTeam where clinicId = ? and published and not archived",
    clinicId,
  );
  return cliniciansOf(platform, clinicId).map((id) => ({
    id,
    serviceIds: members.find((member) => member.id === id)?.serviceIds ?? null,
    works: span ? workingTimes(platform, clinicId, id, span.from, span.to) : [ALWAYS],
  }));
}

/** Whoever asks for a certain clinician gets that one: what each of them does was looked at before. */
function whoMaySee(team: Clinician[], { clinicianId, serviceId }: Pick<Wish, "clinicianId" | "serviceId">) {
  const wanted = team.find(({ id }) => id === clinicianId);
  if (wanted) return [wanted];
  return team.filter(({ serviceIds }) => !serviceId || !serviceIds || serviceIds.includes(serviceId));
}

type BookedTime = Pick<TakenTime, "slotStart" | "slotMinutes" | "assignedClinicianId" | "serviceId">;

/** What is booked takes place, also outside the hours: then whoever is there stays longer, or somebody comes for it. */
export const visitWith =
  (team: Clinician[]) =>
  <B extends BookedTime>(booking: B): B & Visit => {
    const from = Date.parse(booking.slotStart);
    const to = from + booking.slotMinutes * MINUTE;
    const all = whoMaySee(team, { ...booking, clinicianId: booking.assignedClinicianId });
    const there = all.filter(({ works }) => works.some((span) => meets(span, { from, to })));
    const [may = []] = [whoWorks(all, from, to), there, all].filter(({ length }) => length > 0);
    return { ...booking, from, to, may: may.map(({ id }) => id) };
  };

/** Whether somebody whom the patient could have works for the whole visit, busy or not. */
export function isSomebodyAtWork(platform: Platform, clinicId: string, start: string, wish: Wish): boolean {
  const from = Date.parse(start);
  const to = from + wish.minutes * MINUTE;
  return whoWorks(whoMaySee(readTeam(platform, clinicId, { from, to }), wish), from, to).length > 0;
}

const whoWorks = (clinicians: Clinician[], from: number, to: number): Clinician[] =>
  clinicians.filter(({ works }) => works.some((span) => span.from <= from && to <= span.to));

export const ALWAYS: Span = { from: Number.NEGATIVE_INFINITY, to: Number.POSITIVE_INFINITY };

/** A year. A visit out of an archive may last for centuries, and to look at each day would keep all clinics waiting. */
const MOST_STEPS = 2 * 366;

/** When the clinician works on the days from one time to the other. */
function workingTimes(
  platform: Platform,
  clinicId: string,
  clinicianId: string,
  from: number,
  to: number,
): Span[] {
  const zone = clinicZone(platform, clinicId);
  const hours = publishedHours(platform, clinicId, clinicianId);
  // In steps of half a day, which leave out no day, not even one of 23 hours.
  const steps = Math.min(Math.ceil((to - from) / HALF_DAY), MOST_STEPS);
  const times = Array.from({ length: steps }, (_, step) => from + step * HALF_DAY);
  const days = new Set([...times, to].map((time) => dayKeyInTz(new Date(time).toISOString(), zone)));
  return [...days].flatMap((day) => {
    const open = hoursOn(day, hours);
    const instantAt = (minute: number) =>
      Date.parse(localInputToISO(`${day}T${clockTime(minute)}`, zone) ?? "");
    return open ? [{ from: instantAt(open.opens), to: instantAt(open.closes) }] : [];
  });
}

export function overlaps({ slotStart, slotMinutes }: TakenTime, from: number, to: number): boolean {
  const start = Date.parse(slotStart);
  return meets({ from: start, to: start + slotMinutes * MINUTE }, { from, to });
}

export function minutesOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return hours * 60 + minutes;
}
