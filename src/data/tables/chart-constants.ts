// What the chart's cards draw with: colours of stages and statuses, and the shapes of teeth.
import type { PlanStage } from "../records/patients.ts";

export const STAGE_COLORS: Record<PlanStage, string> = {
  past: "var(--ink-soft)",
  current: "var(--cta)",
  next: "var(--accent)",
};

/** The names of their texts in the dictionary. */
export const STAGE_LABELS = {
  past: "stagePast",
  current: "stageCurrent",
  next: "stageNext",
} as const satisfies Record<PlanStage, string>;

/**
 * `label` is the name of its text in the dictionary. `sign` is an outline around the point 0, 0: a dot, a triangle and a
 * diamond, because not everybody can tell the colours apart.
 */
export const TOOTH_STATUSES = [
  { id: "ok", label: "toothOk", color: "var(--ok)", sign: "M-4 0a4 4 0 1 0 8 0a4 4 0 1 0-8 0Z" },
  { id: "watch", label: "toothWatch", color: "var(--warn)", sign: "M0-4.8 5 3.8H-5Z" },
  { id: "problem", label: "toothProblem", color: "var(--danger)", sign: "M0-5.4 5.4 0 0 5.4-5.4 0Z" },
] as const satisfies readonly { id: string; label: string; color: string; sign: string }[];
export type ToothStatus = (typeof TOOTH_STATUSES)[number]["id"];

export const DENTITIONS = ["permanent", "mixed", "primary"] as const;
export type Dentition = (typeof DENTITIONS)[number];

/**
 * Outlines in a cell of 40 by 62, for an upper tooth: the root above, the crown below it, and the line between them. Under
 * the crown there is room for the number.
 */
export const TOOTH_SHAPES = {
  incisor:
    "M15 27 C15.5 18 17 9 18.6 6 C19.3 4.7 20.7 4.7 21.4 6 C23 9 24.5 18 25 27 C26.8 32 28 38 28 43 C28 44.6 27.2 45.4 25.8 45.4 H14.2 C12.8 45.4 12 44.6 12 43 C12 38 13.2 32 15 27 Z M15 27 Q20 23.5 25 27",
  canine:
    "M14.5 27 C15 17 17 7 18.6 4.2 C19.3 3 20.7 3 21.4 4.2 C23 7 25 17 25.5 27 C28 31 29 36 28 39 C27 41.5 23 44 21.2 46 C20.5 46.8 19.5 46.8 18.8 46 C17 44 13 41.5 12 39 C11 36 12 31 14.5 27 Z M14.5 27 Q20 23 25.5 27",
  premolar:
    "M13.5 27 C14 18 16.5 10 18.4 7 C19.2 5.8 20.8 5.8 21.6 7 C23.5 10 26 18 26.5 27 C29.5 31 30 37 28.6 40.5 C27.5 43 23 43.5 20 45.5 C17 43.5 12.5 43 11.4 40.5 C10 37 10.5 31 13.5 27 Z M13.5 27 Q20 24.5 26.5 27",
  molar:
    "M8 27 C8 19 8 10 11 5.6 C12 4.2 14 4.4 14.6 6 C16 10.5 16.5 16.5 20 18.5 C23.5 16.5 24 10.5 25.4 6 C26 4.4 28 4.2 29 5.6 C32 10 32 19 32 27 C35.4 32 35.4 39 33 42.6 C31 45.6 27 45.2 24.5 43.8 C22.5 42.6 21.5 42.2 20 42.2 C18.5 42.2 17.5 42.6 15.5 43.8 C13 45.2 9 45.6 7 42.6 C4.6 39 4.6 32 8 27 Z M8 27 Q20 24 32 27",
};
