import type { PortalVisit } from "../../data/records/portal.ts";
import { localInputToISO } from "../../data/tables/clinic-days.ts";
import type { PortalTexts } from "../dictionary/en.ts";

const COPY = {
  en: { calledOff: "Canceled by the clinic", unanswered: "The clinic didn’t answer in time" },
  ar: { calledOff: "ألغت العيادة الموعد", unanswered: "لم تردّ العيادة على طلبك في وقته" },
};

/**
 * "declined": the clinic has said no to a request, or canceled a visit. "unanswered": the time of a request came before the
 * clinic's answer, which can't accept it any more.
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

/**
 * In milliseconds. A visit begins by the clinic's clocks, wherever the phone is, and one without a time counts as one at noon.
 * Not a number when it can't be read.
 */
export const visitStart = ({ dateKey, time }: Pick<PortalVisit, "dateKey" | "time">, zone: string): number =>
  Date.parse(localInputToISO(`${dateKey}T${(time || "12:00").padStart(5, "0")}`, zone) ?? "");

/** Why the patient shouldn't come. Null for a visit that is confirmed. */
export function notConfirmed(
  { kind, state }: Pick<PortalVisit, "kind"> & { state: VisitState },
  isAr: boolean,
  t: PortalTexts,
): string | null {
  const { calledOff, unanswered } = COPY[isAr ? "ar" : "en"];
  const declined = kind === "called_off" ? calledOff : t.w3Declined;
  return { booked: null, requested: t.w3ReqPill, unanswered, declined }[state];
}
