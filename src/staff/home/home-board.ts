// The bookings of one day, sorted into the lists that the home shows.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, Iso } from "../../data/records/session.ts";
import { dayKeyInTz, spanOfDays } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { byStart, dayKeyOf } from "../staff-kit/board/days.ts";

/** What isn't known is neither free nor none: it may be on its way, or it couldn't be read. */
export type Knowledge = "known" | "coming" | "unknown";

export type HomeBoard = {
  comingUp: Reservation[];
  arrived: Reservation[];
  completed: Reservation[];
  canceled: Reservation[];
  /** Moved into this day, out of it, or within it. */
  postponed: Reservation[];
  /** Their time has passed, and they have not arrived. */
  overdue: Reservation[];
  noShows: Reservation[];
  /** Whatever their status. */
  dayTotal: number;
};

/** `tail`: bookings that were moved to a day after those of `reservations`. Only today has overdue bookings. */
export function buildHomeBoard(
  reservations: Reservation[],
  zone: string,
  day: DayKey,
  isToday: boolean,
  now: number,
  tail: Reservation[],
): HomeBoard {
  const ofDay = reservations.filter((booking) => dayKeyOf(booking, zone) === day);
  const withStatus = (status: Reservation["status"]) => ofDay.filter((booking) => booking.status === status);
  const isLate = ({ slotStart }: Reservation) => isToday && Date.parse(slotStart) < now;

  const isPostponed = (booking: Reservation) =>
    Boolean(booking.prevSlotStart) &&
    booking.status !== "canceled" &&
    (dayKeyOf(booking, zone) === day || dayKeyInTz(booking.prevSlotStart ?? "", zone) === day);
  const postponed = new Map([...reservations, ...tail].filter(isPostponed).map((moved) => [moved.id, moved]));

  const booked = withStatus("booked");
  return {
    comingUp: byStart(booked.filter((booking) => !isLate(booking))),
    arrived: byStart(withStatus("arrived")),
    completed: byStart(withStatus("completed")),
    canceled: byStart(withStatus("canceled")),
    postponed: byStart([...postponed.values()]),
    overdue: booked.filter(isLate),
    noShows: withStatus("no_show"),
    dayTotal: ofDay.length,
  };
}

/** Whether the home has changed since `last` without any news: a booking is overdue now, or another day has begun. */
export const hasMovedOn = (reservations: Reservation[], zone: string, last: number, now: number): boolean =>
  dayKeyInTz(last, zone) !== dayKeyInTz(now, zone) ||
  reservations.some(({ slotStart }) => last <= Date.parse(slotStart) && Date.parse(slotStart) < now);

type Window = { from: Iso; to: Iso };

const TAIL_DAYS = 90;

/** `main`: the days that the home shows. `tail`: the days after them, to which bookings may have been moved. */
export function homeWindows(zone: string): { main: Window; tail: Window } {
  const main = reservationsWindow(0, zone);
  const next = dayKeyInTz(main.to, zone);
  return { main, tail: spanOfDays(next, addDays(next, TAIL_DAYS), zone) };
}
