// What the chart's cards draw with: colours of stages and statuses, the shapes of teeth, the choices of minutes.
import type { ToothRecord } from "../../data/records/chart.ts";
import type { PlanStep } from "../../data/records/patients.ts";

export const STAGE_COLORS: Record<PlanStep["stage"], string> = {
  past: "var(--ink-soft)",
  current: "var(--cta)",
  next: "var(--accent)",
};

/** In the order in which a plan is read. */
export const PLAN_STAGES = Object.keys(STAGE_COLORS) as PlanStep["stage"][];

export const TOOTH_STATUSES: readonly { id: ToothRecord["status"]; color: string }[] = [
  { id: "ok", color: "var(--ok)" },
  { id: "watch", color: "var(--warn)" },
  { id: "problem", color: "var(--danger)" },
];

export const DENTITIONS = ["permanent", "mixed", "primary"] as const;

/** Outlines in a cell of 40 by 62, for an upper tooth. */
export const TOOTH_SHAPES = {
  incisor:
    "M16 4 h8 a2 2 0 0 1 2 2 v14 a4 4 0 0 1 -4 4 h-4 a4 4 0 0 1 -4 -4 v-14 a2 2 0 0 1 2 -2 z M18 24 l2 22 l2 -22 z",
  canine: "M20 3 l9 10 v9 a6 6 0 0 1 -6 6 h-6 a6 6 0 0 1 -6 -6 v-9 z M17 28 l3 22 l3 -22 z",
  premolar: "M12 8 a8 6 0 0 1 16 0 v12 a6 6 0 0 1 -6 6 h-4 a6 6 0 0 1 -6 -6 z M17 26 l3 20 l3 -20 z",
  molar:
    "M10 8 a4 4 0 0 1 4 -4 h12 a4 4 0 0 1 4 4 v13 a6 6 0 0 1 -6 6 h-8 a6 6 0 0 1 -6 -6 z M14 27 l1 18 l3 -18 z M26 27 l-1 18 l-3 -18 z",
};

/** When a visit may begin within an hour. */
export const VISIT_MINUTES = [0, 15, 30, 45];
