// What the frame reads for all screens: how many bookings wait for an answer, and, while nothing else is to be done,
// what the home and patient screens will ask for first.
import { useEffect } from "react";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { reportWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { everyWhileVisible } from "../kit/use-visible-interval.ts";
import { useStaff } from "../staff-context.tsx";

const WAITING_EVERY_MS = 120_000;
const NO_IDLE_WAIT_MS = 3000;

export function useWaitingCount(): void {
  const { db } = useStaff();
  useEffect(() => {
    let isHere = true;
    const read = () => {
      if (document.hidden) return;
      db.countRequestedReservations().then(
        (count) => isHere && reportWaitingRequests(count),
        () => {}, // the last count stands
      );
    };
    read();
    const stop = everyWhileVisible(read, WAITING_EVERY_MS);
    return () => {
      isHere = false;
      stop();
      reportWaitingRequests(0); // whoever comes next may belong to another clinic
    };
  }, [db]);
}

export function useWarmReads(): void {
  const { db } = useStaff();
  useEffect(() => {
    if (!navigator.onLine) return;
    const warm = () => {
      db.listReservations(reservationsWindow(0)).catch(() => {});
      db.listPatients("").catch(() => {});
    };
    if ("requestIdleCallback" in window) {
      const idle = requestIdleCallback(warm);
      return () => cancelIdleCallback(idle);
    }
    const timer = setTimeout(warm, NO_IDLE_WAIT_MS);
    return () => clearTimeout(timer);
  }, [db]);
}
