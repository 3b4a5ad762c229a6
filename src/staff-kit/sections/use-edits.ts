// Texts that are edited where they stand, one at a time. What was typed into one is kept for it while another is open.
import { isSame } from "../../data/is-same.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { type FormReference, newFormReference, useOutcomes } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export const UNDO = { en: "Undo", ar: "تراجع" };

export type Edit<Fields> = {
  fields: Fields;
  /** What the record said when somebody began. */
  from: Fields;
  /** For a new record. */
  reference: FormReference;
};

type Edits<Fields> = { open: string | null; begun: Record<string, Edit<Fields>> };

/** `part` names the draft. While `isSaving`, nobody is told that the text they leave is not saved. */
export function useEdits<Fields extends object>(part: string, isSaving = false) {
  const { t, lang, showToast } = useStaff();
  const [{ open, begun }, setEdits] = useDraft<Edits<Fields>>(part, { open: null, begun: {} });
  const current = open === null ? undefined : begun[open];
  useOutcomes(current?.reference);

  const forget = (key: string) => setEdits((now) => closed(now, key));

  return {
    /** Null when none is open. */
    open: open !== null && current ? { key: open, ...current } : null,
    start(key: string, from: Fields): void {
      const isLeft = open !== key && isChanged(current);
      if (isLeft && !isSaving) showToast(t.editDiscarded);
      setEdits((now) => {
        const kept = open === null || isLeft ? now.begun : without(now.begun, open);
        return { open: key, begun: { ...kept, [key]: now.begun[key] ?? newEdit(from) } };
      });
    },
    type(changes: Partial<Fields>): void {
      setEdits((now) => {
        const edit = now.open === null ? undefined : now.begun[now.open];
        if (now.open === null || !edit) return now;
        const fields = { ...edit.fields, ...changes };
        return { ...now, begun: { ...now.begun, [now.open]: { ...edit, fields } } };
      });
    },
    /** For a record that is gone. */
    forget,
    /** What was typed can be brought back for a moment. */
    cancel(key: string): void {
      const edit = begun[key];
      forget(key);
      if (!edit || !isChanged(edit)) return;
      const run = () => setEdits((now) => ({ open: key, begun: { ...now.begun, [key]: edit } }));
      showToast(t.editDiscarded, { label: UNDO[lang], run });
    },
    /**
     * Closes it, unless somebody has typed on since it was sent. A new record then goes on under `newKey`.
     */
    saved(key: string, sent: Fields, newKey = key): void {
      setEdits((now) => {
        const edit = now.begun[key];
        if (!edit || isSame(edit.fields, sent)) return closed(now, key);
        return {
          open: now.open === key ? newKey : now.open,
          begun: { ...without(now.begun, key), [newKey]: { ...newEdit(sent), fields: edit.fields } },
        };
      });
    },
  };
}

const isChanged = (edit?: Edit<object>) => edit !== undefined && !isSame(edit.fields, edit.from);

const newEdit = <Fields>(from: Fields): Edit<Fields> => ({
  fields: from,
  from,
  reference: newFormReference(),
});

const closed = <Fields>({ open, begun }: Edits<Fields>, key: string): Edits<Fields> => ({
  open: open === key ? null : open,
  begun: without(begun, key),
});

function without<Value>(record: Record<string, Value>, key: string): Record<string, Value> {
  const { [key]: _left, ...others } = record;
  return others;
}
