// Patients ask their clinic to delete their account. The clinic suspends their access, in the patient's file; until then they
// stay signed in. Their records stay with the clinic.
import { LONGEST_DELETION_REASON } from "../../../src/data/records/administration.ts";
import { nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { flag, optional, readFields, trimmedText } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { alertDesk } from "../alerts/alerts.ts";
import { patientRecords } from "../patients/patients.ts";
import { type PatientAsking, portalRoutes } from "./patient-access.ts";

export const portalAccountDeletion: Area = {
  name: "portal-account-deletion",
  routes(app, platform) {
    portalRoutes(app, platform).post("/api/portal/account/delete", askForDeletion);
  },
};

/**
 * Tells the desk and changes nothing in the account or its sessions. The patient is taken from the
 * session and not from the body, so nobody can ask on behalf of another.
 */
function askForDeletion(call: Call<PatientAsking>): { ok: true } {
  const { platform, who } = call;
  const { confirm, reason } = readFields(call.body, {
    confirm: flag,
    reason: optional(trimmedText(LONGEST_DELETION_REASON), ""),
  });
  // A false is a well-formed flag and gets through readFields, so it is turned away here, before
  // the alert goes out.
  if (!confirm) throw badRequest("confirm");
  const { fullName, fullNameAr } = patientRecords.own(call, who.patientId);
  // Empty parts are dropped before joining: without a reason the text ends after the English
  // sentence, with no " · " left hanging.
  const facts = [
    nameInAlert(fullName, fullNameAr),
    "طلب حذف حساب المريض — يرجى إيقاف دخوله إلى التطبيق",
    "asks to delete their account — please suspend their app access",
    reason,
  ];
  alertDesk(platform, who.clinicId, {
    type: "change",
    body: facts.filter(Boolean).join(" · "),
    ref: who.patientId,
    refKind: "patient",
    urgent: true,
  });
  return { ok: true };
}
