// The treatment plan: at most one live step for each stage.
import { PLAN_STAGES, type PlanStep } from "../../../src/data/records/patients.ts";
import { byStage, firstToDo, stageAfter } from "../../../src/data/tables/plan-stages.ts";
import { oneOf, optional, readFields, readGiven, text, textOrNull, trimmedText } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { patientRecords } from "../patients/patients.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

const steps = new Records<PlanStep>("planSteps", {
  id: true,
  patientId: true,
  stage: true,
  title: true,
  notes: true,
  archivedAt: true,
});

/**
 * The unique index covers live rows only: a patient can have one live step in a stage, but any
 * number of archived ones. Whatever changes a stage has to keep to this at each single write.
 */
export const plan: Area = {
  name: "plan",
  tables: `
    create table if not exists planSteps (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), stage text not null, title text not null, notes text not null,
      createdAt text not null, archivedAt text
    );
    create unique index if not exists livePlanStep on planSteps (patientId, stage) where archivedAt is null;
    create index if not exists planStepsOfPatient on planSteps (patientId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // Includes archived steps, oldest first, unlike livePlan.
    staff.get("/api/staff/patients/:id/plan-steps", (call) => {
      const { id } = patientRecords.own(call, call.path.id);
      return steps.list(platform, "where patientId = ? order by createdAt, rowid", id);
    });
    staff.create("/api/staff/patients/:id/plan-steps", {
      kind: "plan step",
      make: addStep,
      read: (call, id) => steps.made(call, id),
    });
    // Here make answers the patient's id, not a step's, and read turns it into the live plan as it
    // stands at that moment.
    staff.create("/api/staff/patients/:id/plan-steps/advance", {
      kind: "plan advance",
      make: advance,
      read: (_call, patientId) => livePlan(platform, patientId),
    });
    // The stage is not read here, so this route can't move a step into a stage that is taken.
    staff.patch("/api/staff/plan-steps/:id", (call) => {
      const step = steps.own(call, call.path.id);
      const given = readGiven(call.body, { title: trimmedText(), notes: text() });
      return steps.change(call, step.id, besideUnseen(call.body, step, given, ["notes"]));
    });
    staff.delete("/api/staff/plan-steps/:id", (call) => steps.archive(call, call.path.id));
  },
};

/** In the order of the stages. */
export const livePlan = (platform: Platform, patientId: string): PlanStep[] =>
  steps.list(platform, "where patientId = ? and archivedAt is null", patientId).sort(byStage);

function addStep(call: Call<Staff, "/api/staff/patients/:id/plan-steps">): string {
  const { platform } = call;
  const patientId = patientRecords.own(call, call.path.id).id;
  const step = readFields(call.body, {
    stage: oneOf(...PLAN_STAGES),
    title: optional(trimmedText(), ""),
    notes: optional(text(), ""),
  });
  // Looked up beforehand so that the caller gets a 409 with a code of its own. The unique index
  // alone would fail the insert without one.
  if (livePlan(platform, patientId).some(({ stage }) => stage === step.stage)) {
    throw new Refusal(409, "stage_taken");
  }
  return steps.add(call, { ...step, patientId, createdAt: platform.clock.iso() });
}

/** The first stage's step leaves the plan, and every other step moves on by one stage. Answers the patient's id. */
function advance(call: Call<Staff, "/api/staff/patients/:id/plan-steps/advance">): string {
  const { platform } = call;
  const patientId = patientRecords.own(call, call.path.id).id;
  const live = livePlan(platform, patientId);
  const ahead = firstToDo(live);
  // Names the step that the person was looking at, and may be left out. If two people send the id
  // of "Braces", the first request makes "Retainer" the step to do. The second then no longer
  // matches and gets the plan as it is. An id that is no step of this patient is ignored, and the
  // plan moves on.
  const { from } = readFields(call.body, { from: textOrNull() });
  // The person saw another plan, which a colleague has moved on since.
  if (from && from !== ahead?.id && steps.made(call, from)?.patientId === patientId) return patientId;
  // Comes after the check of from. If a colleague has already finished the last step, the person
  // gets the plan and not a 404.
  if (!ahead) throw notFound();
  // The order of livePlan is needed here: each step moves into the stage that the one before has
  // just left. If "next" became "current" before the current step had become "past", the unique
  // index would refuse the write.
  for (const { id, stage } of live) {
    const next = stageAfter(stage);
    if (next) steps.change(call, id, { stage: next });
    else steps.archive(call, id);
  }
  return patientId;
}
