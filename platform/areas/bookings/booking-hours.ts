// When the clinic and each of its doctors can be booked, as staff read and set it. These hours rule the times that
// staff, the public site and the portal offer.
import type { BookingAvailability, BookingHours } from "../../../src/data/records/bookings.ts";
import { WEEKDAYS } from "../../../src/data/tables/booking-hours.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import {
  anyObject,
  listOf,
  oneOf,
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
import { editor, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { DEFAULT_HOURS } from "./free-times.ts";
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

const readAvailability = (platform: Platform, clinicId: string): BookingAvailability => ({
  bookingHours: readClinicValue<BookingHours | null>(platform, clinicId, "bookingHours", null),
  // The hours until the clinic publishes its own. `closeHour` is the start of the last open hour.
  legacy: { openHour: DEFAULT_HOURS.opens / 60, closeHour: DEFAULT_HOURS.closes / 60 - 1, closedDows: [] },
  team: publicTeam(platform, clinicId)
    .filter(({ clinicianId }) => clinicianId)
    .map(({ id, nameAr, nameEn, specialtyAr, availability }) => ({
      teamId: id,
      nameAr,
      nameEn,
      tagAr: specialtyAr || null,
      availability,
    })),
});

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

/** Kept as they came, with any further fields. */
const hours: Reader<BookingHours> = (value) => {
  const { days, slotMinutes } = anyObject(value);
  const week = anyObject(days);
  for (const day of WEEKDAYS) {
    // A closed day is null. A missing one is a mistake.
    if (week[day] !== null) openDay(week[day]);
  }
  orNull(oneOf(15, 30, 60))(slotMinutes);
  return value as BookingHours;
};

/** Null means the clinic's hours. A missing value is a mistake. */
const ownHours: Reader<BookingHours | null> = (value) => (value === null ? null : hours(value));

const doctorsHours = (value: unknown) =>
  readFields(anyObject(value), { teamId: text(), availability: ownHours });

function saveAvailability({ platform, who, body }: Call<Staff>): BookingAvailability & { ok: true } {
  const { clinicId } = who;
  const given = readGiven(body, { bookingHours: hours, team: listOf(doctorsHours) });
  if (given.bookingHours) writeClinicValue(platform, clinicId, "bookingHours", given.bookingHours);
  for (const { teamId, availability } of given.team ?? []) {
    const saved = platform.store.run(
      "update siteTeam set availability = ? where id = ? and clinicId = ? and not archived",
      availability && JSON.stringify(availability),
      teamId,
      clinicId,
    );
    if (saved === 0) throw notFound();
  }
  return { ok: true, ...readAvailability(platform, clinicId) };
}
