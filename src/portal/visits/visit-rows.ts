// What a patient reads of one of their visits.
import type { PortalVisit, VisitChange } from "../../data/records/portal.ts";
import { visitStart } from "../../data/tables/coming-visits.ts";
import { noonOf } from "../../data/tables/day-keys.ts";
import { firstName } from "../../data/tables/first-name.ts";
import { dayChipParts, visitMetaLine } from "../portal-dates.ts";
import { visitState } from "./visit-state.ts";

/** `now`, and `readAt`, when the clinic was asked, are in milliseconds. `zone` is the clinic's. */
export function visitRow(visit: PortalVisit, isAr: boolean, now: number, readAt: number, zone: string) {
  const { id, slotMinutes, dateKey, time, declineReason } = visit;
  const { day, mon } = dayChipParts(noonOf(dateKey), isAr);
  return {
    id,
    slotMinutes: slotMinutes ?? null,
    dateKey,
    time,
    title: isAr ? visit.titleAr : visit.titleEn,
    day,
    month: mon,
    meta: visitMetaLine(visit, isAr),
    state: visitState(visit, readAt, zone),
    kind: visit.kind,
    hasBegun: visit.status === "arrived" || visitStart(visit, zone) <= now,
    declineReason: declineReason ?? null,
    ...whoseVisit(visit, isAr),
  };
}

/** What tells it apart from the family's other visits. */
export const whoseVisit = ({ forAr, forEn, note }: PortalVisit, isAr: boolean) => ({
  whose: (isAr ? forAr : forEn) || null,
  note: note ?? null,
});

export type VisitRow = ReturnType<typeof visitRow>;

/** The visit that the patient wants to cancel or move. */
export type ManageTarget = {
  mode: VisitChange;
  item: Pick<VisitRow, "id" | "title" | "slotMinutes" | "dateKey" | "time" | "whose" | "note">;
};

/** With the name in the page's own language only. */
export function greeting(displayName: string | undefined, isAr: boolean): string {
  const first = firstName(displayName ?? "");
  if (isAr) return first ? `مرحبًا ${first}` : "مرحبًا";
  return first ? `Hi ${first}` : "Hello";
}
