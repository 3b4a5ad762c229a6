// What staff write on a visit.
import type { Visit } from "../records/patients.ts";

/**
 * The keys also make up VisitTexts and NAMES, so a text added here is copied by textsOf and looked
 * at by hasText as well.
 */
export const NO_TEXTS = {
  chiefComplaint: "",
  duration: "",
  referral: "",
  presentIllness: "",
  focusedHistory: "",
  notes: "",
} satisfies Partial<Visit>;

export type VisitTexts = typeof NO_TEXTS;

const NAMES = Object.keys(NO_TEXTS) as (keyof VisitTexts)[];

/**
 * Leaves out all other fields of a visit, and turns a null or absent text into an empty one.
 */
export const textsOf = (visit: VisitTexts): VisitTexts =>
  Object.fromEntries(NAMES.map((name) => [name, visit[name] ?? ""])) as VisitTexts;

export const LONG_VISIT_TEXTS = ["presentIllness", "focusedHistory", "notes"] as const;

/** Texts that are the `known` ones don't count. */
export const hasText = (visit: VisitTexts, known: VisitTexts = NO_TEXTS): boolean =>
  NAMES.some((name) => visit[name]?.trim() && visit[name] !== known[name]);
