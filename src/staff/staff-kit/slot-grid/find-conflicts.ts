// Who already has the time that staff have chosen. Some forms then refuse it, others warn and let staff book over them.
import type { WantedRoom } from "../../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id, Iso } from "../../../data/records/session.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";

const CHECK_MS = 5_000;

export type WantedTime = WantedRoom & { start: Iso; minutes: number };

/**
 * Nobody when that can't be found out: a booking never fails because of this question. Counts as unsent already, because the
 * booking follows, and whoever leaves the page now would lose it.
 */
export const findConflicts = (db: ClinicData, wanted: WantedTime): Promise<Reservation[]> =>
  noteWork(askForOthers(db, wanted));

async function askForOthers(db: ClinicData, { start, minutes, ...wish }: WantedTime): Promise<Reservation[]> {
  const others = await withinTime(db.listOverlaps(start, minutes, wish), CHECK_MS).catch(() => []);
  if (!Array.isArray(others)) return [];
  // A server that doesn't know these wishes answers all bookings of that time.
  const { clinicianId, excluded } = wish;
  const isOfAnother = (id: Id | null) => Boolean(clinicianId && id && id !== clinicianId);
  return others.filter((other) => other.id !== excluded && !isOfAnother(other.assignedClinicianId));
}
