// How much discount staff may give without the owner's approval.
import { type BillingSettings, DEFAULT_DISCOUNT_CAP } from "../../../src/data/records/billing.ts";
import { fmtIqd, fmtQty } from "../../../src/data/tables/money.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import { finiteNumber, readChange } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { COST_IQD } from "./invoice-sums.ts";

const CAP = "discountCapPct";

export const billingSettings: Area = {
  name: "billing-settings",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/billing-settings", readSettings, { may: owner });
    staff.put("/api/staff/billing-settings", setCap, { may: owner });
  },
};

/**
 * Less than a whole call, so that a write elsewhere can hold the cap with just the platform and
 * the person who asks.
 */
type Asker = Pick<Call<Staff>, "platform" | "who">;

function readSettings({ platform, who }: Asker): BillingSettings {
  // Null stands for "never set". `??` lets a cap of 0 through, which `||` would replace with the
  // default.
  const own = readClinicValue<number | null>(platform, who.clinicId, CAP, null);
  return { discountCapPct: own ?? DEFAULT_DISCOUNT_CAP, isDefault: own === null };
}

function setCap(call: Call<Staff>): BillingSettings {
  const { discountCapPct } = readChange(call, { discountCapPct: finiteNumber(0, 100) });
  if (discountCapPct !== undefined) {
    writeClinicValue(call.platform, call.who.clinicId, CAP, discountCapPct);
  }
  // Read again, so that the answer shows what is now stored, with `isDefault` false after a write.
  return readSettings(call);
}

/**
 * To be called in the transaction of every write that gave or raised a discount. Lines below 0 are an invoice's
 * discounts, and the cap is a share of its other lines.
 */
export function holdDiscountCap(asker: Asker, visitId: string): void {
  if (owner(asker.who)) return;
  // Lines of 100,000, -6,000 and -4,000 give `charges` 100,000 and `discounts` 10,000, with the
  // sign turned. Both are 0 for a bill without lines. The new line has to be written before this
  // is called, or it would be missing from the sums.
  const { discounts, charges } = asker.platform.store.get(
    `select -coalesce(sum(min(${COST_IQD}, 0)), 0) as discounts, coalesce(sum(max(${COST_IQD}, 0)), 0) as charges
     from mxItems where visitId = ? and archivedAt is null`,
    visitId,
  ) as { discounts: number; charges: number };
  const { discountCapPct } = readSettings(asker);
  // Rounded to a whole dinar: 12.5% of 12,345 is 1,543.125, so 1,543 may be given. A bill without
  // charges allows no discount at all.
  const most = Math.round((charges * discountCapPct) / 100);
  if (discounts <= most) return;
  // Thrown after the write, so it has to leave the caller's transaction for the write to be
  // undone.
  throw new Refusal(409, "over_discount_cap", {
    messageAr: `لم يُحفظ الخصم: أقصاه ${fmtQty(discountCapPct, true)}٪ من الفاتورة، أي ${fmtIqd(most, true)} حالياً، ولا يمنح أكثر من ذلك إلا مالك العيادة.`,
    messageEn: `The discount wasn’t saved: it may be ${fmtQty(discountCapPct, false)}% of the bill, which is ${fmtIqd(most, false)} now. Only the clinic’s owner can give more.`,
  });
}
