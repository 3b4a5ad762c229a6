// Figures for the owner and the dentists, worked out whenever they are read.
import type { AnalyticsBundle } from "../../../src/data/records/analytics.ts";
import type { StaffMember } from "../../../src/data/records/session.ts";
import type { Area } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { storageUsage } from "../../core/uploads.ts";
import { formerStaffOfClinic, staffOfClinic } from "../staff/staff.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { readEarners } from "./billed-lines.ts";
import { readPatientLedger, sumItems } from "./billing.ts";
import { readQuestion } from "./question.ts";
import { makeReport } from "./report.ts";

export const analytics: Area = {
  name: "analytics",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // All four routes get this one object, so a change to who may read, or to isLong, reaches each
    // of them.
    const rules = { may: dentist, isLong: () => true };
    staff.get("/api/staff/analytics", makeReport, rules);
    staff.get(
      "/api/staff/analytics/bundle",
      (call): AnalyticsBundle => ({
        staff: staffToChoose(call),
        analytics: makeReport(call),
        storage: storageUsage(platform, call.who.clinicId),
      }),
      rules,
    );
    staff.get("/api/staff/analytics/billing/patient", readPatientLedger, rules);
    staff.get("/api/staff/analytics/billing/items", sumItems, rules);
  },
};

function staffToChoose(call: Call<Staff>): AnalyticsBundle["staff"] {
  const { platform, who } = call;
  const question = readQuestion(call);
  // readEarners sets the chosen clinician aside. Otherwise choosing one dentist would drop former
  // colleagues who also billed in the period from the list. The months, patient and payment
  // filters still narrow it.
  const earners = readEarners(call, question);
  // Whoever is chosen stays so in another period.
  const hasFigures = ({ id }: StaffMember) => earners.has(id) || id === question.clinician;
  const former = formerStaffOfClinic(platform, who.clinicId).filter(hasFigures);
  // Current staff are listed with or without figures, former staff only if hasFigures lets them
  // through. Someone who now has another role but billed visits in the period gets wasDentist, and
  // a former member can carry both marks. The spreads make copies, so the records from the staff
  // area stay unchanged.
  return [
    ...staffOfClinic(platform, who.clinicId),
    ...former.map((member) => ({ ...member, hasLeft: true as const })),
  ].map((member) =>
    member.role !== "clinician" && hasFigures(member) ? { ...member, wasDentist: true as const } : member,
  );
}
