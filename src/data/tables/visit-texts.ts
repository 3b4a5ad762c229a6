// What staff write on a visit.
import type { Visit } from "../records/patients.ts";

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

export const textsOf = (visit: VisitTexts): VisitTexts =>
  Object.fromEntries(NAMES.map((name) => [name, visit[name] ?? ""])) as VisitTexts;

const LONG_NAMES = ["presentIllness", "focusedHistory", "notes"] as const;

/** Somebody's changes of the texts `from`. What a colleague has written into the same long text meanwhile stays too. */
export function withStored(
  changes: Partial<VisitTexts>,
  from: VisitTexts,
  stored: VisitTexts,
): Partial<VisitTexts> {
  const both = { ...changes };
  for (const name of LONG_NAMES) {
    const [mine, theirs] = [changes[name], stored[name]];
    if (mine === undefined || theirs === from[name] || mine.includes(theirs)) continue;
    both[name] = theirs.includes(mine) ? theirs : `${mine}\n${theirs}`;
  }
  return both;
}

export const hasText = (visit: VisitTexts): boolean => NAMES.some((name) => visit[name]?.trim());
