// A patient's visits as a list of invoices: for the papers, and to name the last one at the billing desk.
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id, Iso } from "../../../data/records/session.ts";
import { allLinesOf, sumOf } from "./ledger-lines.ts";

export type VisitInvoiceSummary = {
  visitId: Id;
  /** Null until it has items. */
  invoiceNo: number | null;
  dateIso: Iso;
  chiefComplaint: string;
  /** Thousands of dinars. */
  mxTotal: number;
  itemCount: number;
};

/** Both `visits` and the answer begin with the newest. */
export const summariseVisitInvoices = (visits: Visit[], mx: MxByVisit): VisitInvoiceSummary[] =>
  visits.map((visit) => {
    const dateIso = visit.visitDate || visit.createdAt;
    return {
      visitId: visit.id,
      invoiceNo: visit.invoiceNo,
      dateIso,
      chiefComplaint: visit.chiefComplaint ?? "",
      mxTotal: sumOf(mx, visit.id),
      itemCount: allLinesOf(mx, visit.id).length,
    };
  });

/** The newest with items, or else the newest. */
export function lastInvoice(visits: Visit[], mx: MxByVisit): VisitInvoiceSummary | null {
  const all = summariseVisitInvoices(visits, mx);
  return all.find(({ itemCount }) => itemCount > 0) ?? all[0] ?? null;
}
