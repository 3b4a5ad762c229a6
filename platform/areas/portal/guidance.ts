// What the clinic has written for a patient: the plan, advice and medicines. The portal has its own names for the
// fields.
import type { Regimen } from "../../../src/data/records/chart.ts";
import type { PlanStep } from "../../../src/data/records/patients.ts";
import type { SharedAdvice, SharedPlan, SharedRegimen, Visible } from "../../../src/data/records/portal.ts";
import { timingOf } from "../../../src/data/tables/regimens.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import { livePlan } from "../chart/plan.ts";
import { regimensOf } from "../chart/prescriptions.ts";
import { seenByPatient } from "../staff/sharing.ts";
import { portalRoutes } from "./patient-access.ts";

export const portalGuidance: Area = {
  name: "portal-guidance",
  routes(app, platform) {
    const patient = portalRoutes(app, platform);
    patient.get("/api/portal/plan", ({ who }) => {
      const plan = sharedPlan(platform, who.patientId);
      if (!plan) throw notFound();
      return plan;
    });
    patient.get("/api/portal/advice", ({ who }) => seenByPatient(adviceFor(platform, who.patientId)));
    patient.get("/api/portal/regimens", ({ who }) =>
      seenByPatient(regimensFor(platform, who.patientId)).map(({ status: _, ...line }) => line),
    );
  },
};

/**
 * The titles of the steps; their notes are the staff's. Null when no current or next step has one. Staff write steps in
 * one language, so both languages get the same text.
 */
export function sharedPlan(platform: Platform, patientId: string): SharedPlan | null {
  const steps = livePlan(platform, patientId);
  const titleOf = (at: PlanStep["stage"]) => steps.find(({ stage }) => stage === at)?.title ?? "";
  const [plan, next] = [titleOf("current"), titleOf("next")];
  return plan || next ? { planAr: plan, planEn: plan, nextAr: next, nextEn: next } : null;
}

/** Also what is hidden from the patient. */
export const adviceFor = ({ store }: Platform, patientId: string): (SharedAdvice & Visible)[] =>
  store.all(
    `select id, kind, titleAr, title as titleEn, bodyAr, body as bodyEn, shareToPatient as visible from advice
     where patientId = ? and archivedAt is null order by createdAt, rowid`,
    patientId,
  );

type Medicine = SharedRegimen & Pick<Regimen, "status"> & Visible;

/** Also what is hidden from the patient. Medicines that were stopped or are finished always are. */
export const regimensFor = (platform: Platform, patientId: string): Medicine[] =>
  regimensOf(platform, patientId)
    .filter(({ archivedAt }) => !archivedAt)
    .map((regimen) => {
      const { id, drugName, drugNameAr, strength, form, doseQty, frequency, frequencyText } = regimen;
      const { prn, route, duration, instructionsAr, status, since } = regimen;
      return {
        ...{ id, drugName, drugNameAr, strength, form, doseQty, frequency, frequencyText, prn },
        ...{ timing: timingOf(regimen), route, duration, instructionsAr },
        ...{ instructionsEn: regimen.instructions, since, status },
        visible: regimen.shareToPatient && status === "active",
      };
    });
