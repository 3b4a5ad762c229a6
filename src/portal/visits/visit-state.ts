import type { PortalVisit } from "../../data/records/portal.ts";
import { localInputToISO } from "../../data/tables/clinic-days.ts";
import type { PortalTexts } from "../dictionary/en.ts";

const CALLED_OFF = { en: "Canceled by the clinic", ar: "ألغت العيادة الموعد" };

/** "declined": the clinic has said no to a request, or canceled a visit. */
export type VisitState = "booked" | "requested" | "declined";

export function visitState({ status, kind }: Pick<PortalVisit, "kind"> & Partial<PortalVisit>): VisitState {
  const given = status ?? kind;
  if (given === "canceled") return "declined";
  return given === "requested" ? "requested" : "booked";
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
  const declined = kind === "called_off" ? CALLED_OFF[isAr ? "ar" : "en"] : t.w3Declined;
  return { booked: null, requested: t.w3ReqPill, declined }[state];
}
