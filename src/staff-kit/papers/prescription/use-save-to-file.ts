// Writes the allergy, the treatment and the investigations from the paper to the patient's file: only what was changed.
import type { Baseline } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { keyOfRead, type Read, reloadAnswersTo } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import type { PaperTexts } from "./use-paper-texts.ts";

const COPY = {
  en: {
    theirs: (text: string) =>
      `Not saved yet. A colleague has written meanwhile: “${text}”. Save again to replace it.`,
  },
  ar: {
    theirs: (text: string) =>
      `لم يُحفظ بعد. كتب أحد الزملاء في هذه الأثناء: «${text}». اضغط الحفظ مرة أخرى لاستبدال ما كتبه.`,
  },
};

/** How long a save waits to learn whether a colleague has changed a text. */
const LOOK_MS = 3000;

export const FILE_FIELDS = ["drugAllergy", "treatment", "investigations"] as const;
type Field = (typeof FILE_FIELDS)[number];

export const storedIn = (baseline: Baseline | undefined, field: Field) => (baseline?.[field] ?? "").trim();

/** An allergy that was emptied on the paper stays on the file. */
function changesFor(baseline: Baseline | undefined, typed: PaperTexts["typed"]) {
  const changes: Partial<Record<Field, string>> = {};
  for (const field of FILE_FIELDS) {
    const text = typed[field]?.text.trim();
    if (text === undefined || text === storedIn(baseline, field)) continue;
    if (text || field !== "drugAllergy") changes[field] = text;
  }
  return changes;
}

class TheirTextError extends Error {}

export function useSaveToFile(patientId: Id, baseline: Read<Baseline>, texts: PaperTexts) {
  const { db, lang, t, showToast } = useStaff();
  const { busy, save } = useGuardedWrite();
  const changes = changesFor(baseline.value, texts.typed);
  const changed = Object.keys(changes) as Field[];

  async function write(): Promise<void> {
    const present = await withinTime(db.getBaseline(patientId), LOOK_MS).catch(() => baseline.value);
    for (const field of changed) {
      const theirs = storedIn(present, field);
      if (!theirs || theirs === texts.typed[field]?.from.trim() || theirs === changes[field]) continue;
      texts.seen(field, theirs);
      // An allergy on the file counts on this paper too.
      void baseline.reload();
      throw new TheirTextError(theirs);
    }
    const saved = await db.updateBaseline(patientId, changes);
    baseline.change((known) => ({
      ...known,
      ...Object.fromEntries(changed.map((field) => [field, saved[field]])),
    }));
    // The chart behind the paper shows them too.
    reloadAnswersTo(keyOfRead("getBaseline", patientId));
    for (const field of changed) texts.saved(field, changes[field] ?? "");
  }

  return {
    canSave: changed.length > 0 && baseline.value !== undefined && !busy,
    busy,
    async saveToFile(): Promise<void> {
      const isSaved = await save(write, (error) =>
        error instanceof TheirTextError
          ? COPY[lang].theirs(error.message)
          : whyNotSaved(error, lang, t.rxSaveFailed),
      );
      if (isSaved) showToast(t.rxSavedToFile);
    },
  };
}
