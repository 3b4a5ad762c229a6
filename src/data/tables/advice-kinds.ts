// The kinds of advice with the names of their texts, in the order in which they are shown.
import type { Advice } from "../records/chart.ts";

export const ADVICE_KINDS = {
  routine: "advKindRoutine",
  condition: "advKindCondition",
  treatment: "advKindTreatment",
  post_op: "advKindPostOp",
  warning: "advKindWarning",
} as const satisfies Record<Advice["kind"], string>;

export const kindsInOrder = Object.keys(ADVICE_KINDS) as Advice["kind"][];
