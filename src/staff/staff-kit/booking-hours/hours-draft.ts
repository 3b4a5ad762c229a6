// The booking hours while staff edit them: read from the server's answer, and checked. `hours-changes.ts` says what is sent.
import {
  type BookingAvailability,
  type BookingHours,
  type ComingTimes,
  type ComingVisits,
  SLOT_LENGTHS,
  type SlotLength,
} from "../../../data/records/bookings.ts";
import { clockTime, WEEKDAYS, type Weekday } from "../../../data/tables/booking-hours.ts";

export type Days = BookingHours["days"];
type Other = Record<string, unknown>;

/** `lastOpen`: the hours that closed days had before. `coming`: the visits that are booked on each, `comingAt`: and when. */
export type OpenWeek = {
  days: Days;
  lastOpen?: Partial<Days>;
  coming?: ComingVisits;
  comingAt?: ComingTimes;
};

export type ClinicHours = OpenWeek & { slotMinutes: SlotLength; other: Other };

export type DoctorHours = OpenWeek & {
  teamId: string;
  nameAr: string;
  nameEn: string;
  tagAr?: string | null;
  /** Uses the clinic's hours. `days` are then what the doctor's own hours would start from. */
  follows: boolean;
  other: Other;
};

export type HoursDraft = {
  clinic: ClinicHours;
  doctors: DoctorHours[];
  /** The times to choose from: every quarter of an hour, and stored times that lie between them. */
  times: string[];
};

const NEVER_OPEN_BEFORE = { open: "09:00", close: "17:00" };

/** Closes a day, or opens it with the hours that it had before. */
export function toggleDay({ days, lastOpen }: OpenWeek, key: Weekday): Partial<OpenWeek> {
  const hours = days[key];
  if (!hours) return { days: { ...days, [key]: lastOpen?.[key] ?? NEVER_OPEN_BEFORE } };
  return { days: { ...days, [key]: null }, lastOpen: { ...lastOpen, [key]: hours } };
}

/** Whether this time isn't wholly within the day's hours. */
export const isOutside = (from: string, to: string, hours: Days[Weekday]): boolean =>
  !hours || from < hours.open || to > hours.close;

/** How many visits are booked outside of the hours that the day now has. 0 also when nobody knows. */
export const visitsOutside = ({ days, comingAt }: OpenWeek, key: Weekday): number =>
  (comingAt?.[key] ?? [])
    .filter(({ from, to }) => isOutside(from, to, days[key]))
    .reduce((sum, { visits }) => sum + visits, 0);

const QUARTERS = Array.from({ length: 96 }, (_, quarter) => clockTime(quarter * 15));

const isObject = (value: unknown): value is Other =>
  typeof value === "object" && value !== null && !Array.isArray(value);

const everyDay = (hoursOn: (key: Weekday, weekday: number) => Days[Weekday]) =>
  Object.fromEntries(WEEKDAYS.map((key, weekday) => [key, hoursOn(key, weekday)])) as Days;

export const slotLength = (value: unknown): SlotLength | null =>
  SLOT_LENGTHS.find((minutes) => minutes === value) ?? null;

/** Null when the hours can't be read. A single day that can't be read is closed. */
export function parseBookingHours(value: unknown) {
  if (!isObject(value) || !isObject(value.days)) return null;
  const { days, lastOpen, slotMinutes, ...rest } = value;
  return {
    days: everyDay((key) => readDay(days[key])),
    lastOpen: lastOpen as OpenWeek["lastOpen"],
    slotMinutes: slotLength(slotMinutes),
    rest,
  };
}

function readDay(day: unknown): Days[Weekday] {
  const isOpen = isObject(day) && typeof day.open === "string" && typeof day.close === "string";
  return isOpen ? (day as Days[Weekday]) : null;
}

function legacyDays(legacy: BookingAvailability["legacy"]): Days {
  const hour = (value: unknown, otherwise: number) =>
    Number.isInteger(value) ? Math.min(Math.max(value as number, 0), 23) : otherwise;
  const closeHour = hour(legacy?.closeHour, 17);
  const open = clockTime(hour(legacy?.openHour, 9) * 60);
  // Visits can still begin in the last hour, so the day ends after it.
  const close = closeHour === 23 ? "23:45" : clockTime((closeHour + 1) * 60);
  return everyDay((_, weekday) => (legacy?.closedDows?.includes(weekday) ? null : { open, close }));
}

export function draftOf({ bookingHours, legacy, coming, comingAt, team }: BookingAvailability): HoursDraft {
  const own = parseBookingHours(bookingHours);
  const { days, lastOpen }: OpenWeek = own ?? { days: legacyDays(legacy) };
  const clinic: ClinicHours = {
    days,
    lastOpen,
    coming,
    comingAt,
    slotMinutes: own?.slotMinutes ?? 15,
    other: own?.rest ?? {},
  };
  const doctors = (team ?? []).map(({ availability, ...doctor }) => {
    const hours = parseBookingHours(availability);
    const week = hours ?? clinic;
    return {
      ...doctor,
      follows: !hours,
      days: week.days,
      lastOpen: week.lastOpen,
      other: hours?.rest ?? {},
    };
  });
  const stored = [clinic, ...doctors].flatMap(({ days, lastOpen = {} }) =>
    [...Object.values(days), ...Object.values(lastOpen)].flatMap((day) => (day ? [day.open, day.close] : [])),
  );
  return { clinic, doctors, times: [...new Set([...QUARTERS, ...stored])].sort() };
}

/** Days that don't close after they open: the clinic's, or else those of the first doctor who has some. */
export function findWrongDays({ clinic, doctors }: HoursDraft) {
  const own = doctors.filter((doctor) => !doctor.follows).map((doctor) => ({ doctor, days: doctor.days }));
  for (const { doctor, days } of [{ doctor: null, days: clinic.days }, ...own]) {
    const wrong = WEEKDAYS.filter((key) => days[key] && days[key].open >= days[key].close);
    if (wrong.length > 0) return { doctor, days: wrong };
  }
  return null;
}
