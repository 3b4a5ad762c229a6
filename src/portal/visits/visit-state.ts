import type { PortalVisit } from "../../data/records/portal.ts";
import { CALLED_OFF, UNANSWERED, visitStart } from "../../data/tables/coming-visits.ts";
import type { PortalTexts } from "../dictionary/en.ts";

/**
 * "declined": the clinic has said no to a request, or canceled a visit. "unanswered": the clinic has let the time of a request
 * pass, and can't accept it any more.
 */
export type VisitState = "booked" | "requested" | "unanswered" | "declined";

type Visit = Pick<PortalVisit, "dateKey" | "time" | "kind"> & Partial<PortalVisit>;

/** `readAt`: since when the visit is known to be so, in milliseconds. The clinic may have answered a request after that. */
export function visitState(visit: Visit, readAt: number, zone: string): VisitState {
  const given = visit.status ?? visit.kind;
  if (given === "canceled") return "declined";
  if (given !== "requested") return "booked";
  return visitStart(visit, zone) <= readAt ? "unanswered" : "requested";
}

/** Why the patient shouldn't come. Null for a visit that is confirmed. */
export function notConfirmed(
  { kind, state }: Pick<PortalVisit, "kind"> & { state: VisitState },
  isAr: boolean,
  t: PortalTexts,
): string | null {
  const lang = isAr ? "ar" : "en";
  const declined = kind === "called_off" ? CALLED_OFF[lang] : t.w3Declined;
  return { booked: null, requested: t.w3ReqPill, unanswered: UNANSWERED[lang], declined }[state];
}
