// How much discount staff may give without the owner's approval.
import type { BillingSettings } from "../../../src/data/records/billing.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import { finiteNumber, readChange } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";

/** For clinics that have not set their own, in percent. */
const DEFAULT_CAP = 10;
const CAP = "discountCapPct";

export const billingSettings: Area = {
  name: "billing-settings",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/billing-settings", readSettings, { may: owner });
    staff.put("/api/staff/billing-settings", setCap, { may: owner });
  },
};

function readSettings({ platform, who }: Call<Staff>): BillingSettings {
  const own = readClinicValue<number | null>(platform, who.clinicId, CAP, null);
  return { discountCapPct: own ?? DEFAULT_CAP, isDefault: own === null };
}

function setCap(call: Call<Staff>): BillingSettings {
  const { discountCapPct } = readChange(call, { discountCapPct: finiteNumber(0, 100) });
  if (discountCapPct !== undefined) {
    writeClinicValue(call.platform, call.who.clinicId, CAP, discountCapPct);
  }
  return readSettings(call);
}
