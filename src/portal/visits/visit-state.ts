import type { PortalVisit } from "../../data/records/portal.ts";
import type { PortalTexts } from "../dictionary/en.ts";

const CALLED_OFF = { en: "Canceled by the clinic", ar: "ألغت العيادة الموعد" };

/** "declined": the clinic has said no to a request, or canceled a visit. */
export type VisitState = "booked" | "requested" | "declined";

export function visitState({ status, kind }: Pick<PortalVisit, "kind"> & Partial<PortalVisit>): VisitState {
  const given = status ?? kind;
  if (given === "canceled") return "declined";
  return given === "requested" ? "requested" : "booked";
}

/** Why the patient shouldn't come. Null for a visit that is confirmed. */
export function notConfirmed(
  { kind, state }: Pick<PortalVisit, "kind"> & { state: VisitState },
  isAr: boolean,
  t: PortalTexts,
): string | null {
  const declined = kind === "called_off" ? CALLED_OFF[isAr ? "ar" : "en"] : t.w3Declined;
  return { booked: null, requested: t.w3ReqPill, declined }[state];
}
