// Saves what the reception writes into a patient's history.
import type { Baseline, Narrative } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { changedMeanwhile, isSameText, withSeen } from "../../../data/seen.ts";
import { intakeFault } from "../../../data/tables/intake.ts";
import type { StoredTexts } from "../../staff-kit/sections/use-field-editor.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export function useIntakeTexts(patientId: Id, baseline: Read<Baseline>): StoredTexts {
  const { db, t } = useStaff();
  // A missing sheet and a missing entry both read as "", so the checks and comparisons below deal
  // only with strings.
  const textIn = (sheet: Baseline | undefined, key: string) => sheet?.[key as keyof Narrative] ?? "";

  return {
    textOf: (key) => baseline.last && textIn(baseline.last, key),
    faultOf(key, text) {
      const fault = intakeFault(key, textIn(baseline.last, key), text);
      return fault && { why: t[fault], isUseless: true };
    },
    async save(key, text, known) {
      const asChange = (text: string): Partial<Narrative> => ({ [key]: text });
      try {
        // Sends the texts the editor knew along with the new one: "Diabetes" over an empty family
        // history becomes familyHistory "Diabetes" with seen.familyHistory [""].
        const change = withSeen(asChange(text), known.map(asChange));
        const saved = await db.updateBaselineIntake(patientId, change);
        const stored = textIn(saved, key);
        // Puts in the text the clinic answered with, which may hold more than was typed, and
        // leaves the other entries as they were read.
        baseline.change((known) => ({ ...known, [key]: stored }));
        return isSameText(stored, text) ? null : { kind: "both" };
      } catch (error) {
        // The clinic may know of an allergy that this page doesn't.
        void baseline.reload();
        const present = changedMeanwhile<Baseline>(error);
        // Without a current sheet in the failure there is no other text to show, so the editor
        // gets the error itself.
        if (!present) throw error;
        return { kind: "theirs", text: textIn(present, key) };
      }
    },
  };
}
