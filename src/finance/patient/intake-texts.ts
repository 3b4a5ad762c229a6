// Saves what the reception writes into a patient's history.
import type { Baseline, Narrative } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { intakeFault } from "../../data/tables/intake.ts";
import type { StoredTexts } from "../../staff-kit/sections/use-field-editor.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/**
 * The HTTP status of a write that clashes with what is stored. `save` treats only this one as an
 * answer; other failures are thrown on to its caller.
 */
const CONFLICT = 409;

/**
 * `save` resolves to null once the text is written, and otherwise to the text on file, which the
 * caller can put before the writer.
 */
export function useIntakeTexts(patientId: Id, baseline: Read<Baseline>): StoredTexts {
  const { db, t, lang, showFailure } = useStaff();
  const textIn = (sheet: Baseline | undefined, key: string) => sheet?.[key as keyof Narrative] ?? "";

  /** Asks first what is on file, so that nobody replaces an allergy that a colleague has recorded since. */
  const save: StoredTexts["save"] = async (key, text, isSeen) => {
    const stored = textIn(await db.getBaseline(patientId), key);
    if (!isSeen(stored)) {
      void baseline.reload();
      return stored;
    }
    try {
      const saved = await db.updateBaselineIntake(patientId, { [key]: text });
      // Only the saved key is taken over, so the rest of the known sheet stays as it was.
      baseline.change((known) => ({ ...known, [key]: textIn(saved, key) }));
      return null;
    } catch (error) {
      if (statusOf(error) !== CONFLICT) throw error;
      showFailure(whyNotSaved(error, lang, t.staffSaveFailed));
      void baseline.reload();
      // Read anew: `stored` dates from before the clash and may lack what caused it.
      return textIn(await db.getBaseline(patientId), key);
    }
  };

  return {
    // Undefined until the sheet has been read, which keeps "not known" apart from "nothing
    // written".
    textOf: (key) => baseline.last && textIn(baseline.last, key),
    faultOf(key, text) {
      const stored = textIn(baseline.last, key);
      const fault = intakeFault(key, stored, text);
      return fault && { why: t[fault], instead: stored };
    },
    save,
  };
}
