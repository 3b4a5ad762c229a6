// The visit of which the alerts remind: the next confirmed one, if it begins within two days.
import type { PortalVisit } from "../../data/records/portal.ts";
import { visitStart } from "../../data/tables/coming-visits.ts";
import { visitState } from "../visits/visit-state.ts";

const SOON_MS = 48 * 60 * 60 * 1000;

/** `now` is in milliseconds. Visits begin by the clinic's clocks, wherever the phone is. */
export function nextVisitSoon(upcoming: PortalVisit[], now: number, zone: string): PortalVisit | null {
  let next: { visit: PortalVisit; start: number } | null = null;
  for (const visit of upcoming) {
    const start = visitStart(visit, zone);
    const isSoon = visitState(visit, now, zone) === "booked" && start >= now && start <= now + SOON_MS;
    if (isSoon && (!next || start < next.start)) next = { visit, start };
  }
  return next?.visit ?? null;
}
