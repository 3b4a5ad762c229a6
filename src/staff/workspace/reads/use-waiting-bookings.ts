import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { type BookingWrite, waitingBookings } from "../../../data/offline/reads/waiting-bookings.ts";
import { getSyncSnapshot, subscribeSync } from "../../../data/offline/sync-status.ts";
import type { Id } from "../../../data/records/session.ts";

/** Changes whenever a write begins to wait, is sent or is refused. */
function queueState(): string {
  const { queued, attention, queuedPulse } = getSyncSnapshot();
  return `${queued} ${attention} ${queuedPulse}`;
}

/**
 * The bookings whose decision or arrival waits on this device, also after the page was loaded anew. When the clinic has taken
 * or refused it, the booking counts as waiting until `relist` has read what became of it.
 */
export function useWaitingBookings(what: BookingWrite, relist: () => Promise<unknown>): ReadonlySet<Id> {
  const state = useSyncExternalStore(subscribeSync, queueState);
  const [waiting, setWaiting] = useState<ReadonlySet<Id>>(new Set());
  const latest = useRef(waiting);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the queue is read whenever its state changes
  useEffect(() => {
    let isLatest = true;
    const show = (next: ReadonlySet<Id>) => {
      if (!isLatest) return;
      latest.current = next;
      setWaiting(next);
    };
    void (async () => {
      const now = await waitingBookings(what);
      const all = new Set([...latest.current, ...now]);
      if (all.size > latest.current.size) show(all);
      if (all.size > now.size) {
        await relist();
        show(now);
      }
    })();
    return () => {
      isLatest = false;
    };
  }, [state, what, relist]);
  return waiting;
}
