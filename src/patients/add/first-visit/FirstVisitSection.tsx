// The part of the add-patient screen that books a first visit.
import type { FirstVisit } from "./use-first-visit.ts";

export function FirstVisitSection(_: { visit: FirstVisit }) {
  return null;
}
