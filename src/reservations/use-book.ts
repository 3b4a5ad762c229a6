// The appointment book's bookings, for this week, the next two, and the month that its calendar shows. They are read again
// every half minute; a change that is on its way stays on the screen meanwhile.
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { DayKey, Id } from "../data/records/session.ts";
import { spanOfDays, todayKeyInTz } from "../data/tables/clinic-days.ts";
import { addDays, weekStart } from "../data/tables/day-keys.ts";
import { reservationsWindow } from "../data/tables/reservations-window.ts";
import { useVisibleInterval } from "../kit/use-visible-interval.ts";
import { countWaitingRequests, reportWaitingRequests } from "../shell/services/waiting-requests.ts";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";

const RELIST_MS = 30_000;
const MINUTE_MS = 60_000;
const REVEALED_MS = 2000;
/** Three weeks are shown beside the month. */
export const STRIP_DAYS = 21;

export type CalendarView = "3week" | "month";

/** `isResting`: somebody is filling in a booking, and the page behind needn't move. */
export function useBook(isResting: boolean) {
  const { db, refreshNotifications } = useStaff();
  const zone = useClinicZone();
  const [view, setView] = useState<CalendarView>("3week");
  const [monthOffset, setMonthOffset] = useState(0);
  const span = useMemo(() => reservationsWindow(monthOffset, zone), [monthOffset, zone]);
  const read = useClinicRead("listReservations", span);
  // The bookings of the month before stay until those of the next one are there.
  const value = read.failure === undefined ? read.last : read.value;
  const { rows, change } = useRowChanges({ ...read, value }, () => db.listReservations(span));

  const isKnown = read.value !== undefined;
  useEffect(() => {
    if (isKnown) reportWaitingRequests(countWaitingRequests(rows));
  }, [isKnown, rows]);

  const { reload } = read;
  const relist = useCallback(async () => {
    await reload();
    await refreshNotifications();
  }, [reload, refreshNotifications]);
  useVisibleInterval(() => void (isResting || relist()), RELIST_MS);

  const [now, setNow] = useState(Date.now);
  useVisibleInterval(() => setNow(Date.now()), MINUTE_MS);

  const today = todayKeyInTz(zone);
  /** Null is today. */
  const [chosenDay, chooseDay] = useState<DayKey | null>(null);

  const showMonth = useCallback(
    (offset: number) => {
      setMonthOffset(offset);
      const next = reservationsWindow(offset, zone);
      chooseDay((day) => (day && isWithin(day, next, zone) ? day : null));
    },
    [zone],
  );

  /** Its bookings are read first if they are not here yet. */
  const showDay = useCallback(
    (day: DayKey) => {
      chooseDay(day);
      const start = weekStart(todayKeyInTz(zone));
      if (start <= day && day < addDays(start, STRIP_DAYS)) return;
      setView("month");
      setMonthOffset(monthsFromNow(day, zone));
    },
    [zone],
  );

  const [revealedId, setRevealedId] = useState<Id | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const reveal = useCallback(
    (id: Id, day: DayKey) => {
      clearTimeout(timer.current);
      showDay(day);
      setRevealedId(id);
    },
    [showDay],
  );
  /** To be called when the booking is on the screen, which may take a while if its month has to be read first. */
  const noteRevealed = useCallback(() => {
    clearTimeout(timer.current);
    timer.current = setTimeout(setRevealedId, REVEALED_MS, null);
  }, []);

  return {
    ...{ read, rows, change, relist, zone, now, today, view, setView, monthOffset, showMonth, showDay },
    day: chosenDay ?? today,
    ...{ revealedId, reveal, noteRevealed },
  };
}

function isWithin(day: DayKey, { from, to }: { from: string; to: string }, zone: string): boolean {
  const { from: midnight } = spanOfDays(day, day, zone);
  return from <= midnight && midnight < to;
}

function monthsFromNow(day: DayKey, zone: string): number {
  const monthOf = (key: DayKey) => Number(key.slice(0, 4)) * 12 + Number(key.slice(5, 7));
  return monthOf(day) - monthOf(todayKeyInTz(zone));
}
