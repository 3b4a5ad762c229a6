// Two patients at one time. Staff may book over others, and two desks may press at the same moment, so the book itself says
// of each booking which others take its time.
import type { Clash, Reservation } from "../../../src/data/records/bookings.ts";
import type { Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";
import { bookingsOver, cliniciansOf, DAY, leavesNobody, requestsOver, type TakenTime } from "./free-times.ts";

/** For the others it is too late to change anything. */
const isOpen = ({ status }: TakenTime) => ["requested", "booked", "arrived"].includes(status);

/** The bookings must be in order of their start. */
export function withClashes(platform: Platform, clinicId: string, bookings: Reservation[]): Reservation[] {
  const open = bookings.filter(isOpen);
  const [first, last] = [open[0], open.at(-1)];
  if (!first || !last) return bookings;
  const [from, to] = [Date.parse(first.slotStart), Date.parse(last.slotStart) + DAY];
  const atSameTime = findOverlaps([
    ...bookingsOver(platform, clinicId, from, to),
    ...requestsOver(platform, clinicId, from, to),
  ]);
  const clinicians = cliniciansOf(platform, clinicId);
  return bookings.map((booking) => {
    if (!isOpen(booking)) return booking;
    const over = (atSameTime.get(booking.id) ?? []).filter(({ status }) => status !== "requested");
    const wanted = clinicians.find((id) => id === booking.assignedClinicianId);
    const ofWanted = over.filter(({ assignedClinicianId }) => assignedClinicianId === wanted);
    const ofAll = leavesNobody(over, clinicians, clinicians) ? over : [];
    const clashes = wanted ? ofWanted : ofAll;
    return clashes.length === 0 ? booking : { ...booking, clashes: clashes.map(briefly) };
  });
}

const briefly = ({ id, name, nameAr, slotStart, slotMinutes }: TakenTime): Clash => ({
  ...{ id, name, nameAr, slotStart, slotMinutes },
});

/** For the answer to a change of one booking. */
export const withItsClashes = ({ platform, who }: Call<Staff>, booking: Reservation): Reservation =>
  withClashes(platform, who.clinicId, [booking])[0] ?? booking;

/** By the id of each booking, the others that overlap it. */
function findOverlaps(bookings: TakenTime[]): Map<string, TakenTime[]> {
  const found = new Map<string, TakenTime[]>();
  let running: { other: TakenTime; end: number }[] = [];
  for (const booking of bookings.sort((one, next) => one.slotStart.localeCompare(next.slotStart))) {
    const start = Date.parse(booking.slotStart);
    running = running.filter(({ end }) => end > start);
    found.set(
      booking.id,
      running.map(({ other }) => other),
    );
    for (const { other } of running) found.get(other.id)?.push(booking);
    running.push({ other: booking, end: start + booking.slotMinutes * 60_000 });
  }
  return found;
}
