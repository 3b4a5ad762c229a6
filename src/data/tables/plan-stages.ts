// How a treatment plan is read, and how it moves on.
import { PLAN_STAGES, type PlanStage, type PlanStep } from "../records/patients.ts";

export const byStage = (one: PlanStep, other: PlanStep): number =>
  PLAN_STAGES.indexOf(one.stage) - PLAN_STAGES.indexOf(other.stage);

/** Where a step stands once the plan has moved on. Undefined if it leaves the plan. */
export const stageAfter = (stage: PlanStage): PlanStage | undefined =>
  PLAN_STAGES[PLAN_STAGES.indexOf(stage) - 1];

/** Without such a step the plan doesn't move on. */
export const firstToDo = (live: readonly PlanStep[]): PlanStep | undefined =>
  live.toSorted(byStage).find(({ stage }) => stageAfter(stage));
