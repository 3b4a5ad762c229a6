// The half-filled form for a new entry. It stays when somebody looks at another view or goes to add a patient.
import { isSame } from "../../../data/is-same.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { EMPTY_FORM, type EntryForm } from "./new-entry.ts";

/** Somebody may have looked at another kind only. */
const isFilledIn = (form: EntryForm): boolean => !isSame({ ...form, kind: EMPTY_FORM.kind }, EMPTY_FORM);

export function useEntryDraft() {
  const [form, setForm] = useDraft("entry", EMPTY_FORM, isFilledIn);
  return { form, setForm, isBegun: !isSame(form, EMPTY_FORM) };
}
