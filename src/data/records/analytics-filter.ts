/** The question of every analytics read. */
export type AnalyticsFilter = {
  /** Like "2025-03". When there are any, `range` is ignored. */
  months?: string[];
  range?: "3m" | "6m" | "12m" | "ytd";
  /** Name of one billed item, or "all". */
  procdrug?: string;
  /** One chief complaint, or "all". */
  chief?: string;
  /** A staff member's id, or "shared" for the shared pool alone; left out for everyone. */
  clinician?: string;
  patient?: string;
  paymentStatus?: "outstanding" | "paid" | "all";
};
