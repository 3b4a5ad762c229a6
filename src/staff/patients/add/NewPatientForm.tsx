// The form that creates a patient's file and then books the first visit, if one is wanted. A failed booking doesn't
// undo the file, and the form keeps what was typed until the file is saved.
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { addPatientDurable } from "../../../data/clinic-data/durable-writes.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { forget, recall, remember } from "../../../data/page-memory.ts";
import type { Narrative, Patient } from "../../../data/records/patients.ts";
import { spanOfDays } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { linkToBookToday } from "../../staff-kit/board/days.ts";
import { SaveBar } from "../../staff-kit/save-bar/SaveBar.tsx";
import { UnclearBookingError } from "../../staff-kit/slot-grid/book-slot.ts";
import { useTellBooked } from "../../staff-kit/slot-grid/use-tell-booked.ts";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { type FormReference, useFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { reloadScreen, useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAsLeft } from "../../workspace/use-as-left.ts";
import { useToday } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { beginTyping } from "../begin-typing.ts";
import { isBookedAmong } from "../newcomers.ts";
import { type Duplicate, DuplicateNotice, duplicateTitle } from "./DuplicateNotice.tsx";
import { findNamesakes } from "./find-namesakes.ts";
import type { FirstVisit } from "./first-visit/use-first-visit.ts";
import { Identifiers } from "./Identifiers.tsx";
import { NarrativeFields } from "./NarrativeFields.tsx";
import styles from "./NewPatientForm.module.css";
import { faultOf, NO_FIELDS, type PatientFields } from "./patient-fields.ts";
import { SectionDivider } from "./SectionDivider.tsx";

type NewPatientFormProps = {
  visit: FirstVisit;
  /** The fields of the visit. */
  children?: ReactNode;
};

const SAVED = {
  en: {
    saved: "Patient saved",
    notListed: "Patient saved. They aren’t in today’s list yet.",
    book: "Book for today",
  },
  ar: {
    saved: "تم حفظ المريض",
    notListed: "تم حفظ المريض، لكنه ليس في قائمة اليوم بعد.",
    book: "حجز لليوم",
  },
};
const UNCLEAR_VISIT = {
  en: (name: string) =>
    `${name}’s file is saved, but the clinic hasn’t confirmed the first visit. Please look at that day’s bookings.`,
  ar: (name: string) => `تم حفظ ملف ${name}، لكن لم يتأكّد حجز موعد أول زيارة. راجع مواعيد ذلك اليوم.`,
};

type Typed = {
  fields: PatientFields;
  duplicate: Duplicate | null;
  /** The name that was last sent to the clinic. Files with it aren't looked for again: one may be what was sent. */
  askedName: string;
  reference: FormReference;
};

/** A patient whose save failed after the person had left shows in the next form, unless that is opened much later. */
const UNSAVED = "unsaved patient";
const UNSAVED_MS = 120_000;

export function NewPatientForm({ visit, children }: NewPatientFormProps) {
  const { db, t, lang, showToast, showFailure } = useStaff();
  const router = useShellRouter();
  const tellBooked = useTellBooked();
  const zone = useClinicZone();
  const today = useToday();
  const ofToday = useClinicRead("listReservations", spanOfDays(today, addDays(today, 1), zone));
  const { busy, run } = useOneWrite();
  // A half-typed patient stays while the person looks at another file or changes the language.
  const { left: leftHere, keep } = useAsLeft<Typed>("add:patient");
  const [left] = useState(() => leftHere ?? recall<Typed>(UNSAVED, UNSAVED_MS));
  const [fields, setFields] = useState(left?.fields ?? NO_FIELDS);
  const [duplicate, setDuplicate] = useState(left?.duplicate ?? null);
  const askedName = useRef(left?.askedName ?? "");
  const form = useRef<HTMLFormElement>(null);
  const isHere = useIsHere();
  const focusAgain = useFocusAgain(busy);
  const isBegun = Object.values(fields).some(Boolean);
  const reference = useFormReference(!isBegun, left?.reference);
  // While a save is under way nothing is kept: it may succeed after the person has left.
  useEffect(() =>
    keep(isBegun && !busy ? { fields, duplicate, askedName: askedName.current, reference } : null),
  );
  useEffect(() => forget(UNSAVED), []);
  // The sex is soon chosen again.
  useWarnWhileOpen(Object.values({ ...fields, sex: null }).some(Boolean));
  const fault = faultOf(fields, lang) ?? visit.fault;

  useEffect(() => {
    if (!left) beginTyping(form.current?.querySelector("input"));
  }, [left]);

  function change(changed: Partial<PatientFields>) {
    setFields((before) => ({ ...before, ...changed }));
    const inCommon = duplicate?.namesakes ? changed.fullName : changed.mobilePhone;
    if (inCommon !== undefined) setDuplicate(null);
  }

  /** `isAnyway`: staff have seen the notice, and want a new file. */
  async function save(isAnyway = false) {
    if (fault) {
      form.current?.querySelector<HTMLElement>(fault.at)?.focus();
      return showToast(fault.text);
    }
    const { sex } = fields;
    if (!sex) return;
    const typed = { ...fields, sex, fullName: fields.fullName.trim() };
    await run(async () => {
      const focused = document.activeElement;
      const answered = isAnyway ? duplicate : null;
      const isNameAsked = [askedName.current, answered?.foundBy].includes(typed.fullName);
      let known = isNameAsked ? null : await findNamesakes(db, typed);
      if (!known) askedName.current = typed.fullName;
      // Whoever has only seen who has the name must still learn who has the phone number.
      const options = answered && !answered.namesakes ? { createAnyway: true } : undefined;
      const create = async (sent: typeof typed) => {
        const answer = await addPatientDurable(db, sent, options);
        if (!answer.duplicate) return answer.patient;
        known = answer;
        return null;
      };
      const trySave = () =>
        reference.save(typed, create, changeFile).catch((error: unknown) => {
          focusAgain.current = focused;
          showFailure(whyNotSaved(error, lang, t.staffSaveFailed));
        });
      const patient = known ? null : await trySave();
      if (!patient) {
        const unsaved = { fields, duplicate: known, askedName: askedName.current, reference };
        if (!isHere.current) remember(UNSAVED, unsaved);
        if (!known) return;
        setDuplicate(known);
        // Whoever has left the screen doesn't see the notice and would think that the patient is saved.
        if (!isHere.current) showFailure(duplicateTitle(known, lang));
        return;
      }
      const { id } = patient;
      if (!isHere.current) reloadScreen(); // the list may be open by now
      await bookVisit({ ...typed, id });
      setDuplicate(null);
      askedName.current = "";
      setFields(NO_FIELDS);
      visit.reset();
      if (isHere.current) openFile(id);
    });
  }

  /** For what was typed after an earlier attempt had made the file. */
  const changeFile = async (id: string, changes: Partial<Narrative & Patient>) => ({
    ...(await db.updatePatient(id, changes)),
    ...(await db.updateBaseline(id, changes)),
  });

  /** Books the visit, if one is wanted, and says what became of patient and visit. */
  async function bookVisit(patient: typeof fields & Pick<Patient, "id" | "sex">): Promise<void> {
    if (!visit.isWanted) return tellSaved(patient);
    // This patient has not reached the clinic yet.
    if (isPendingId(patient.id)) return showFailure(t.addVisitFailedToast);
    try {
      const { booking, when } = await visit.book(patient);
      tellBooked(`${t.addVisitBookedToast} ${when}`, booking);
    } catch (error) {
      showFailure(
        error instanceof UnclearBookingError ? UNCLEAR_VISIT[lang](patient.fullName) : t.addVisitFailedToast,
      );
    }
  }

  /** Whoever has walked in is on nobody's list until they are booked too. That is possible once the clinic has their file. */
  function tellSaved(patient: Pick<Patient, "id" | "fullName" | "mobilePhone">): void {
    const copy = SAVED[lang];
    const { value: bookings } = ofToday;
    const book = { label: copy.book, run: () => router.push(linkToBookToday(patient.id)) };
    if (bookings && isBookedAmong(bookings, patient)) showToast(copy.saved);
    // Until the list is here, nobody knows who is in it.
    else showToast(bookings ? copy.notListed : copy.saved, isPendingId(patient.id) ? undefined : book);
  }

  const openFile = (id: string) => router.push(`/app/profiles/${id}`);

  /** Enter in a field saves the form. While that is impossible, it leads to what is missing. */
  function onKeyDown(event: KeyboardEvent<HTMLFormElement>) {
    const { key, target, currentTarget, nativeEvent } = event;
    // React also reports keys from dialogs that were opened in the form.
    const isInField = target instanceof HTMLInputElement && currentTarget.contains(target);
    // While composing, Enter accepts a suggested word.
    if (key !== "Enter" || !isInField || nativeEvent.isComposing || !fault) return;
    event.preventDefault();
    void save();
  }

  return (
    <form
      ref={form}
      noValidate
      autoComplete="off"
      onKeyDown={onKeyDown}
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      {/* Disabled during a save, because the form is emptied after it. */}
      <fieldset className={styles.parts} disabled={busy}>
        <Identifiers fields={fields} onChange={change} />
        <SectionDivider title={t.clinicalNarrative} />
        <NarrativeFields fields={fields} onChange={change} />
        {children}
        {duplicate && (
          <DuplicateNotice
            {...{ duplicate, fields }}
            busy={busy}
            disabled={busy || visit.fault !== null}
            onOpen={openFile}
            onCreate={() => void save(true)}
          />
        )}
        <SaveBar>
          <button type="submit" data-btn="solid" disabled={busy || fault !== null} aria-busy={busy}>
            {busy ? t.pfSaving : t.savePatient}
          </button>
          <p>{(isBegun && fault?.text) || t.identifiersOnly}</p>
        </SaveBar>
      </fieldset>
    </form>
  );
}

/** Disabled fields lose the focus. The element that is put here gets it back when they are enabled again. */
function useFocusAgain(busy: boolean) {
  const focusAgain = useRef<Element | null>(null);
  useEffect(() => {
    if (busy) return;
    if (focusAgain.current instanceof HTMLElement) focusAgain.current.focus();
    focusAgain.current = null;
  }, [busy]);
  return focusAgain;
}
