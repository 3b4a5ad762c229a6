// The clinic's price list of drugs and materials, and how much discount needs no approval.
import type { BillableItem, BillingSettings } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { staffFailure } from "../../requests/request-errors.ts";
import { type ClientRef, plain } from "./method.ts";

export type BillableItemFields = Pick<BillableItem, "kind" | "name" | "nameAr" | "unit" | "unitPriceIqd">;

/** Without an id it is a new item. With a `sortOrder` it moves in the list. */
export type BillableItemToSave = BillableItemFields &
  Partial<Pick<BillableItem, "id" | "sortOrder">> &
  ClientRef;

/** The server may also refuse with a status of success. Then the answer has a text `error`. */
function notRefused<Answer extends { error?: unknown }>(answer: Answer): Answer {
  if (typeof answer?.error === "string") throw staffFailure("/billable-items", 400, answer);
  return answer;
}

const addItem = plain<[item: BillableItemToSave], BillableItem>("POST", "/billable-items", {
  pick: notRefused,
});
const changeItem = plain<[item: BillableItemToSave], BillableItem>(
  "PATCH",
  ({ id = "" }) => `/billable-items/${encodeURIComponent(id)}`,
  { pick: notRefused },
);

const itemsIn = (answer: { items?: BillableItem[]; error?: unknown }) => notRefused(answer).items ?? [];

export const priceMethods = {
  /** What can be billed, in its order. */
  getPriceList: plain<[], BillableItem[]>("GET", "/billable-items", { pick: itemsIn }),

  /** Archived ones too. */
  listBillableItems: plain<[], BillableItem[]>("GET", "/billable-items?includeArchived=1", { pick: itemsIn }),
  saveBillableItem: (item: BillableItemToSave) => (item.id ? changeItem(item) : addItem(item)),
  archiveBillableItem: plain<[id: Id], { ok?: boolean }>("DELETE", "/billable-items/{id}", {
    pick: notRefused,
  }),

  /** Only for the owner. */
  getBillingSettings: plain<[], BillingSettings>("GET", "/billing-settings"),
  setDiscountCap: plain<[percent: number], BillingSettings>("PUT", "/billing-settings", {
    body: (discountCapPct) => ({ discountCapPct }),
  }),
};
