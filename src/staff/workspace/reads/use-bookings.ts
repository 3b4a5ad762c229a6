// The bookings of some weeks. In a clinic after years these are thousands, so the day that somebody looks at is read first, and
// shows while the others are on their way. What isn't known is not free: ask `isKnown` before saying anything of a day.
//
//   const { read, isKnown, ofDay } = useBookings(day, span);
//   const { rows, change } = useRowChanges(read, () => db.listReservations(span));
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, Iso } from "../../../data/records/session.ts";
import { dayKeyInTz, spanOfDays, type Time } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { useClinicZone } from "../use-clinic-zone.ts";
import { type AnyRead, type Read, useClinicRead, useClinicReadWhen } from "./use-read.ts";

type Span = { from: Iso; to: Iso };
/** One object, because `isKnown` is made anew with another one. */
const NO_GAPS: Span[] = [];

type Told = { span: Span; missing: Span[]; isOwn: boolean };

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
  const [needsDay, noteNeed] = useState(true);
  const first = useClinicReadWhen(needsDay, "listReservations", daySpan);
  const all = useClinicRead("listReservations", span);

  /** Which days `all.last` has, and whether the clinic has told them to this page. */
  const told = useRef<Told>({ span, missing: NO_GAPS, isOwn: false });
  if (all.value) {
    const isOwn = !all.signals.servedFromCache || (told.current.span === span && told.current.isOwn);
    told.current = { span, missing: all.signals.missing ?? NO_GAPS, isOwn };
  }
  const { span: known, missing, isOwn } = told.current;
  const hasWeeks = all.last !== undefined;
  const needs = !(hasWeeks && isOwn && known.from <= daySpan.from && daySpan.to <= known.to);
  /** An answer from before the weeks came may be old when the day is needed again. */
  const spent = useRef<Reservation[]>(undefined);
  if (needs !== needsDay) {
    spent.current = first.last;
    noteNeed(needs);
  }
  const ofDayAlone = needs && first.value !== spent.current ? first.value : undefined;
  const hasDay = ofDayAlone !== undefined;
  const isKnown = useMemo(() => {
    const dayOf = (time: Time) => dayKeyInTz(time, zone);
    const [from, end] = [dayOf(known.from), dayOf(known.to)];
    const gaps = missing.map((part) => [dayOf(part.from), dayOf(Date.parse(part.to) - 1)] as const);
    const isTold = (asked: DayKey) =>
      from <= asked && asked < end && !gaps.some(([first, last]) => first <= asked && asked <= last);
    return (asked: DayKey) => (hasDay && asked === day) || (hasWeeks && isTold(asked));
  }, [hasWeeks, known, missing, hasDay, day, zone]);

  const rows = useMemo(
    () => (ofDayAlone ? withDay(all.last ?? [], ofDayAlone, daySpan) : all.last),
    [all.last, ofDayAlone, daySpan],
  );

  // The weeks may take long, and must not begin anew with every arrival that somebody notes meanwhile. So what is saved until
  // then is put into them when they come.
  const saved = useRef<Update[]>([]);
  const latest = useRef({ first, all, rows, daySpan });
  latest.current = { first, all, rows, daySpan };
  const { isLoading } = all;
  useEffect(() => {
    const updates = saved.current;
    const { all } = latest.current;
    if (isLoading || updates.length === 0) return;
    saved.current = [];
    if (all.value) all.change((rows) => updates.reduce((now, update) => update(now), rows));
  }, [isLoading]);
  const change = useCallback((update: Update) => {
    const { first, all, rows = [], daySpan } = latest.current;
    first.change((ofDay) => changeDay(update, rows, ofDay, daySpan));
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
  const ofDay = isKnown(day)
    ? { ...(hasDay ? first : read), failure: first.failure, isLoading: false }
    : { ...first, value: undefined, isLoading: isOnItsWay };
  return { read, isKnown, ofDay: { ...ofDay, reload, retry } };
}

const isIn =
  ({ from, to }: Span) =>
  ({ slotStart }: Reservation) =>
    from <= slotStart && slotStart < to;

const idsOf = (rows: Reservation[]) => new Set(rows.map(({ id }) => id));

/** The rows, but those of one day as they were read apart. */
function withDay(rows: Reservation[], ofDay: Reservation[], day: Span): Reservation[] {
  const [isOfDay, ids] = [isIn(day), idsOf(ofDay)];
  return [...rows.filter((row) => !isOfDay(row) && !ids.has(row.id)), ...ofDay];
}

/** A booking may come into the day from another one. One that has left it stays among them until they are read again. */
function changeDay(update: Update, rows: Reservation[], ofDay: Reservation[], day: Span): Reservation[] {
  const [isOfDay, ids] = [isIn(day), idsOf(ofDay)];
  return update(withDay(rows, ofDay, day)).filter((row) => isOfDay(row) || ids.has(row.id));
}
