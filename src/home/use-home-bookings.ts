// The home's bookings, read again every half minute and when somebody comes back to the page. Whatever has not changed
// stays the same object, so that a reload without news renders nothing.
import { useCallback, useEffect, useMemo, useState } from "react";
import { isOfflineReadFailure } from "../data/offline/reads/read-signals.ts";
import type { Reservation } from "../data/records/bookings.ts";
import { onReturn } from "../kit/on-return.ts";
import { useVisibleInterval } from "../kit/use-visible-interval.ts";
import { keyOfRead, useClinicRead, useRead } from "../workspace/reads/use-read.ts";
import { useSame } from "../workspace/reads/use-same.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { hasMovedOn, homeWindows } from "./home-board.ts";

const RELOAD_MS = 30_000;
const NONE: never[] = [];

export function useHomeBookings() {
  const { db, t, showFailure } = useStaff();
  const tz = useClinicZone();
  const [windows] = useState(homeWindows);

  const staff = useClinicRead("getStaff");
  const main = useClinicRead("listReservations", windows.main);
  const readTail = () => db.listReservations(windows.tail);
  const tail = useRead(keyOfRead("listReservations", windows.tail), () =>
    readTail().catch(readTail).catch(noteMissingTail),
  );

  const known = useSame(main.value ?? NONE);
  const [finishing, setFinishing] = useState<ReadonlySet<string>>(new Set());
  const reservations = useMemo(() => withFinished(known, finishing), [known, finishing]);

  const loadError = Boolean(main.failure ?? staff.failure);

  const [now, setNow] = useState(Date.now);
  const reload = useCallback(() => {
    setNow((last) => (hasMovedOn(known, tz, last, Date.now()) ? Date.now() : last));
    void staff.reload();
    void main.reload();
    void tail.reload();
  }, [known, tz, staff.reload, main.reload, tail.reload]);
  useVisibleInterval(reload, RELOAD_MS);
  useEffect(() => onReturn(reload), [reload]);
  const retry = () => {
    staff.retry();
    main.retry();
  };

  /** Needs a network and never waits on this device, because colleagues rely on it at once. */
  const finishVisit = useCallback(
    async ({ id }: Reservation) => {
      if (!navigator.onLine) return showFailure(t.homeFinishOffline);
      setFinishing((ids) => new Set(ids).add(id));
      try {
        await db.updateReservation(id, { status: "completed" }).catch(async (error) => {
          // the clinic may have saved it, and only the answer was lost
          const told = isOfflineReadFailure(error) ? await db.listReservations(windows.main) : [];
          if (!told.some((booking) => booking.id === id && booking.status === "completed")) throw error;
        });
        main.change((bookings) => withFinished(bookings, new Set([id])));
      } catch {
        showFailure(t.homeFinishFailed);
      }
      setFinishing((ids) => new Set([...ids].filter((other) => other !== id)));
    },
    [db, t, showFailure, windows, main.change],
  );

  return {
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

const withFinished = (bookings: Reservation[], ids: ReadonlySet<string>): Reservation[] =>
  bookings.map((booking) => (ids.has(booking.id) ? { ...booking, status: "completed" } : booking));

function noteMissingTail(error: unknown): never {
  console.error(
    "[HomeVitals] far-reschedule tail read failed twice — «تم التأجيل» falls back to window-only coverage",
    error,
  );
  throw error;
}
