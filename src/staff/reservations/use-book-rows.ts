// The bookings in the appointment book: those of the chosen day and of some weeks, and the requests that wait for an answer,
// whatever their day. They are read apart, and changed together.
import { useCallback, useEffect, useMemo } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import { countWaitingRequests, reportWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { useOwnPace } from "../workspace/reads/page-timer.ts";
import { useBookings } from "../workspace/reads/use-bookings.ts";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { withRequests } from "./book-lists.ts";

const REQUESTS = { status: "requested" } as const;

export function useBookRows(day: DayKey, span: { from: string; to: string }) {
  const { db } = useStaff();
  const { read: ofWeeks, isKnown, ofDay } = useBookings(day, span);
  const waiting = useClinicRead("listReservations", REQUESTS);
  useOwnPace(waiting);
  // The requests stand above the days, and would push them down if they came later.
  const read = waiting.isLoading
    ? { ...ofWeeks, value: undefined, last: undefined, isLoading: true }
    : ofWeeks;

  const known = read.value;
  const requests = waiting.value;
  // The requests also show when the days couldn't be read.
  const value = useMemo(
    () => (known || requests ? withRequests(known ?? [], requests) : undefined),
    [known, requests],
  );

  const [changeSpan, changeRequests] = [read.change, waiting.change];
  const changeBoth = useCallback(
    (update: (rows: Reservation[]) => Reservation[]) => {
      changeSpan(update);
      changeRequests(update);
    },
    [changeSpan, changeRequests],
  );
  const [reloadSpan, reloadRequests] = [read.reload, waiting.reload];
  const reload = useCallback(
    () => Promise.all([reloadSpan(), reloadRequests()]).then(() => {}),
    [reloadSpan, reloadRequests],
  );
  const readAgain = async () => {
    const asked = db.listReservations(REQUESTS).catch(() => undefined);
    return withRequests(await db.listReservations(span), await asked);
  };
  const { rows, change, changing } = useRowChanges({ ...read, value, change: changeBoth, reload }, readAgain);

  // Only the clinic's own answers count: the number that others have read may be newer than this device's copy.
  const isCopy = waiting.signals.servedFromCache;
  useEffect(() => {
    if (requests && !isCopy) reportWaitingRequests(countWaitingRequests(requests));
  }, [requests, isCopy]);

  const retry = () => {
    read.retry();
    void reloadRequests();
  };
  return {
    read: { ...read, retry },
    isKnown,
    ofDay: { ...ofDay, retry },
    waiting,
    rows,
    change,
    changing,
    reload,
  };
}
