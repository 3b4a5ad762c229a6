// The home's bookings, read again every half minute. Those of the chosen day are read first, then the weeks around today, then
// those that were moved far ahead. Whatever has not changed stays the same object, so that a reload without news renders nothing.
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { spanOfDays } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { onReturn } from "../../kit/on-return.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { useNamedStaff } from "../staff-kit/board/use-named-staff.ts";
import type { Bookings } from "../staff-kit/booking-file/use-link-file.ts";
import { useBookings } from "../workspace/reads/use-bookings.ts";
import { keyOfRead, useClinicRead, useRead } from "../workspace/reads/use-read.ts";
import { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useSame } from "../workspace/reads/use-same.ts";
import { useWaitingBookings } from "../workspace/reads/use-waiting-bookings.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { UNDO } from "../workspace/undo.ts";
import { useKeptDay } from "../workspace/use-chosen-day.ts";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { hasMovedOn, homeWindows, type Knowledge } from "./home-board.ts";

const COPY = {
  en: {
    finished: (name: string) => `${name}'s visit is finished`,
    goesOn: (name: string) => `${name}'s visit goes on`,
    undoOffline: "Undoing this needs a connection. Try again when you are back online.",
    undoFailed: (name: string) => `Could not undo this for ${name}.`,
  },
  ar: {
    finished: (name: string) => `انتهت زيارة ${name}`,
    goesOn: (name: string) => `زيارة ${name} مستمرة`,
    undoOffline: "التراجع يحتاج اتصالاً. أعد المحاولة بعد عودة الاتصال.",
    undoFailed: (name: string) => `تعذّر التراجع عن إنهاء زيارة ${name}.`,
  },
};

const RELOAD_MS = 30_000;
const NONE: never[] = [];

export function useHomeBookings() {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  const tz = useClinicZone();
  const { today, day, chooseDay } = useKeptDay();
  // a chosen day that has passed is no longer in the strip, so the home shows today again
  const hasPassed = day < today;
  const selectedKey = hasPassed ? today : day;
  // The home may stay open for weeks.
  const windows = useSame(homeWindows(tz));

  const staff = useClinicRead("getStaff");
  const { read, isKnown, ofDay } = useBookings(selectedKey, windows.main);
  const [isWeekRead, noteWeekRead] = useState(false);
  if (!isWeekRead && !read.isLoading) noteWeekRead(true);
  const readTail = () => db.listReservations(windows.tail);
  const tail = useRead(isWeekRead ? keyOfRead("listReservations", windows.tail) : null, () =>
    readTail().catch(readTail).catch(noteMissingTail),
  );

  const {
    rows: reservations,
    change,
    changing: finishing,
  } = useRowChanges(read, () => db.listReservations(spanOfDays(selectedKey, addDays(selectedKey, 1), tz)));

  const [now, setNow] = useState(Date.now);
  const moveOn = useCallback(
    () => setNow((last) => (hasMovedOn(reservations, tz, last, Date.now()) ? Date.now() : last)),
    [reservations, tz],
  );
  useEffect(() => onReturn(moveOn), [moveOn]);
  useVisibleInterval(() => {
    moveOn();
    void staff.reload();
    void read.reload();
    void tail.reload();
  }, RELOAD_MS);
  const retryAll = useRef(() => {});
  retryAll.current = () => {
    staff.retry();
    read.retry();
    tail.retry();
  };
  const retry = useCallback(() => retryAll.current(), []);

  /** Needs a network and never waits on this device, because colleagues rely on it at once. Neither does taking it back. */
  const finishVisit = useCallback(
    async ({ id, name, nameAr }: Reservation) => {
      const copy = COPY[lang];
      const who = inLanguage(name, nameAr, isAr);
      const set = async (status: "completed" | "arrived") => {
        const { outcome } = await change(id, { status }, () => db.updateReservation(id, { status }));
        return outcome;
      };
      // It stands in the failures too: nothing else takes this back.
      const undo = { label: UNDO[lang], run: () => void takeBack() };
      async function takeBack() {
        // The line may be gone while the device has a network.
        const outcome = navigator.onLine ? await set("arrived") : "unreachable";
        if (outcome === "ok") showToast(copy.goesOn(who));
        else showFailure(outcome === "unreachable" ? copy.undoOffline : copy.undoFailed(who), undo);
      }
      if (!navigator.onLine) showFailure(t.homeFinishOffline);
      else if ((await set("completed")) === "ok") showToast(copy.finished(who), undo);
      else showFailure(t.homeFinishFailed);
    },
    [db, lang, isAr, t, showToast, showFailure, change],
  );

  const { reload } = read;
  const arriving = useWaitingBookings("arrival", reload);
  const bookings = useMemo(
    (): Bookings => ({ show: (id, saved) => change(id, saved, async () => saved), reload }),
    [change, reload],
  );

  const isDayKnown = isKnown(selectedKey);
  const isFirstRead = !ofDay.isLoading && !staff.isLoading;
  const [hasOpened, noteOpened] = useState(false);
  if (!hasOpened && isFirstRead && isDayKnown) noteOpened(true);

  // Visits may have been moved from the chosen day to any other.
  const isComing = read.isLoading || tail.isLoading || !isWeekRead;
  const isMissing = Boolean(read.failure ?? tail.failure ?? tail.signals.missing);

  return {
    ...{ bookings, arriving, now, finishVisit, finishing, reservations, retry },
    ...{ today, selectedKey, chooseDay, isKnown },
    /** The first time, the day and its doctors show together. */
    loaded: hasOpened || isFirstRead,
    /** Of what shows. Where the chosen day should stand, its own failure does. */
    loadError: isDayKnown && Boolean(read.failure ?? staff.failure),
    ofDay: knowledge(isDayKnown, ofDay.isLoading),
    dayFailure: ofDay.failure,
    /** Other days are on their way. */
    isWeekComing: read.isLoading,
    ofPostponed: knowledge(!isComing && !isMissing, isComing),
    staff: useNamedStaff(useSame(staff.value ?? NONE), reservations),
    tail: useSame((!tail.failure && tail.value) || NONE),
  };
}

const knowledge = (isKnown: boolean, isComing: boolean): Knowledge =>
  isKnown ? "known" : isComing ? "coming" : "unknown";

function noteMissingTail(error: unknown): never {
  console.error(
    "[HomeVitals] far-reschedule tail read failed twice — «تم التأجيل» falls back to window-only coverage",
    error,
  );
  throw error;
}
