// A patient's invoices beside their ledger. Colleagues change charges and delete visits too, and the answers come one after
// the other: when they differ, all are read again.
import { useEffect, useRef } from "react";
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useSame } from "../../workspace/reads/use-same.ts";
import { usePatientInvoices } from "../payments/use-patient-invoices.ts";
import { totalIqdOf } from "./ledger-lines.ts";
import { notifyLedgerChanged } from "./notify-ledger-changed.ts";
import type { Ledger } from "./use-mx-editor.ts";

/** An answer that was on its way by then may be as old as the last one. */
const ONCE_MORE_MS = 2000;

export function useChargedInvoices({
  patientId,
  visits,
  mx,
}: Pick<Ledger, "patientId" | "visits" | "mx">): Read<Invoice[]> {
  const invoices = usePatientInvoices(patientId);
  // Answers that say the same again are no reason to ask again.
  const charges = useSame(mx.value);
  const billed = useSame(invoices.value);
  const ledger = useRef([visits, mx]);
  ledger.current = [visits, mx];
  useEffect(() => {
    if (!charges || !billed || hasCharges(billed, charges)) return;
    const readAll = () => {
      notifyLedgerChanged(patientId);
      for (const { reload } of ledger.current) void reload();
    };
    readAll();
    const timer = setTimeout(readAll, ONCE_MORE_MS);
    return () => clearTimeout(timer);
  }, [patientId, charges, billed]);
  return invoices;
}

function hasCharges(invoices: Invoice[], mx: MxByVisit): boolean {
  const totals = new Map(invoices.map(({ visitId, totalIqd }) => [visitId, totalIqd]));
  return Object.keys(mx).every((visitId) => totals.get(visitId) === totalIqdOf(mx, visitId));
}
