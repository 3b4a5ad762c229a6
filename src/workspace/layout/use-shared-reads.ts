// What the frame reads for all screens: the number of booking requests that wait for an answer, and, when the browser
// is idle, what the home and patient screens need first.
import { useEffect } from "react";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { everyWhileVisible } from "../../kit/use-visible-interval.ts";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { reportWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { screenForPath } from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";

const WAITING_EVERY_MS = 120_000;

export function useWaitingCount(): void {
  const { db } = useStaff();
  useEffect(() => {
    let isHere = true;
    const read = () => {
      if (document.hidden) return;
      db.countRequestedReservations().then(
        (count) => isHere && reportWaitingRequests(count),
        () => {}, // the last count stays
      );
    };
    read();
    const stop = everyWhileVisible(read, WAITING_EVERY_MS);
    return () => {
      isHere = false;
      stop();
      reportWaitingRequests(0); // the next person may work at another clinic
    };
  }, [db]);
}

export function useWarmReads(): void {
  const { db } = useStaff();
  useEffect(() => {
    if (!navigator.onLine) return;
    return whenIdle(() => {
      // The open screen has read its own already.
      const open = screenForPath(location.pathname);
      if (open !== "home") db.listReservations(reservationsWindow(0)).catch(() => {});
      if (open !== "profiles") db.listPatients("").catch(() => {});
    });
  }, [db]);
}
