// How many bookings from the web site wait for the clinic's answer. A screen that reads them reports the number here,
// and every badge shows it. Null: they couldn't be read, so there may be some. Those that are known go on waiting.
import { useSyncExternalStore } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { isPendingRequest } from "../../data/tables/reservation-status.ts";

let count: number | null = 0;
const listeners = new Set<() => void>();

export const countWaitingRequests = (reservations: Pick<Reservation, "status">[]): number =>
  reservations.filter(({ status }) => isPendingRequest(status)).length;

export function reportWaitingRequests(reported: number | null): void {
  // `| 0` makes it a whole number, and 0 when it is no number
  const next = reported === null ? count || null : Math.max(0, reported | 0);
  if (next === count) return;
  count = next;
  for (const listener of listeners) listener();
}

export const useWaitingRequests = (): number | null =>
  useSyncExternalStore(
    subscribe,
    () => count,
    () => 0,
  );

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
