// One person's day in one list: the entries that name them, and their appointments.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { ScheduleEntry } from "../../../data/records/rooms.ts";
import type { Id, Iso } from "../../../data/records/session.ts";

export type DayItem = { id: string; start: Iso; end: Iso | null } & (
  | { entry: ScheduleEntry; booking?: undefined }
  | { booking: Reservation; entry?: undefined }
);

/** Requests aren't on anybody's day yet, and canceled appointments no longer. */
const isOnDay = ({ status }: Reservation) => status !== "requested" && status !== "canceled";

export function dayOf(person: Id, entries: ScheduleEntry[], bookings: Reservation[]): DayItem[] {
  const items: DayItem[] = [
    ...entries
      .filter(({ staffId }) => staffId === person)
      .map((entry) => ({ id: `e-${entry.id}`, start: entry.startsAt, end: entry.endsAt, entry })),
    ...bookings
      .filter((booking) => booking.assignedClinicianId === person && isOnDay(booking))
      .map((booking) => ({ id: `r-${booking.id}`, start: booking.slotStart, end: endOf(booking), booking })),
  ];
  return items.sort((one, other) => Date.parse(one.start) - Date.parse(other.start));
}

const endOf = ({ slotStart, slotMinutes }: Reservation): Iso =>
  new Date(Date.parse(slotStart) + slotMinutes * 60_000).toISOString();
