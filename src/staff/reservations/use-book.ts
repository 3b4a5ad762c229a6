// What the appointment book shows: this week, the next two, and the month in its calendar. Its bookings are read again every
// half minute; a change that is on its way stays on the screen meanwhile.
import { useCallback, useMemo, useState } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, Id } from "../../data/records/session.ts";
import { spanOfDays, todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { addDays, monthsBetween, weekStart } from "../../data/tables/day-keys.ts";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { dayKeyOf } from "../staff-kit/board/days.ts";
import { keyOfRead, reloadAnswersTo } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useKeptDay } from "../workspace/use-chosen-day.ts";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { useBookRows } from "./use-book-rows.ts";
import { useChangesInTurn } from "./use-changes-in-turn.ts";

const RELIST_MS = 30_000;
const MINUTE_MS = 60_000;
const REVEALED_MS = 2000;
/** The three weeks that the calendar shows instead of a month. */
const STRIP_DAYS = 21;

export type CalendarView = "3week" | "month";

/** `monthOffset`: 0 is this month. The bookings of that month are read, whether the calendar shows it or three weeks. */
type Shown = { view: CalendarView; monthOffset: number };

/** `isResting`: somebody is filling in a booking, and the page behind needn't move. */
export function useBook(isResting: boolean) {
  const { refreshNotifications } = useStaff();
  const zone = useClinicZone();
  const { today, day, chooseDay } = useKeptDay();
  const [{ view, monthOffset }, show] = useState(() => withDay(day, zone, { view: "3week", monthOffset: 0 }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves on with the weeks
  const span = useMemo(() => reservationsWindow(monthOffset, zone), [monthOffset, zone, today]);
  const { read, isKnown, ofDay, waiting, rows, change, changing, reload } = useBookRows(day, span);
  const write = useChangesInTurn(change, reload);

  const relist = useCallback(async () => {
    // The book stays open all day, and dentists come and go.
    reloadAnswersTo(keyOfRead("getStaff"));
    await reload();
    await refreshNotifications();
  }, [reload, refreshNotifications]);
  useVisibleInterval(() => void (isResting || relist()), RELIST_MS);

  const [now, setNow] = useState(Date.now);
  useVisibleInterval(() => setNow(Date.now()), MINUTE_MS);

  const setView = useCallback((next: CalendarView) => show((last) => ({ ...last, view: next })), []);

  const showMonth = useCallback(
    (offset: number) => {
      show((last) => ({ ...last, monthOffset: offset }));
      if (!isWithin(day, reservationsWindow(offset, zone), zone)) chooseDay(today);
    },
    [day, today, chooseDay, zone],
  );

  /** Brings the calendar to the day too. The day's bookings are read if they are not here yet. */
  const showDay = useCallback(
    (day: DayKey) => {
      chooseDay(day);
      show((last) => withDay(day, zone, last));
    },
    [chooseDay, zone],
  );

  /** A new object each time, so that a booking that is marked already is scrolled to again. */
  const [revealed, setRevealed] = useState<{ id: Id } | null>(null);
  const reveal = useCallback(
    (id: Id, day: DayKey) => {
      showDay(day);
      setRevealed({ id });
    },
    [showDay],
  );
  /** To be called when the booking is on the screen, which may take a while if its month has to be read first. */
  const noteRevealed = useCallback(() => {
    setTimeout(() => setRevealed((last) => (last === revealed ? null : last)), REVEALED_MS);
  }, [revealed]);

  const { change: changeAnswer } = read;

  /** Adds a booking that the clinic has just made, and leads to it those who have waited for it. */
  const addBooked = useCallback(
    (booking: Reservation, isAwaited: boolean) => {
      const day = dayKeyOf(booking, zone);
      if (isWithin(day, span, zone)) {
        // It may have been sent before, and its answer lost.
        changeAnswer((rows) => [...rows.filter(({ id }) => id !== booking.id), booking]);
      }
      // Others may be at the same time as the new one.
      void reload();
      if (isAwaited) reveal(booking.id, day);
    },
    [changeAnswer, reload, span, zone, reveal],
  );

  return {
    ...{
      read,
      isKnown,
      ofDay,
      waiting,
      rows,
      changing,
      write,
      relist,
      zone,
      now,
      today,
      view,
      setView,
      monthOffset,
      showMonth,
    },
    ...{ day, chooseDay, showDay, addBooked },
    ...{ revealedId: revealed?.id ?? null, reveal, noteRevealed },
  };
}

/** Turns to the day's month if the calendar doesn't show the day. */
function withDay(day: DayKey, zone: string, last: Shown): Shown {
  const today = todayKeyInTz(zone);
  const start = weekStart(today);
  const isInStrip = start <= day && day < addDays(start, STRIP_DAYS);
  return last.view === "3week" && isInStrip
    ? last
    : { view: "month", monthOffset: monthsBetween(today, day) };
}

function isWithin(day: DayKey, { from, to }: { from: string; to: string }, zone: string): boolean {
  const { from: midnight } = spanOfDays(day, day, zone);
  return from <= midnight && midnight < to;
}
