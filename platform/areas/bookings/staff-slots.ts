// The times of a day that staff choose from when they book.
import type { SlotHour, SlotStart, StaffSlotGrid } from "../../../src/data/records/bookings.ts";
import { SLOT_HORIZON_DAYS } from "../../../src/data/tables/booking-slots.ts";
import { clinicDayAhead } from "../../core/clinic-time.ts";
import { oneOf, optional, orNull, type Reader, readFields, text, wholeNumber } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import {
  cliniciansOf,
  hoursOn,
  type OpenHours,
  overlaps,
  publishedHours,
  QUARTER,
  requestsOver,
  type Start,
  startsOfDay,
  WHOLE_DAY,
} from "./free-times.ts";
import { publicTeam, visitLength } from "./online-booking.ts";

export const staffSlots: Area = {
  name: "staffSlots",
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/slots", readGrid);
  },
};

/** Reads a number from the query. `Number` would read an empty text as 0. */
const inQuery =
  (reader: Reader<number>): Reader<number> =>
  (value) =>
    reader(value ? Number(value) : null);

function readGrid({ platform, who, query }: Call<Staff>): StaffSlotGrid {
  const { clinicId } = who;
  const { dayOffset, minutes, clinician, outside } = readFields(Object.fromEntries(query), {
    dayOffset: inQuery(wholeNumber(0, SLOT_HORIZON_DAYS - 1)),
    minutes: inQuery(visitLength),
    clinician: orNull(text()),
    outside: optional(oneOf("1"), null),
  });
  const clinicianId = clinician ? askedClinician(platform, who, clinician) : null;
  const day = clinicDayAhead(platform, clinicId, dayOffset);
  const startsWithin = (hours: OpenHours, length = minutes) =>
    startsOfDay(platform, clinicId, day, hours, QUARTER, {
      minutes: length,
      clinicianId,
      atAnyHour: hours === WHOLE_DAY,
    });

  const published = publishedHours(platform, clinicId, clinicianId);
  const hours = hoursOn(day, published);
  const within = hours ? startsWithin(hours) : [];
  // The day isn't over while a shorter visit could still begin.
  const isClosed = !hours || (within.length === 0 && startsWithin(hours, QUARTER).length === 0);
  // A visit that begins within the hours but ends after them counts as outside.
  const isWithin = (time: string) => within.some((start) => start.time === time);
  const starts = outside ? startsWithin(WHOLE_DAY).filter(({ time }) => !isWithin(time)) : within;

  const isRequested = findRequests(platform, clinicId, clinicianId, starts);
  const quarters = starts.map(({ time, start, taken }) => ({
    t: time,
    taken,
    requested: !taken && isRequested(start),
    outside: Boolean(outside),
  }));
  return {
    hours: byHour(day, quarters),
    providers: publicTeam(platform, clinicId).flatMap(({ clinicianId: staffProfileId, serviceIds }) =>
      staffProfileId ? [{ staffProfileId, serviceIds }] : [],
    ),
    teamFilter: clinicianId ? "doctor" : null,
    source: isClosed ? "closed" : published ? "published" : "default",
  };
}

/**
 * The clinician whose times are wanted. Null means the whole clinic's times: for staff who treat nobody, and for those who have
 * left, because a colleague will see their patients.
 */
function askedClinician(platform: Platform, { clinicId }: Staff, id: string): string | null {
  if (cliniciansOf(platform, clinicId).includes(id)) return id;
  const isOfStaff = platform.store.get("select 1 from seats where id = ? and clinicId = ?", id, clinicId);
  if (!isOfStaff) throw badRequest("clinician");
  return null;
}

/** Tells for each start whether a patient has requested it. Requests for another clinician don't count. */
function findRequests(platform: Platform, clinicId: string, clinicianId: string | null, starts: Start[]) {
  const [first, last] = [starts[0], starts.at(-1)];
  if (!first || !last) return () => false;
  const requests = requestsOver(
    platform,
    clinicId,
    Date.parse(first.start),
    Date.parse(last.start) + 1,
  ).filter(({ assignedClinicianId: wanted }) => !clinicianId || !wanted || wanted === clinicianId);
  return (start: string) => {
    const at = Date.parse(start);
    return requests.some((request) => overlaps(request, at, at + 1));
  };
}

function byHour(day: string, quarters: SlotStart[]): SlotHour[] {
  const hours = Map.groupBy(quarters, ({ t }) => t.slice(0, 2));
  return [...hours].map(([hour, ofHour]) => ({
    key: `${day}T${hour}`,
    time: `${hour}:00`,
    taken: ofHour.every(({ taken }) => taken),
    quarters: ofHour,
  }));
}
