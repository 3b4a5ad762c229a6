// The home's bookings, read again every half minute. Whatever has not changed stays the same object, so that a reload
// without news renders nothing.
import { useCallback, useEffect, useMemo, useState } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { onReturn } from "../../kit/on-return.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import type { Bookings } from "../staff-kit/booking-file/use-link-file.ts";
import { keyOfRead, useClinicRead, useRead } from "../workspace/reads/use-read.ts";
import { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useSame } from "../workspace/reads/use-same.ts";
import { useWaitingBookings } from "../workspace/reads/use-waiting-bookings.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { hasMovedOn, homeWindows } from "./home-board.ts";

const RELOAD_MS = 30_000;
const NONE: never[] = [];

export function useHomeBookings() {
  const { db, t, showFailure, closeFailure } = useStaff();
  const tz = useClinicZone();
  const [windows] = useState(() => homeWindows(tz));

  const staff = useClinicRead("getStaff");
  const main = useClinicRead("listReservations", windows.main);
  const readTail = () => db.listReservations(windows.tail);
  const tail = useRead(keyOfRead("listReservations", windows.tail), () =>
    readTail().catch(readTail).catch(noteMissingTail),
  );

  const {
    rows: reservations,
    change,
    changing: finishing,
  } = useRowChanges(main, () => db.listReservations(windows.main));

  const loadError = Boolean(main.failure ?? staff.failure);

  const [now, setNow] = useState(Date.now);
  const moveOn = useCallback(
    () => setNow((last) => (hasMovedOn(reservations, tz, last, Date.now()) ? Date.now() : last)),
    [reservations, tz],
  );
  useEffect(() => onReturn(moveOn), [moveOn]);
  useVisibleInterval(() => {
    moveOn();
    void staff.reload();
    void main.reload();
    void tail.reload();
  }, RELOAD_MS);
  const retry = () => {
    staff.retry();
    main.retry();
    tail.retry();
  };

  /** Needs a network and never waits on this device, because colleagues rely on it at once. */
  const finishVisit = useCallback(
    async ({ id }: Reservation) => {
      if (!navigator.onLine) return showFailure(t.homeFinishOffline);
      closeFailure();
      const finish = { status: "completed" } as const;
      const { outcome } = await change(id, finish, () => db.updateReservation(id, finish));
      if (outcome !== "ok") showFailure(t.homeFinishFailed);
    },
    [db, t, showFailure, closeFailure, change],
  );

  const { reload: reloadMain } = main;
  const arriving = useWaitingBookings("arrival", reloadMain);
  const bookings = useMemo(
    (): Bookings => ({
      show: (id, saved) => change(id, saved, async () => saved),
      reload: reloadMain,
    }),
    [change, reloadMain],
  );

  return {
    ...{ bookings, arriving },
    ...{ loadError, retry, now, finishVisit, finishing, reservations },
    /** All of it shows together at first. */
    loaded: loadError || ![staff, main, tail].some(({ isLoading }) => isLoading),
    /** False until the bookings and their doctors have been read: then they are unknown, not none. */
    isKnown: main.value !== undefined && staff.value !== undefined,
    staff: useSame(staff.value ?? NONE),
    tail: useSame((!tail.failure && tail.value) || NONE),
    postponedPartial: Boolean(tail.failure),
  };
}

function noteMissingTail(error: unknown): never {
  console.error(
    "[HomeVitals] far-reschedule tail read failed twice — «تم التأجيل» falls back to window-only coverage",
    error,
  );
  throw error;
}
