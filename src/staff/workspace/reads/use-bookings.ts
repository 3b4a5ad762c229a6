// The bookings of some weeks. In a clinic after years these are thousands, so the day that somebody looks at is read first, and
// shows while the others are on their way. What isn't known is not free: ask `isKnown` before saying anything of a day.
//
//   const { read, isKnown, ofDay } = useBookings(day, span);
//   const { rows, change } = useRowChanges(read, () => db.listReservations(span));
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, Iso } from "../../../data/records/session.ts";
import { dayKeyInTz, spanOfDays, type Time } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { useClinicZone } from "../use-clinic-zone.ts";
import { useOwnPace } from "./page-timer.ts";
import { type AnyRead, type Read, useClinicRead, useClinicReadWhen } from "./use-read.ts";

type Span = { from: Iso; to: Iso };

/** Which days the last answer for the weeks has, and whether the clinic has told them to this page. */
type Told = { span: Span; missing: Span[]; isOwn: boolean };
type Need = { needsDay: boolean; spent: Reservation[] | undefined };

type Update = (rows: Reservation[]) => Reservation[];

export type BookingsRead = {
  /**
   * Of all that is known, also of weeks that were asked for before. `isLoading`: more is on its way. `value` is undefined until
   * anything is known.
   */
  read: Read<Reservation[]>;
  /** Whether all bookings of the day are among them. */
  isKnown: (day: DayKey) => boolean;
  /** How the read of the chosen day is going. */
  ofDay: AnyRead;
};

export function useBookings(day: DayKey, span: Span): BookingsRead {
  const zone = useClinicZone();
  const daySpan = useMemo(() => spanOfDays(day, addDays(day, 1), zone), [day, zone]);
  /** `spent`: an answer from before the weeks came. It may be old when the day is needed again. */
  const [{ needsDay, spent }, noteNeed] = useState<Need>({ needsDay: true, spent: undefined });
  const first = useClinicReadWhen(needsDay, "listReservations", daySpan);
  const all = useClinicRead("listReservations", span);
  // The day and the weeks are read again together.
  useOwnPace(first);

  const [told, noteTold] = useState<Told>({ span, missing: [], isOwn: false });
  if (all.value) {
    const isOwn = !all.signals.servedFromCache || (told.span === span && told.isOwn);
    const now = { span, missing: all.signals.missing ?? [], isOwn };
    if (!isSame(told, now)) noteTold(now);
  }
  const hasWeeks = all.last !== undefined;
  const isTold = useMemo(() => {
    const dayOf = (time: Time) => dayKeyInTz(time, zone);
    const [from, end] = [dayOf(told.span.from), dayOf(told.span.to)];
    const gaps = told.missing.map((part) => [dayOf(part.from), dayOf(Date.parse(part.to) - 1)] as const);
    return (asked: DayKey) =>
      hasWeeks &&
      from <= asked &&
      asked < end &&
      !gaps.some(([first, last]) => first <= asked && asked <= last);
  }, [hasWeeks, told, zone]);

  const needs = !(told.isOwn && isTold(day));
  if (needs !== needsDay) noteNeed({ needsDay: needs, spent: first.last });
  const ofDayAlone = needs && first.value !== spent ? first.value : undefined;
  const hasDay = ofDayAlone !== undefined && !first.signals.missing;
  const isKnown = useCallback(
    (asked: DayKey) => (hasDay && asked === day) || isTold(asked),
    [hasDay, day, isTold],
  );

  /** Bookings that somebody has moved out of the day. Until the weeks come, no answer has them. */
  const [movedOut, noteMovedOut] = useState<Reservation[]>([]);
  if (!needs && movedOut.length > 0) noteMovedOut([]);
  const rows = useMemo(
    () => (ofDayAlone ? withDay(withMoved(all.last ?? [], movedOut), ofDayAlone, daySpan) : all.last),
    [all.last, movedOut, ofDayAlone, daySpan],
  );

  // The weeks may take long, and must not begin anew with every arrival that somebody notes meanwhile. So what is saved until
  // then is put into them when they come.
  const saved = useRef<Update[]>([]);
  const latest = useRef({ first, all, rows, needs, daySpan });
  latest.current = { first, all, rows, needs, daySpan };
  const { isLoading } = all;
  useEffect(() => {
    const updates = saved.current;
    const { all } = latest.current;
    if (isLoading || updates.length === 0) return;
    saved.current = [];
    if (all.value) all.change((rows) => updates.reduce((now, update) => update(now), rows));
  }, [isLoading]);
  const change = useCallback((update: Update) => {
    const { first, all, rows = [], needs, daySpan } = latest.current;
    const isOfDay = isIn(daySpan);
    if (needs) {
      noteMovedOut((known) => {
        const ids = idsOf([...(first.value ?? []), ...known]);
        return update(rows).filter((row) => ids.has(row.id) && !isOfDay(row));
      });
      first.change((ofDay) => update(withDay(rows, ofDay, daySpan)).filter(isOfDay));
    }
    if (all.isLoading) saved.current.push(update);
    else all.change(update);
  }, []);

  const [reloadFirst, reloadAll] = [first.reload, all.reload];
  const reload = useCallback(
    () => Promise.all([reloadFirst(), reloadAll()]).then(() => {}),
    [reloadFirst, reloadAll],
  );
  const retry = () => {
    first.retry();
    all.retry();
  };
  // `isKnown` tells of the missing days.
  const { missing: _missing, ...signals } = all.signals;
  const isOnItsWay = all.isLoading || first.isLoading;
  const read = {
    ...{ value: rows, last: rows, failure: all.failure, isLoading: isOnItsWay, signals },
    ...{ reload, retry, change },
  };
  const known = hasDay ? first : read;
  const ofDay = isKnown(day)
    ? { ...known, failure: first.failure ?? known.failure, isLoading: false }
    : { ...first, value: undefined, isLoading: isOnItsWay };
  return { read, isKnown, ofDay: { ...ofDay, reload, retry } };
}

const isIn =
  ({ from, to }: Span) =>
  ({ slotStart }: Reservation) =>
    from <= slotStart && slotStart < to;

const idsOf = (rows: Reservation[]) => new Set(rows.map(({ id }) => id));

const withMoved = (rows: Reservation[], moved: Reservation[]): Reservation[] => {
  const ids = idsOf(moved);
  return [...rows.filter(({ id }) => !ids.has(id)), ...moved];
};

/** The rows, but those of one day as they were read apart. */
function withDay(rows: Reservation[], ofDay: Reservation[], day: Span): Reservation[] {
  const [isOfDay, ids] = [isIn(day), idsOf(ofDay)];
  return [...rows.filter((row) => !isOfDay(row) && !ids.has(row.id)), ...ofDay];
}
