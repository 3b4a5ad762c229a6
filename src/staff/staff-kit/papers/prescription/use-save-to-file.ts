// Writes the allergy, the treatment and the investigations from the paper to the patient's file: only what was changed.
import type { Baseline } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { changedMeanwhile, isSameText } from "../../../../data/seen.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { keyOfRead, type Read, reloadAnswersTo } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { THEIR_TEXT } from "../../sections/overtaken.ts";
import type { PaperTexts } from "./use-paper-texts.ts";

const COPY = {
  en: { both: "Saved. A colleague has recorded an allergy too: both are on the paper and on the file." },
  ar: { both: "تم الحفظ. سجّل أحد زملائك حساسية أيضاً، وكلتاهما الآن على الورقة وفي الملف." },
};

/**
 * The fields that are written from the paper to the file. `useRxFile` seeds the same ones from the
 * baseline, so `changesFor` compares each typed text with the text it started from.
 */
export const FILE_FIELDS = ["drugAllergy", "treatment", "investigations"] as const;
type Field = (typeof FILE_FIELDS)[number];

/**
 * An unread baseline, a field without a value and one with only spaces all give "".
 */
export const storedIn = (baseline: Baseline | undefined, field: Field) => (baseline?.[field] ?? "").trim();

/** An allergy that was emptied on the paper stays on the file. */
function changesFor(baseline: Baseline | undefined, typed: PaperTexts["typed"]) {
  const changes: Partial<Record<Field, string>> = {};
  for (const field of FILE_FIELDS) {
    const text = typed[field]?.text.trim();
    // Without a text nobody has typed there, or `texts.saved` has dropped it. Both sides are
    // trimmed, so "Penicillin " over a stored "Penicillin" is no change.
    if (text === undefined || text === storedIn(baseline, field)) continue;
    // An emptied treatment is sent as "", which is a change like another.
    if (text || field !== "drugAllergy") changes[field] = text;
  }
  return changes;
}

/** Nothing was saved, because a colleague has written these meanwhile. */
class TheirTextError extends Error {}

export function useSaveToFile(patientId: Id, baseline: Read<Baseline>, texts: PaperTexts) {
  const { db, lang, t, showToast } = useStaff();
  const { busy, save } = useGuardedWrite();
  const changes = changesFor(baseline.value, texts.typed);
  const changed = Object.keys(changes) as Field[];

  async function write(): Promise<Baseline> {
    const known = (field: Field) => texts.typed[field]?.known ?? [];
    // For each changed field, the texts that the person has seen go along with the new one.
    const seen = Object.fromEntries(changed.map((field) => [field, [...known(field)]]));
    try {
      return await db.updateBaseline(patientId, { ...changes, seen } as Partial<Baseline>);
    } catch (error) {
      // Holds the file as it stands when the write was refused over a newer text, and nothing
      // after another failure.
      const present = changedMeanwhile<Baseline>(error);
      if (!present) {
        // Perhaps it has arrived.
        for (const field of changed) texts.know(field, changes[field] ?? "");
        throw error;
      }
      void baseline.reload();
      // Of allergies the clinic keeps both by itself.
      const theirs = changed.filter(
        (field) =>
          field !== "drugAllergy" && !known(field).some((text) => isSameText(text, storedIn(present, field))),
      );
      // Their text counts as seen from here on, so a second press sends it in `seen`. What was
      // typed stays on the paper.
      for (const field of theirs) texts.know(field, storedIn(present, field));
      throw new TheirTextError(theirs.map((field) => storedIn(present, field)).join(" · "));
    }
  }

  async function writeAndShow(): Promise<void> {
    const saved = await write();
    // Only the written fields are taken from the answer. The allergy may come back longer than it
    // was sent.
    baseline.change((known) => ({
      ...known,
      ...Object.fromEntries(changed.map((field) => [field, saved[field]])),
    }));
    // The chart behind the paper shows them too.
    reloadAnswersTo(keyOfRead("getBaseline", patientId));
    // The baseline is changed before the typed text is dropped, because the paper then falls back
    // to the seed made from it.
    for (const field of changed) texts.saved(field, changes[field] ?? "");
    const { drugAllergy } = changes;
    // Sent "Penicillin" and got back "Penicillin, latex": not alone, so the toast tells of both.
    const isAlone = drugAllergy === undefined || isSameText(drugAllergy, storedIn(saved, "drugAllergy"));
    showToast(isAlone ? t.rxSavedToFile : COPY[lang].both);
  }

  return {
    canSave: changed.length > 0 && baseline.value !== undefined && !busy,
    busy,
    saveToFile: () =>
      save(writeAndShow, (error) =>
        error instanceof TheirTextError
          ? THEIR_TEXT[lang](error.message)
          : whyNotSaved(error, lang, t.rxSaveFailed),
      ),
  };
}
