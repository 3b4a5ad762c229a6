// The text editor of a patient's file. Texts are kept by field, so each is there again when its field is opened again.
import { useEffect } from "react";
import { noteWork } from "../../data/requests/api-fetch.ts";
import { latinDigits } from "../../data/tables/latin-digits.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FieldEditor } from "./field-editor.ts";
import { useEdits } from "./use-edits.ts";

const COPY = { en: { saved: "Saved" }, ar: { saved: "تم الحفظ" } };

/** The texts that a screen lets people edit, by the keys of their fields. */
export type StoredTexts = {
  /** As far as this page knows. */
  textOf: (key: string) => string | undefined;
  /** Why the text can't be stored in this field; null when it can. With `instead` the editor shows that text again. */
  faultOf: (key: string, text: string) => { why: string; instead?: string } | null;
  /** Null when the text is written. What a colleague has written stays and is returned, unless the person has seen it. */
  save: (key: string, text: string, isSeen: (stored: string) => boolean) => Promise<string | null>;
};

/** `isTheirs`: a colleague wrote it while somebody typed here. It is shown before the next save replaces it. */
type FieldText = { text: string; isTheirs?: true };

export function useFieldEditor(texts: StoredTexts): FieldEditor {
  const { lang, showToast } = useStaff();
  const edits = useEdits<FieldText>("field");
  const { open } = edits;

  // The field may have been opened on this device's copy. While nothing is typed, it shows what a colleague has written.
  const stored = open && texts.textOf(open.key);
  useEffect(() => {
    if (!open || typeof stored !== "string" || isAlike(stored, open.from.text)) return;
    if (open.fields.text !== open.from.text || edits.busy || open.attempts.length > 0) return;
    edits.forget(open.key);
    edits.start(open.key, { text: stored });
  });

  async function saveEdit(): Promise<void> {
    if (!open) return;
    const { key, from, attempts } = open;
    const { text } = open.fields;
    // Sent again, it would undo what a colleague has written since.
    if (text === from.text && attempts.length === 0) return edits.forget(key);
    const fault = texts.faultOf(key, text);
    if (fault) {
      showToast(fault.why);
      if (fault.instead !== undefined) edits.type({ text: fault.instead });
      return;
    }
    await edits.save(async () => {
      const seen = [open.fields, from, ...attempts];
      const isSeen = (stored: string) => seen.some((each) => isAlike(each.text, stored));
      // Counts as unsent from the start, so that nobody closes the page before it is written.
      const unseen = await noteWork(texts.save(key, text, isSeen));
      if (unseen !== null) return edits.saved(key, { text: unseen, isTheirs: true });
      edits.saved(key, { text });
      showToast(COPY[lang].saved);
    });
  }

  const cancelEdit = () => open && edits.cancel(open.key);
  const startEdit: FieldEditor["startEdit"] = (key, value) => edits.start(key, { text: String(value ?? "") });

  return {
    editing: (key) => open?.key === key,
    startEdit,
    toggleEditField: (key, value) => (open?.key === key ? cancelEdit() : startEdit(key, value)),
    fillIn(key, text) {
      startEdit(key, texts.textOf(key));
      edits.type({ text });
    },
    cancelEdit,
    saveEdit: () => void saveEdit(),
    editVal: open?.fields.text ?? "",
    setEditVal: (text) => edits.type({ text }),
    isSaving: edits.busy,
    theirs: open?.from.isTheirs && open.from.text,
  };
}

/** Records have numbers in Latin digits, and some fields show their text without the blanks around it. */
const isAlike = (one: string, other: string): boolean =>
  latinDigits(one).trim() === latinDigits(other).trim();
