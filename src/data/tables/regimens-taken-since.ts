// Since when a medicine is taken. `regimens-time-over.ts` says whether the time that was written for it is over.
import type { Regimen } from "../records/chart.ts";
import type { Iso } from "../records/session.ts";
import { foldText } from "./search-text.ts";

export type Taken = Partial<Pick<Regimen, "updatedAt" | "duration" | "prn" | "frequencyText" | "status">> & {
  since?: Iso | null;
};

/** Records from before this was noted have only the time of their last change, which is never earlier. */
export const takenSince = ({ since, updatedAt }: Taken): Iso => since || updatedAt || "";

/** With another one of these, the patient takes something else than before. */
const PRESCRIBED = [
  "drugName",
  "strength",
  "doseQty",
  "frequency",
  "frequencyText",
  "prn",
  "duration",
] as const;

/** What `since` is once these changes are made. A medicine that was stopped or completed may become active again. */
export function sinceAfter(regimen: Regimen, changes: Partial<Regimen>, now: Iso): Iso {
  const plain = (value: unknown) => foldText(String(value ?? "")).trim();
  const isOther = PRESCRIBED.some(
    (name) => changes[name] !== undefined && plain(changes[name]) !== plain(regimen[name]),
  );
  const isResumed = changes.status === "active" && regimen.status !== "active";
  return isOther || isResumed ? now : takenSince(regimen);
}
