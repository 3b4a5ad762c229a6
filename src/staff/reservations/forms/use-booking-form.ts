// The small form that is open for a booking. It is a draft: when the change fails, or somebody leaves the screen, it is still
// there. `BookingFormKeeper` keeps it.
import { isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { isWritten, useDraft, useDraftsOf } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { UNDO } from "../../workspace/undo.ts";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import type { NewContact } from "./ContactForm.tsx";
import type { NewTime } from "./MoveForm.tsx";
import type { NewClinician } from "./ReferForm.tsx";

type OpenForm =
  /** On phones: which of the others to open. */
  | { what: "menu" }
  // Of the next three only what was typed or chosen, so that the rest doesn't undo what a colleague changes meanwhile.
  | { what: "contact"; value: Partial<NewContact> }
  | { what: "reschedule"; value: NewTime | null }
  | { what: "reassign"; value: NewClinician | null }
  | { what: "decline"; value: string };

type FormName = OpenForm["what"];

function begin(what: FormName): OpenForm {
  if (what === "contact") return { what, value: {} };
  if (what === "reschedule" || what === "reassign") return { what, value: null };
  return what === "menu" ? { what } : { what, value: "" };
}

/** What was typed. Another time or dentist is soon chosen again. */
function wordsIn(form: OpenForm | null): string {
  if (form?.what === "contact") return Object.values(form.value).join("");
  return form?.what === "decline" ? form.value : "";
}

const isUntouched = (form: OpenForm): boolean => isSame(form, begin(form.what));

export function useBookingForm({ name, nameAr }: Reservation) {
  const { lang, t, showToast } = useStaff();
  useDraftsOf({ fullName: name, fullNameAr: nameAr });
  /** What is on its way to the clinic. */
  const [sent, setSent, readSent] = useDraft<OpenForm | null>("sent", null);
  const [form, setForm] = useDraft<OpenForm | null>(
    "form",
    null,
    (form) => form !== readSent() && isWritten(wordsIn(form)),
  );

  const isSaving = form !== null && form === sent;
  const isChanged = form !== null && !isSaving && !isUntouched(form);

  /** Opens another form, or none. What was changed in the last one can be taken back for a moment. */
  function show(what: FormName | null): void {
    if (isChanged) {
      showToast(t.editDiscarded, { label: UNDO[lang], run: () => setForm(form) });
    }
    setForm(what && begin(what));
  }

  /** Closes the form once it is saved, but not what was opened or typed meanwhile. After a failure it is there again. */
  async function save(write: () => Promise<boolean>): Promise<void> {
    setSent(form);
    const isSaved = await whileSignedIn(write()).finally(() => setSent((now) => (now === form ? null : now)));
    setForm((now) => (isSaved ? (now === form ? null : now) : (now ?? form)));
  }

  return {
    form,
    isSaving,
    isChanged,
    save,
    edit: (next: OpenForm) => setForm(next),
    show,
    closeUntouched: () => setForm((now) => now && (isUntouched(now) ? null : now)),
    /** The first press opens it, the next one closes it. */
    toggle: (what: FormName) => show(form?.what === what ? null : what),
  };
}

export type BookingForm = ReturnType<typeof useBookingForm>;
