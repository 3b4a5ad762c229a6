// Who already has the time of a new booking. Staff may book over them, but not by mistake.
import type { SlotWish } from "../../../data/api/staff-slots.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id, Iso } from "../../../data/records/session.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { isTakenInSchedule } from "../../staff-kit/slot-grid/book-slot.ts";

const CHECK_MS = 5_000;

export type WantedTime = {
  start: Iso;
  minutes: number;
  /** Null for the shared pool. */
  clinicianId: Id | null;
  /** The schedule that showed the time as free; null for a time picked by hand. */
  picked: { time: string; from: SlotWish } | null;
  /** The missed booking that this one replaces. */
  replaces?: Id | null;
};

/**
 * Nobody when that can't be found out: a booking never fails because of this question. Counts as unsent already, because the
 * booking follows, and whoever leaves the page now would lose it.
 */
export const findConflicts = (db: ClinicData, wanted: WantedTime): Promise<Reservation[]> =>
  noteWork(askForOthers(db, wanted));

async function askForOthers(db: ClinicData, wanted: WantedTime): Promise<Reservation[]> {
  const { start, minutes, clinicianId, picked, replaces } = wanted;
  const [others, isTaken] = await Promise.all([
    withinTime(db.listOverlaps(start, minutes), CHECK_MS).catch(() => []),
    // The others may be with another dentist. Whether somebody is free all the same, the schedule knows.
    picked ? isTakenInSchedule(picked.from, picked.time) : true,
  ]);
  if (!isTaken || !Array.isArray(others)) return [];
  return others.filter(
    ({ id, assignedClinicianId }) =>
      id !== replaces && (!clinicianId || !assignedClinicianId || assignedClinicianId === clinicianId),
  );
}
