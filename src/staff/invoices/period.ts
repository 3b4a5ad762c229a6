// The periods that the list can be narrowed to. They have no end, so that an invoice with a later date is in all of them.
import type { DayKey } from "../../data/records/session.ts";
import { weekStart } from "../../data/tables/day-keys.ts";

export const INVOICE_PERIODS = ["today", "week", "month", "all"] as const;
export type InvoicePeriod = (typeof INVOICE_PERIODS)[number];

/** The period's first day; none for all time. */
export function periodStart(period: InvoicePeriod, today: DayKey): DayKey | undefined {
  if (period === "all") return undefined;
  if (period === "month") return `${today.slice(0, 7)}-01`;
  return period === "week" ? weekStart(today) : today;
}
