// What the clinic has written for a patient: the plan, advice and medicines. The portal has its own names for the
// fields.
import type { SharedAdvice, SharedPlan, SharedRegimen } from "../../../src/data/records/portal.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import { livePlan } from "../chart/plan.ts";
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
    patient.get("/api/portal/advice", ({ who }) => sharedAdvice(platform, who.patientId));
    patient.get("/api/portal/regimens", ({ who }) => sharedRegimens(platform, who.patientId));
  },
};

/** Null without a current or next step. Staff write steps in one language, so both languages get the same text. */
function sharedPlan(platform: Platform, patientId: string): SharedPlan | null {
  const steps = livePlan(platform, patientId);
  const [current, next] = (["current", "next"] as const).map((at) => steps.find(({ stage }) => stage === at));
  if (!current && !next) return null;
  const plan = [current?.title, current?.notes].filter((text) => text?.trim()).join(" — ");
  const nextStep = next?.title ?? "";
  return { planAr: plan, planEn: plan, nextAr: nextStep, nextEn: nextStep };
}

const sharedAdvice = ({ store }: Platform, patientId: string): SharedAdvice[] =>
  store.all<SharedAdvice>(
    `select id, kind, titleAr, title as titleEn, bodyAr, body as bodyEn from advice
     where patientId = ? and shareToPatient and archivedAt is null order by createdAt, rowid`,
    patientId,
  );

/** Leaves out medicines that were stopped or are finished. */
const sharedRegimens = ({ store }: Platform, patientId: string): SharedRegimen[] =>
  store.all<SharedRegimen>(
    `select id, drugName, drugNameAr, strength, form, doseQty, frequency, frequencyText, prn, timing, route, duration,
       instructionsAr, instructions as instructionsEn from regimens
     where patientId = ? and shareToPatient and status = 'active' and archivedAt is null order by createdAt, rowid`,
    patientId,
  );
