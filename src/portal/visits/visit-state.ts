import type { PortalVisit } from "../../data/records/portal.ts";

/** "declined": the clinic has said no to a request, or canceled a visit. */
export type VisitState = "booked" | "requested" | "declined";

export function visitState({ status, kind }: Pick<PortalVisit, "kind"> & Partial<PortalVisit>): VisitState {
  const given = status ?? kind;
  if (given === "canceled") return "declined";
  return given === "requested" ? "requested" : "booked";
}
