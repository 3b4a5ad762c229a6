// The names of the texts for the kinds of advice.
import type { AdviceKind } from "../records/chart.ts";

export const ADVICE_LABELS = {
  routine: "advKindRoutine",
  condition: "advKindCondition",
  treatment: "advKindTreatment",
  post_op: "advKindPostOp",
  warning: "advKindWarning",
} as const satisfies Record<AdviceKind, string>;
