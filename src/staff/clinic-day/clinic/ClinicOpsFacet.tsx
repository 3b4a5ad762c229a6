// What is booked in the clinic on one day besides patients: rooms, assistants and devices.
import { useEffect, useRef, useState } from "react";
import type { ScheduleEntry } from "../../../data/records/rooms.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useDraft, useDraftReference } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useKeptDay } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { DayBar } from "../DayBar.tsx";
import { DayEmpty, DayFailure, DayLoading } from "../DayState.tsx";
import { whyNoNumber } from "../typed-quantity.ts";
import { useClinicNames } from "../use-clinic-names.ts";
import { usePatientNames } from "../use-patient-names.ts";
import styles from "./ClinicOpsFacet.module.css";
import { EntryFormCard } from "./EntryFormCard.tsx";
import { EntrySections } from "./EntrySections.tsx";
import { EMPTY_FORM, type EntryFields, type EntryForm, readEntry, withOffered } from "./new-entry.ts";
import { RoomsManager } from "./RoomsManager.tsx";
import { useDayEntries } from "./use-day-entries.ts";
import { useEntryDraft } from "./use-entry-draft.ts";

/**
 * The keys of problems are the codes that readEntry returns for a form it can't accept. A new code
 * needs its text here in both languages.
 */
const COPY = {
  en: {
    add: "+ Add",
    empty: "Nothing booked on this day.",
    addFirst: "+ Add the first entry",
    added: "Added",
    notAdded: "Couldn’t add — try again",
    removed: "Removed",
    notRemoved: "Couldn’t remove — try again",
    problems: {
      from: "Set a start time",
      to: "Invalid end time",
      order: "End time must be after the start",
      room: "Pick a room",
      assistant: "Pick or type the assistant",
      equipment: "Pick a device or material",
      units: "Invalid number",
    },
  },
  ar: {
    add: "+ إضافة",
    empty: "لا يوجد شيء محجوز في هذا اليوم.",
    addFirst: "+ أضف أول حجز",
    added: "تمت الإضافة",
    notAdded: "تعذّرت الإضافة — أعد المحاولة",
    removed: "تم الحذف",
    notRemoved: "تعذّر الحذف — أعد المحاولة",
    problems: {
      from: "حدّد وقت البدء",
      to: "وقت انتهاء غير صالح",
      order: "وقت الانتهاء يجب أن يكون بعد البدء",
      room: "اختر الغرفة",
      assistant: "اختر المساعد أو اكتب اسمه",
      equipment: "اختر الجهاز أو المادة",
      units: "عدد غير صالح",
    },
  },
};

/**
 * Shows one day's entries with the form for a new one above them. The draft decides much of the
 * rest: whether it is begun sets which day is kept, whether the form is open on arrival and how
 * long a reference for saving lasts. Saving goes from the form through readEntry to useAddition,
 * and the new entry comes back into the list through show.
 */
export function ClinicOpsFacet({ canManageRooms }: { canManageRooms: boolean }) {
  const { lang, t, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  const { form: draft, setForm, isBegun } = useEntryDraft();
  const { day, setDay } = useDay(isBegun);
  const { read, entries, remove, show } = useDayEntries(day);
  const names = useClinicNames();
  // The form shown and saved is the draft after a check against the rooms, staff and items now on
  // offer. A room that a colleague has removed is therefore no longer chosen.
  const form = withOffered(draft, names);
  const patients = usePatientNames(entries);
  // Read once, when the view appears: a draft left earlier opens the form again. Later changes of
  // isBegun neither open nor close it.
  const [isOpen, setOpen] = useState(isBegun);
  // Stays false for a form that opens from a draft on arrival, so just a press on an add button
  // moves the focus into the form.
  const [takesFocus, setTakesFocus] = useState(false);
  const toggle = useFocusBack(isOpen);
  const list = useRef<HTMLDivElement>(null);
  const focusKeeper = useLostFocus(list);

  const openForm = () => {
    setTakesFocus(true);
    setOpen(true);
  };
  // Used for canceling and after a successful save. Hiding the form without emptying the draft
  // would bring the old values back at the next opening.
  const closeForm = () => {
    setForm(EMPTY_FORM);
    setOpen(false);
  };
  // The picked patient is handed to the names before the row is shown, since the form that holds
  // the patient is emptied right after.
  const { busy, add } = useAddition(isBegun, (entry) => {
    if (form.patient) patients.learn(form.patient);
    show(entry);
    closeForm();
    showToast(copy.added);
  });
  const zone = useClinicZone();

  // readEntry gives either the finished entry or the code of what is wrong, and with a code
  // nothing is sent. The units have their own branch because their message depends on what was
  // typed.
  function save(filledIn: EntryForm): void {
    // The form holds times of day without a date. The shown day and the clinic's zone complete
    // them: 10:00 on 10 March in Baghdad becomes 07:00 UTC.
    const entry = readEntry(filledIn, day, zone);
    if (entry === "units") showFailure(whyNoNumber(filledIn.units, lang, copy.problems.units));
    else if (typeof entry === "string") showFailure(copy.problems[entry]);
    else void add(entry, copy.notAdded);
  }

  // This part just reports how the removal went. Hiding the row and bringing it back after a
  // failure belong to useDayEntries.
  async function removeEntry(entry: ScheduleEntry): Promise<void> {
    const { outcome } = await remove(entry);
    if (outcome === "ok") showToast(copy.removed);
    else showFailure(copy.notRemoved);
  }

  // Without the names the rows would say nothing.
  const isLoading = read.isLoading || names.reads.some((each) => each.isLoading);
  // After a failed read there is no value, and the list is empty as well. Without this check such
  // a day would be announced as having nothing booked.
  const isKnown = read.value !== undefined;
  return (
    <div className={styles.facet} data-clinic-ops-facet="">
      <DayBar day={day} onDay={setDay} mark="data-ops-day">
        <button
          ref={toggle}
          type="button"
          className={styles.toggle}
          data-btn={isOpen ? "back" : "solid"}
          disabled={busy}
          onClick={isOpen ? closeForm : openForm}
          data-ops-add-open=""
        >
          {isOpen ? t.cancel : copy.add}
        </button>
      </DayBar>
      {isOpen && (
        <EntryFormCard
          form={form}
          onChange={setForm}
          names={names}
          busy={busy}
          onSave={save}
          onCancel={closeForm}
          takesFocus={takesFocus}
        />
      )}
      <DayFailure day={[read]} names={[...names.reads, patients.read]} mark="data-ops" />
      <div ref={list} tabIndex={-1} className={styles.list} {...focusKeeper}>
        {isLoading && <DayLoading mark="data-ops" />}
        {!isLoading && entries.length > 0 && (
          <EntrySections
            key={day}
            entries={entries}
            names={names}
            patientName={patients.nameOf}
            onRemove={removeEntry}
          />
        )}
        {!isLoading && isKnown && entries.length === 0 && (
          <DayEmpty mark="data-ops">
            <p>{copy.empty}</p>
            {!isOpen && (
              <button type="button" data-btn="back" onClick={openForm} data-ops-empty-add="">
                {copy.addFirst}
              </button>
            )}
          </DayEmpty>
        )}
      </div>
      {canManageRooms && <RoomsManager names={names} />}
    </div>
  );
}

/** A begun entry keeps its day, also after midnight and when somebody leaves the screen and comes back. */
function useDay(isBegun: boolean) {
  // Null while no entry is begun. It is stored as a draft, so it outlives the view.
  const [begunOn, keep] = useDraft<DayKey | null>("entry-day", null);
  const { day: chosen, chooseDay } = useKeptDay("clinic", begunOn);
  // The day of the begun entry wins over the chosen one, which can move on at midnight.
  const day = begunOn ?? chosen;
  // Pins the day once an entry is begun and lets go of it when the draft is emptied. From then on
  // the chosen day counts again.
  useEffect(() => keep(isBegun ? day : null), [keep, isBegun, day]);
  const setDay = (next: DayKey) => {
    chooseDay(next);
    // While an entry is begun, the kept day decides what is shown, so changing the chosen day
    // alone would leave the view where it is. With both changed, the entry moves along, and the
    // view stays there once the form is closed.
    if (isBegun) keep(next);
  };
  return { day, setDay };
}

/** One filled-in form makes one entry, however often somebody presses Save. */
function useAddition(isBegun: boolean, onAdded: (entry: ScheduleEntry) => void) {
  const { db, lang } = useStaff();
  // The reference lasts as long as the entry is begun. A repeat after a lost answer sends the same
  // clientRef, and an emptied form ends it.
  const reference = useDraftReference("entry-reference", !isBegun);
  const { busy, save } = useGuardedWrite();
  // An empty subject or note is left out of the request instead of being sent as an empty text.
  const create = ({ subject, note, ...fields }: EntryFields & { clientRef: string }) =>
    db.addScheduleEntry({ ...fields, ...(subject && { subject }), ...(note && { note }) });
  async function add(entry: EntryFields, refused: string): Promise<void> {
    const isSaved = await save(
      async () => {
        // Gets both the call that creates and the one that updates, and picks between them itself.
        // Without an entry in return nothing is shown as added and the form stays open.
        const added = await reference.save(entry, create, db.updateScheduleEntry);
        if (added) onAdded(added);
      },
      (error) => whyNotSaved(error, lang, refused),
    );
    // The entry may be there although no answer came, or a colleague has removed the room that was chosen.
    if (!isSaved) reloadScreen();
  }
  return { busy, add };
}
