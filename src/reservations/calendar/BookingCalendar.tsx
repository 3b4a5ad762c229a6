// Three weeks or a month, with the number of bookings on each day.
import type { DayKey } from "../../data/records/session.ts";
import type { DayCount } from "../book-lists.ts";
import type { CalendarView } from "../use-book.ts";

type BookingCalendarProps = {
  view: CalendarView;
  /** 0 is this month. */
  monthOffset: number;
  onMonth: (offset: number) => void;
  counts: Map<DayKey, DayCount>;
  /** The chosen day. */
  day: DayKey;
  today: DayKey;
  onDay: (day: DayKey) => void;
};

export function BookingCalendar(_props: BookingCalendarProps) {
  return null;
}
