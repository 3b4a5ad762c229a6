// Figures for the owner and the dentists, worked out whenever they are read.
import type { AnalyticsBundle } from "../../../src/data/records/analytics.ts";
import type { Area } from "../../core/platform.ts";
import { storageUsage } from "../../core/uploads.ts";
import { staffOfClinic } from "../staff/staff.ts";
import { dentist, staffRoutes } from "../staff/staff-access.ts";
import { readPatientLedger, sumItems } from "./billing.ts";
import { makeReport } from "./report.ts";

export const analytics: Area = {
  name: "analytics",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    const rules = { may: dentist, isLong: () => true };
    staff.get("/api/staff/analytics", makeReport, rules);
    staff.get(
      "/api/staff/analytics/bundle",
      (call): AnalyticsBundle => ({
        staff: staffOfClinic(platform, call.who.clinicId),
        analytics: makeReport(call),
        storage: storageUsage(platform, call.who.clinicId),
      }),
      rules,
    );
    staff.get("/api/staff/analytics/billing/patient", readPatientLedger, rules);
    staff.get("/api/staff/analytics/billing/items", sumItems, rules);
  },
};
