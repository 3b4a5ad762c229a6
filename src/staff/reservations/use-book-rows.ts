// The bookings in the appointment book: those of some weeks, and the requests that wait for an answer, whatever their day.
// Both are read apart, and changed together.
import { useCallback, useEffect, useMemo } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { countWaitingRequests, reportWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { withRequests } from "./book-lists.ts";

const REQUESTS = { status: "requested" } as const;

export function useBookRows(span: { from: string; to: string }) {
  const { db } = useStaff();
  const ofWeeks = useClinicRead("listReservations", span);
  const waiting = useClinicRead("listReservations", REQUESTS);
  // The requests stand above the days, and would push them down if they came later.
  const read = waiting.isLoading
    ? { ...ofWeeks, value: undefined, last: undefined, isLoading: true }
    : ofWeeks;

  // The bookings of the month before stay until those of the next one are there.
  const ofSpan = read.failure === undefined ? read.last : read.value;
  const requests = waiting.value;
  const value = useMemo(() => ofSpan && withRequests(ofSpan, requests), [ofSpan, requests]);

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
  return { read: { ...read, retry }, rows, change, changing, reload };
}
