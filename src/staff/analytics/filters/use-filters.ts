// What the page's figures are about. The page holds it, so that a failed read takes nothing of it away.
import { useState } from "react";
import type { AnalyticsFilter, AnalyticsRange } from "../../../data/records/analytics-filter.ts";
import { useLeftState } from "../../workspace/use-as-left.ts";

/** A range that ends with this month, or single months. */
type Period = { range: AnalyticsRange } | { months: string[] };

/** "all" where nothing is narrowed. */
const AT_START = {
  period: { range: "6m" } as Period,
  /** Name of a procedure or a drug. It and the chief complaint exclude each other. */
  procdrug: "all",
  chief: "all",
  /** A staff member's id, or "shared". */
  clinician: "all",
};

type Filters = typeof AT_START;

export function useFilters() {
  const [filters, setFilters] = useLeftState("analytics", AT_START);
  /** On phones. */
  const [isRowOpen, setRowOpen] = useState(false);
  const change = (next: Partial<Filters>) => setFilters((last) => ({ ...last, ...next }));
  return {
    ...filters,
    isRowOpen,
    setRowOpen,
    setPeriod: (period: Period) => change({ period }),
    setProcdrug: (procdrug: string) => change({ procdrug, chief: "all" }),
    setChief: (chief: string) => change({ chief, procdrug: "all" }),
    setClinician: (clinician: string) => change({ clinician }),
    clear: () => change({ procdrug: "all", chief: "all", clinician: "all" }),
  };
}

export type FilterState = ReturnType<typeof useFilters>;

export function reportQuestion({ period, procdrug, chief, clinician }: Filters): AnalyticsFilter {
  return { ...period, procdrug, chief, ...(clinician !== "all" && { clinician }) };
}

/** Invoices know no chief complaint. "all" is left out. */
export function billingQuestion({ period, procdrug, clinician }: Filters): AnalyticsFilter {
  return {
    ...period,
    ...(procdrug !== "all" && { procdrug }),
    ...(clinician !== "all" && { clinician }),
  };
}
