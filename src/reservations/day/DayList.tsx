// The bookings of the chosen day, with what staff do with each: arrived or not, prescription, edit.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import type { AnyRead } from "../../workspace/reads/use-read.ts";

type DayListProps = {
  day: DayKey;
  today: DayKey;
  now: number;
  /** The day's bookings by their time. */
  bookings: Reservation[];
  /** Of the whole book, for what is said when the day is empty. */
  read: AnyRead;
  revealedId: string | null;
  onRevealed: () => void;
};

export function DayList(_props: DayListProps) {
  return null;
}
