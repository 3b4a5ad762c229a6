/** Of months that end with this one; "ytd" begins with January. */
export const ANALYTICS_RANGES = ["3m", "6m", "12m", "ytd"] as const;
export type AnalyticsRange = (typeof ANALYTICS_RANGES)[number];

export const PAYMENT_FILTERS = ["all", "outstanding", "paid"] as const;
export type PaymentFilter = (typeof PAYMENT_FILTERS)[number];

/** The question of every analytics read. */
export type AnalyticsFilter = {
  /** Like "2025-03". When there are any, `range` is ignored. */
  months?: string[];
  range?: AnalyticsRange;
  /** Name of one billed item, or "all". */
  procdrug?: string;
  /** One chief complaint, or "all". */
  chief?: string;
  /** A staff member's id, or "shared" for the shared pool alone; left out for everyone. */
  clinician?: string;
  patient?: string;
  paymentStatus?: PaymentFilter;
};
