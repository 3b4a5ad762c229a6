// When the clinic and each of its doctors can be booked, as staff read and set it. These hours rule the times that
// staff, the public site and the portal offer.
import {
  type BookingAvailability,
  type BookingHours,
  type ComingTimes,
  type ComingVisits,
  SLOT_LENGTHS,
} from "../../../src/data/records/bookings.ts";
import { clockTime, WEEKDAYS, type Weekday } from "../../../src/data/tables/booking-hours.ts";
import { wallTime } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import {
  anyObject,
  keptWhole,
  listOf,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  readGiven,
  text,
  WrongValue,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { editor, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { DEFAULT_HOURS, minutesOf } from "./free-times.ts";
import { publicTeam } from "./online-booking.ts";

export const bookingHours: Area = {
  name: "bookingHours",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    const path = "/api/staff/booking-availability";
    staff.get(path, ({ who }) => readAvailability(platform, who.clinicId));
    staff.post(path, saveAvailability, { may: editor });
  },
};

function readAvailability(platform: Platform, clinicId: string): BookingAvailability {
  const coming = comingVisits(platform, clinicId);
  return {
    bookingHours: readClinicValue<BookingHours | null>(platform, clinicId, "bookingHours", null),
    // The hours until the clinic publishes its own. `closeHour` is the start of the last open hour.
    legacy: { openHour: DEFAULT_HOURS.opens / 60, closeHour: DEFAULT_HOURS.closes / 60 - 1, closedDows: [] },
    ...byWeekday(coming),
    team: publicTeam(platform, clinicId)
      .filter(({ clinicianId }) => clinicianId)
      .map(({ id, nameAr, nameEn, specialtyAr, availability, clinicianId }) => ({
        teamId: id,
        nameAr,
        nameEn,
        tagAr: specialtyAr || null,
        availability,
        ...byWeekday(coming.filter((visits) => visits.clinicianId === clinicianId)),
      })),
  };
}

type Visit = { day: Weekday; clinicianId: string | null; from: string; to: string };

const MIDNIGHT = 24 * 60;

/** For whoever closes a day or shortens its hours: the visits stay booked. */
function comingVisits(platform: Platform, clinicId: string): Visit[] {
  const zone = clinicZone(platform, clinicId);
  // A large clinic has thousands of visits to come, many at the same time, and a zone's clock is slow to ask.
  const clocks = new Map<string, string>();
  return platform.store
    .all<{ weekday: number; slotStart: string; slotMinutes: number; clinicianId: string | null }>(
      `select cast(strftime('%w', dayKey) as integer) as weekday, slotStart, slotMinutes, assignedClinicianId as clinicianId
       from reservations where clinicId = ? and slotStart > ? and status = 'booked' and archivedAt is null
       order by slotStart`,
      clinicId,
      platform.clock.iso(),
    )
    .map(({ weekday, slotStart, slotMinutes, clinicianId }) => {
      const from = clocks.get(slotStart) ?? wallTime(slotStart, zone);
      clocks.set(slotStart, from);
      const to = clockTime(Math.min(minutesOf(from) + slotMinutes, MIDNIGHT));
      return { day: WEEKDAYS[weekday] ?? "sun", clinicianId, from, to };
    });
}

function byWeekday(all: Visit[]): { coming: ComingVisits; comingAt: ComingTimes } {
  const coming = { sun: 0, mon: 0, tue: 0, wed: 0, thu: 0, fri: 0, sat: 0 };
  const comingAt: ComingTimes = { sun: [], mon: [], tue: [], wed: [], thu: [], fri: [], sat: [] };
  for (const { day, from, to } of all) {
    coming[day]++;
    const same = comingAt[day].find((time) => time.from === from && time.to === to);
    if (same) same.visits++;
    else comingAt[day].push({ from, to, visits: 1 });
  }
  return { coming, comingAt };
}

/** In 24-hour time. Any minute is allowed, because older hours have such times. */
const time: Reader<string> = (value) => {
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(text()(value))) throw new WrongValue();
  return value as string;
};

const openDay: Reader<unknown> = (value) => {
  const { open, close } = anyObject(value);
  if (time(open) >= time(close)) throw new WrongValue();
  return value;
};

/** Kept as they came, with any further fields but `lastOpen`. Weekdays that aren't named stay as they are. */
const hours: Reader<SentHours> = keptWhole((value) => {
  const { days, slotMinutes, seen } = anyObject(value);
  const week = anyObject(days);
  for (const day of WEEKDAYS) {
    // A closed day is null.
    if (week[day] !== undefined && week[day] !== null) openDay(week[day]);
  }
  orNull(oneOf(...SLOT_LENGTHS))(slotMinutes);
  orNull(anyObject)(seen);
  return value as SentHours;
});

type SentHours = Partial<BookingHours> & { days: Partial<BookingHours["days"]>; seen?: object };

/** Null means the clinic's hours. A missing value is a mistake. */
const ownHours: Reader<SentHours | null> = (value) => (value === null ? null : hours(value));

const doctorsHours = (value: unknown) =>
  readFields(anyObject(value), {
    teamId: text(),
    availability: ownHours,
    /** Of the doctor's days, for one who is to follow the clinic. */
    seen: optional(anyObject, {}),
  });

const { opens, closes } = DEFAULT_HOURS;
const DEFAULT_DAY = { open: clockTime(opens), close: clockTime(closes) };
const DEFAULT_WEEK: BookingHours = {
  days: Object.fromEntries(WEEKDAYS.map((day) => [day, DEFAULT_DAY])) as BookingHours["days"],
  slotMinutes: 15,
};

/** The hours that the closed days of this week had when they were last open. */
const lastOpenOf = (days: BookingHours["days"], before: BookingHours): BookingHours["lastOpen"] =>
  Object.fromEntries(
    WEEKDAYS.flatMap((day) => {
      const hours = days[day] ? null : (before.days[day] ?? before.lastOpen?.[day]);
      return hours ? [[day, hours]] : [];
    }),
  );

/** Nobody's day is replaced by somebody who hasn't seen it. */
function saveAvailability({ platform, who, body }: Call<Staff>): BookingAvailability & { ok: true } {
  const { clinicId } = who;
  const given = readGiven(body, { bookingHours: hours, team: listOf(doctorsHours) });
  const before = readAvailability(platform, clinicId);
  const clinics = before.bookingHours ?? DEFAULT_WEEK;
  const put = (there: BookingHours, { seen, ...sent }: SentHours): BookingHours => {
    const { days, slotMinutes } = sent;
    const shown = { ...there.days, slotMinutes: there.slotMinutes ?? DEFAULT_WEEK.slotMinutes };
    besideUnseen({ seen }, shown, { ...days, slotMinutes }, [], () => before);
    const week = { ...there.days, ...days };
    const bookingHours = { ...there, ...sent, days: week, lastOpen: lastOpenOf(week, there) };
    // Fields that only other clients know stay. Each save may add more.
    readFields({ bookingHours }, { bookingHours: keptWhole(anyObject) });
    return bookingHours;
  };
  if (given.bookingHours) {
    writeClinicValue(platform, clinicId, "bookingHours", put(clinics, given.bookingHours));
  }
  for (const { teamId, availability, seen } of given.team ?? []) {
    const member = platform.store.get<{ availability: BookingHours | null }>(
      "select availability from siteTeam where id = ? and clinicId = ? and not archived",
      teamId,
      clinicId,
    );
    if (!member) throw notFound();
    // Own hours begin with the clinic's, as the doctor had them until now.
    const { days, lastOpen } = clinics;
    const own = put(member.availability ?? { days, lastOpen }, availability ?? { days, seen });
    platform.store.update("siteTeam", teamId, { availability: availability && own });
  }
  return { ok: true, ...readAvailability(platform, clinicId) };
}
