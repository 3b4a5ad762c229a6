// The half-filled form for a new entry. It stays when somebody looks at another view or goes to add a patient.
import { isSame } from "../../../data/is-same.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { EMPTY_FORM } from "./new-entry.ts";

export function useEntryDraft() {
  const [form, setForm] = useDraft("entry", EMPTY_FORM);
  return { form, setForm, isBegun: !isSame(form, EMPTY_FORM) };
}
