// The lists that the appointment book shows, made from the bookings that were read.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, Id } from "../../data/records/session.ts";
import { holdsSlot, isPendingRequest } from "../../data/tables/reservation-status.ts";
import { byStart, dayKeyOf } from "../staff-kit/board/days.ts";

/** A family that booked together stands as one entry where its first member would. */
export type BookingEntry =
  { kind: "single"; item: Reservation } | { kind: "group"; groupId: Id; members: Reservation[] };

export type DayCount = { count: number; hasArrived: boolean };

export function groupFamilyBookings(bookings: Reservation[]): BookingEntry[] {
  const entries = new Map<Id, BookingEntry>();
  for (const item of bookings) {
    const { id, groupId } = item;
    const group = groupId ? entries.get(groupId) : undefined;
    if (!groupId) entries.set(id, { kind: "single", item });
    else if (group?.kind === "group") group.members.push(item);
    else entries.set(groupId, { kind: "group", groupId, members: [item] });
  }
  for (const entry of entries.values()) {
    if (entry.kind === "group") entry.members.sort(bySeat);
  }
  return [...entries.values()];
}

const bySeat = (one: Reservation, other: Reservation) =>
  (one.groupSeq ?? 0) - (other.groupSeq ?? 0) || one.id.localeCompare(other.id);

/** Requests hold no time, so they are on no day. */
export const bookingsOfDay = (bookings: Reservation[], day: DayKey, zone: string): Reservation[] =>
  byStart(bookings.filter((booking) => holdsSlot(booking.status) && dayKeyOf(booking, zone) === day));

export function countByDay(bookings: Reservation[], zone: string): Map<DayKey, DayCount> {
  const counts = new Map<DayKey, DayCount>();
  for (const booking of bookings) {
    if (!holdsSlot(booking.status)) continue;
    const day = dayKeyOf(booking, zone);
    const { count, hasArrived } = counts.get(day) ?? { count: 0, hasArrived: false };
    counts.set(day, { count: count + 1, hasArrived: hasArrived || booking.status === "arrived" });
  }
  return counts;
}

/** Waits for the clinic's approval. */
export const isRequest = ({ status }: Reservation): boolean => isPendingRequest(status);

/**
 * The bookings of some weeks with all requests that wait, whatever their day. A request that is no longer among these has
 * been answered since the bookings were read, and one that is booked there since the requests were. While the requests are
 * not known, those of these weeks are shown.
 */
export function withRequests(bookings: Reservation[], requests: Reservation[] | undefined): Reservation[] {
  if (!requests) return bookings;
  const others = bookings.filter((booking) => !isRequest(booking));
  const answered = new Set(others.map(({ id }) => id));
  return [...others, ...requests.filter((booking) => isRequest(booking) && !answered.has(booking.id))];
}

/** Confirmed at once by the web site: somebody still has to look at it. */
export const isUnreviewed = ({ channel, status, confirmedAt }: Reservation): boolean =>
  channel === "website" && status === "booked" && !confirmedAt;

/** The patient has moved a confirmed visit. Its former time is `prevSlotStart`. */
export const isMovedByPatient = (booking: Reservation): boolean =>
  isUnreviewed(booking) && Boolean(booking.prevSlotStart);

/** What a review changes. The status belongs to it, because a booking that was declined has `confirmedAt` too. */
export const reviewedNow = () => ({ status: "booked", confirmedAt: new Date().toISOString() }) as const;

/** For whom a prescription may be printed on a day: those who are here come first. */
export function prescriptionList(ofDay: Reservation[]): Reservation[] {
  const expected = ofDay.filter(({ status }) => status !== "canceled");
  const isHere = ({ status }: Reservation) => status === "arrived";
  return [...expected.filter(isHere), ...expected.filter((booking) => !isHere(booking))];
}
