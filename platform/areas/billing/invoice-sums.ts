// The sums of an invoice, as SQL for a row of `visits`. Archived items and payments count in none.

/** An item's cost is stored in thousands. All sums must round it like this, item by item. */
export const COST_IQD = "cast(round(mxItems.cost * 1000) as integer)";

export const LIVE_ITEMS = "from mxItems where mxItems.visitId = visits.id and mxItems.archivedAt is null";

export const TOTAL_IQD = `(select coalesce(sum(${COST_IQD}), 0) ${LIVE_ITEMS})`;

/** What was paid, less refunds. */
export const PAID_IQD = `(
  select coalesce(sum(case payments.kind when 'refund' then -amountIqd else amountIqd end), 0)
  from payments where payments.visitId = visits.id and payments.archivedAt is null
)`;
