// Since when the patient's page is known, where that has to be said: the clinic couldn't be asked again, or hasn't answered
// for a while. Otherwise an old time would look confirmed.
import { useReducer } from "react";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { formatSentAt } from "../portal-dates.ts";

const OLD_MS = 5 * 60_000;
const LOOK_MS = 30_000;

export const isOld = (readAt: number): boolean => clinicNow() - readAt > OLD_MS;

/**
 * "9 Mar · 14:05" in the clinic's `zone`; empty as long as the page is up to date. `readAt` and `failedAt` are when the clinic
 * was last asked with success and without, in milliseconds.
 */
export function useAsOf(readAt: number, failedAt: number | null, isAr: boolean, zone: string): string {
  const [, lookAgain] = useReducer((count: number) => count + 1, 0);
  useVisibleInterval(lookAgain, LOOK_MS);
  const hasFailed = failedAt !== null && failedAt >= readAt;
  return hasFailed || isOld(readAt) ? formatSentAt(new Date(readAt).toISOString(), isAr, zone) : "";
}
