// Saves what the reception writes into a patient's history. The reception adds and corrects. It never clears an entry,
// and never turns an allergy into none: that is up to the dentist.
import { sampleReadSignals } from "../../data/offline/reads/read-signals.ts";
import type { Baseline, Narrative } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { ApiNetworkError, noteWork } from "../../data/requests/api-fetch.ts";
import { allergyStateOf } from "../../data/tables/allergies.ts";
import { isAlike, type StoredTexts } from "../../staff-kit/sections/use-field-editor.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export function useIntakeTexts(patientId: Id, baseline: Read<Baseline>): StoredTexts {
  const { db, t, showFailure } = useStaff();
  const textIn = (sheet: Baseline | undefined, key: string) => sheet?.[key as keyof Narrative] ?? "";

  function whyNot(key: string, stored: string, text: string): string | null {
    if (stored.trim() && !text.trim()) return t.recNoBlank;
    const isAllergy = (words: string) => allergyStateOf(words) === "danger";
    return key === "drugAllergy" && isAllergy(stored) && !isAllergy(text) ? t.recNoDelabel : null;
  }

  /** Asks the clinic first, because a colleague may have recorded an allergy since this page was read. */
  async function replace(key: string, text: string, seen: string[]): Promise<string | null> {
    const [answer, signals] = sampleReadSignals(() => db.getBaseline(patientId));
    const stored = textIn(await answer, key);
    if (signals.servedFromCache) throw new ApiNetworkError("getBaseline", false, "only a copy is known");
    const why = whyNot(key, stored, text);
    if (why) showFailure(why);
    if (why || ![text, ...seen].some((known) => isAlike(known, stored))) {
      void baseline.reload();
      return stored;
    }
    const saved = await db.updateBaselineIntake(patientId, { [key]: text });
    baseline.change((known) => ({ ...known, [key]: textIn(saved, key) }));
    return null;
  }

  return {
    textOf: (key) => baseline.last && textIn(baseline.last, key),
    faultOf(key, text) {
      const stored = textIn(baseline.last, key);
      const why = whyNot(key, stored, text);
      return why === null ? null : { why, instead: stored };
    },
    save: (key, text, seen) => noteWork(replace(key, text, seen)),
  };
}
