// Books a room, an assistant or a device for the day that is shown.

import { type ComponentProps, useId, useRef, useState } from "react";
import { Link } from "wouter";
import { SCHEDULE_KINDS } from "../../../data/records/rooms.ts";
import { openedIntoView } from "../../../kit/into-view.ts";
import type { Marks } from "../../../kit/marks.ts";
import { TabStrip } from "../../../kit/TabStrip.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { PatientPicker } from "../../staff-kit/patient-picker/PatientPicker.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { ClinicNames, Named } from "../use-clinic-names.ts";
import styles from "./EntryFormCard.module.css";
import { asKind, type EntryForm, type EntryKind, takesSubject } from "./new-entry.ts";

/**
 * The names under kind label the tabs. In English, SUBJECTS uses the same object for the first
 * field, so a change there alters both.
 */
const COPY = {
  en: {
    kinds: "Entry type",
    kind: { room: "Room", assistant: "Assistant", equipment: "Device or material" },
    choose: "Choose…",
    noRooms: "No rooms yet",
    chooseItem: "Choose from stock…",
    units: "Units",
    subject: "Or type the name",
    subjectHint: "not on the list",
    from: "From",
    to: "To",
    user: "Staff member",
    where: "Room",
    nobody: "Unassigned",
    patient: "Patient (optional)",
    search: "Search by name or phone",
    note: "Note",
    newPatient: "New patient? Add one",
  },
  ar: {
    kinds: "نوع الإضافة",
    kind: { room: "غرفة", assistant: "مساعد", equipment: "جهاز أو مادة" },
    choose: "اختر…",
    noRooms: "لا توجد غرف بعد",
    chooseItem: "اختر من المخزون…",
    units: "العدد",
    subject: "أو اكتب الاسم",
    subjectHint: "غير مدرج في القائمة",
    from: "من",
    to: "إلى",
    user: "الطبيب",
    where: "الغرفة",
    nobody: "بدون تحديد",
    patient: "المريض (اختياري)",
    search: "ابحث بالاسم أو الرقم",
    note: "ملاحظة",
    newPatient: "مريض جديد؟ أضفه",
  },
};

/** The label of what the entry is about, where it differs from the name of its kind. */
const SUBJECTS: Record<Lang, Record<EntryKind, string>> = {
  en: COPY.en.kind,
  ar: { room: "الغرفة", assistant: "المساعد", equipment: "الجهاز أو المادة" },
};

/**
 * The form is controlled: its values live with the parent, which can keep them when this card goes
 * away.
 */
type EntryFormCardProps = {
  form: EntryForm;
  /**
   * Takes a function of the current form and not a finished form, so two changes in quick
   * succession build on each other instead of the later one undoing the earlier.
   */
  onChange: (change: (form: EntryForm) => EntryForm) => void;
  /**
   * Each list may be undefined while it is being read, which is different from an empty list: just
   * an empty list of rooms brings up "No rooms yet".
   */
  names: ClinicNames;
  /**
   * True while a save is running. It disables the fields, Save and Cancel, but not the link to add
   * a patient.
   */
  busy: boolean;
  /**
   * Gets the form as an argument because what is sent for checking can differ from the draft, as
   * with a half-typed end time.
   */
  onSave: (form: EntryForm) => void;
  onCancel: () => void;
  /** Somebody has just opened it. */
  takesFocus: boolean;
};

/**
 * Draws the fields for the chosen kind and reports changes and the finished form to its parent,
 * which checks and saves them. Room and staff change places by kind: for a room, the room is the
 * main field and the staff member is optional, while for an assistant it is the other way round.
 * Both use the same roomId and staffId in the form.
 */
export function EntryFormCard(props: EntryFormCardProps) {
  const { form, onChange, names, busy, onSave, onCancel, takesFocus } = props;
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const id = useId();
  // A disabled button loses the focus, and Save is disabled while busy. This returns the focus
  // afterwards, so that a failed save can be repeated by keyboard.
  const submit = useFocusBack(busy);
  // The end time needs the input itself, because the browser's validity state tells a half-typed
  // time from an empty one and the value doesn't.
  const end = useRef<HTMLInputElement>(null);
  const { kind } = form;
  // Merges the given fields into the latest form and leaves the others alone: set({ to: "11:00" })
  // changes nothing but the end.
  const set = (fields: Partial<EntryForm>) => onChange((now) => ({ ...now, ...fields }));
  // The tab and the panel must agree on these ids, since aria-labelledby names the panel after the
  // selected tab. The prefix from useId keeps them unique on the page.
  const idOf = (tab: EntryKind) => `${id}-${tab}`;
  // Somebody who goes through the kinds with the arrow keys stays on them.
  const [isUntouched, setUntouched] = useState(true);
  /** What the entry is about. */
  const main = { label: `${SUBJECTS[lang][kind]} *`, autoFocus: takesFocus && isUntouched };
  return (
    <form
      ref={openedIntoView}
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Without minutes, or without AM or PM, the field says that it is empty.
        const isHalfTyped = end.current?.validity.badInput;
        // The "?" isn't a time, so the parent's check refuses it with the message for an invalid
        // end. It goes into a copy, and the draft keeps its own value. With "10" typed and no
        // minutes, the form would otherwise be saved as an entry without an end.
        onSave(isHalfTyped ? { ...form, to: "?" } : form);
      }}
      data-ops-form=""
    >
      {/* What is typed while the entry is being saved would be lost with the form. */}
      <fieldset className={styles.fields} disabled={busy}>
        <TabStrip
          tabs={SCHEDULE_KINDS}
          tab={kind}
          onSelect={(next) => {
            // Must happen together with the change of kind. The new kind mounts another first
            // field, and if that still had autoFocus, it would take the focus from the tabs.
            setUntouched(false);
            // Choosing the kind that is already shown returns the same object, so the form isn't
            // converted and nothing in it changes.
            onChange((now) => (now.kind === next ? now : asKind(now, next)));
          }}
          labels={copy.kind}
          idOf={idOf}
          panelId={id}
          ariaLabel={copy.kinds}
          marksOf={(tab) => ({ "data-ops-kind": tab })}
        />
        <div id={id} role="tabpanel" aria-labelledby={idOf(kind)} className={styles.grid}>
          {kind === "room" && (
            <Choice
              {...main}
              value={form.roomId}
              onPick={(roomId) => set({ roomId })}
              none={names.rooms?.length === 0 ? copy.noRooms : copy.choose}
              among={names.rooms}
              data-ops-room=""
            />
          )}
          {kind === "assistant" && (
            <Choice
              {...main}
              value={form.staffId}
              onPick={(staffId) => set({ staffId })}
              none={copy.choose}
              among={names.staff}
              data-ops-staff=""
            />
          )}
          {kind === "equipment" && (
            <Choice
              {...main}
              value={form.itemId}
              onPick={(itemId) => set({ itemId })}
              none={copy.chooseItem}
              among={names.items}
              data-ops-item=""
            />
          )}
          {(takesSubject(form) || kind === "equipment") && (
            <div className={styles.pair}>
              {takesSubject(form) && (
                <Typed
                  label={copy.subject}
                  {...AUTO_DIR}
                  placeholder={copy.subjectHint}
                  value={form.subject}
                  onType={(subject) => set({ subject })}
                  data-ops-subject=""
                />
              )}
              {kind === "equipment" && (
                <Typed
                  label={copy.units}
                  inputMode="numeric"
                  placeholder="—"
                  value={form.units}
                  onType={(units) => set({ units })}
                  data-ops-units=""
                />
              )}
            </div>
          )}
          <div className={styles.pair}>
            <Typed
              label={`${copy.from} *`}
              type="time"
              dir="ltr"
              value={form.from}
              onType={(from) => set({ from })}
              data-ops-from=""
            />
            <Typed
              ref={end}
              label={copy.to}
              type="time"
              dir="ltr"
              value={form.to}
              onType={(to) => set({ to })}
              data-ops-to=""
            />
          </div>
          {kind === "room" ? (
            <Choice
              label={copy.user}
              value={form.staffId}
              onPick={(staffId) => set({ staffId })}
              none={copy.nobody}
              among={names.staff}
              data-ops-room-staff=""
            />
          ) : (
            <Choice
              label={copy.where}
              value={form.roomId}
              onPick={(roomId) => set({ roomId })}
              none={copy.nobody}
              among={names.rooms}
              data-ops-where=""
            />
          )}
          <PatientPicker
            label={copy.patient}
            placeholder={copy.search}
            value={form.patient?.id ?? ""}
            initialPatient={form.patient}
            onPick={(patient) => set({ patient })}
            onClear={() => set({ patient: null })}
            inputAttr="data-ops-patient"
            clearAttr="data-ops-patient-clear"
            optionAttr="data-ops-patient-option"
            listboxId="ops-patient-list"
          />
          <Typed
            label={copy.note}
            {...AUTO_DIR}
            placeholder={t.optional}
            value={form.note}
            onType={(note) => set({ note })}
            data-ops-note=""
          />
        </div>
      </fieldset>
      <div className={styles.buttons}>
        <button ref={submit} type="submit" data-btn="solid" disabled={busy} data-ops-submit="">
          {t.save}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={onCancel} data-ops-cancel="">
          {t.cancel}
        </button>
        <Link href="/app/add" className={styles.newPatient} data-ops-add-patient="">
          {copy.newPatient}
        </Link>
      </div>
    </form>
  );
}

/**
 * The native onChange is taken out of the type because Typed sets its own, which passes on the
 * text and not the event.
 */
type TypedProps = Omit<ComponentProps<"input">, "onChange"> &
  Marks & { label: string; onType: (text: string) => void };

/**
 * A labelled input whose remaining props go straight to the element. The ref is among them, which
 * is how the form reaches the field for the end time.
 */
function Typed({ label, onType, ...input }: TypedProps) {
  // Set after the spread props, so the label and the input share this id even if a caller passes
  // another.
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <input {...input} id={id} data-field="" onChange={({ target }) => onType(target.value)} />
    </div>
  );
}

type ChoiceProps = Marks & {
  label: string;
  /**
   * The id of the chosen record, or an empty string while nothing is chosen, which matches the
   * option that shows none.
   */
  value: string;
  onPick: (id: string) => void;
  /** What it says while nothing is chosen. */
  none: string;
  /** Undefined until it is known. What was chosen before stays chosen. */
  among: Named[] | undefined;
  /**
   * Takes effect when the select is mounted, not when the prop changes later.
   */
  autoFocus?: boolean;
};

/**
 * While the list is unknown, a chosen id gets an option of its own that reads "…". With roomId
 * "first" and no rooms yet, the select would otherwise have no option for that value and couldn't
 * show that something is chosen. When the list arrives, its options replace that one, and the same
 * id picks out the name.
 */
function Choice({ label, onPick, none, among, ...select }: ChoiceProps) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <select {...select} id={id} data-field="" onChange={({ target }) => onPick(target.value)}>
        <option value="">{none}</option>
        {!among && select.value && <option value={select.value}>…</option>}
        {among?.map((each) => (
          <option key={each.id} value={each.id}>
            {each.label}
          </option>
        ))}
      </select>
    </div>
  );
}
