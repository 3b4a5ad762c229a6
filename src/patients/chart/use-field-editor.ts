// The chart's one text editor. Texts are kept by field, so each is there again when its field is opened again.
import { useEffect } from "react";
import type { Id } from "../../data/records/session.ts";
import type { FieldEditor } from "../../staff-kit/sections/field-editor.ts";
import { useEdits } from "../../staff-kit/sections/use-edits.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { ChartRecords } from "./chart-records.ts";
import { faultOf, isAlike, useStoredTexts } from "./stored-texts.ts";

const COPY = {
  en: {
    saved: "Saved",
    phone: "Not a valid number — an Iraqi mobile is 07 followed by 9 digits.",
    name: "Enter a name",
    age: "Enter the age in years, such as 34",
  },
  ar: {
    saved: "تم الحفظ",
    phone: "رقم غير صحيح — رقم عراقي يبدأ بـ 07 ويتكوّن من 11 رقماً.",
    name: "اكتب الاسم",
    age: "اكتب العمر بالسنوات، مثل 34",
  },
};

/** `isTheirs`: a colleague wrote it while somebody typed here. It is shown before the next save replaces it. */
type FieldText = { text: string; isTheirs?: true };

export function useFieldEditor(patientId: Id, records: ChartRecords): FieldEditor {
  const { lang, showToast } = useStaff();
  const texts = useStoredTexts(patientId, records);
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
    const fault = faultOf(key, text);
    if (fault) return showToast(COPY[lang][fault]);
    await edits.save(async () => {
      const seen = [from, ...attempts].map((earlier) => earlier.text);
      const unseen = await texts.save(key, text, seen);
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
