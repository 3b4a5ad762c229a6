/** The question of every analytics read. */
export type AnalyticsFilter = {
  /** "2025-03" and so on; when there are any, `range` does not count. */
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
