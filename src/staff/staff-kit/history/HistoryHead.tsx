// The head of the history: what brought the patient, for how long, and when they first came.

import type { Baseline, Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { StaffDatePicker } from "../date-picker/StaffDatePicker.tsx";
import type { FieldEditor } from "../sections/field-editor.ts";
import { InlineInput, SaveCancel } from "../sections/InlineEdit.tsx";
import styles from "./HistoryHead.module.css";

const COPY = { en: { notYet: "Not yet arrived" }, ar: { notYet: "لم يصل بعد" } };

/** The date of the first arrival while it is being changed, as "2026-12-25"; null while it isn't. */
export type SinceEditor = {
  /**
   * An empty string isn't null: it means that the picker is open without a day.
   */
  editDateVal: string | null;
  setEditDateVal: (day: string) => void;
  onEditSince: () => void;
  /**
   * Saving and cancelling leave the value to the screen; the picker stays until editDateVal is
   * null again.
   */
  onSaveEditDate: () => void;
  onCancelEditDate: () => void;
};

/**
 * Patient and sheet are undefined until they are read, and each half of the head appears as soon
 * as its own is there.
 */
type HistoryHeadProps = {
  patient: Patient | undefined;
  sheet: Baseline | undefined;
  editor: FieldEditor;
  since?: SinceEditor;
  reception: boolean;
};

/**
 * Complaint and duration come from the baseline and the first arrival from the patient. Without
 * `since` the arrival is left out, even when it is known.
 */
export function HistoryHead({ patient, sheet, editor, since, reception }: HistoryHeadProps) {
  const { t } = useStaff();
  // Named as the props of the input, so that HeadText can spread them into it.
  const complaint = { label: t.vd_chief, placeholder: t.n_cc_ph };
  const duration = { label: t.vd_dur, placeholder: t.n_dur_ph };
  return (
    <div className={styles.head}>
      {sheet && (
        <p className={styles.complaint}>
          <HeadText name="chiefComplaint" texts={complaint} value={sheet.chiefComplaint} editor={editor} />
          <span className={styles.dot} aria-hidden="true">
            ·
          </span>
          <HeadText name="duration" texts={duration} value={sheet.duration} editor={editor} />
        </p>
      )}
      {patient && since && <FirstArrival patient={patient} since={since} reception={reception} />}
    </div>
  );
}

type HeadTextProps = {
  name: "chiefComplaint" | "duration";
  texts: { label: string; placeholder: string };
  value: string | undefined;
  editor: FieldEditor;
};

/**
 * Shows one text as a button and swaps it for an input while the editor has this name open. A
 * missing value is treated like an empty one.
 */
function HeadText({ name, texts, value = "", editor }: HeadTextProps) {
  const isEmpty = value.trim() === "";
  const isEdited = editor.editing(name);
  // Has to stay above the early return, because hooks must run in the same order in every render.
  // The focus goes back when the button is there again.
  const opener = useFocusBack(isEdited);
  if (isEdited) {
    return (
      <span className={styles.editor} data-name={name}>
        <InlineInput {...editor.field(name)} {...texts} />
      </span>
    );
  }
  // An empty text becomes an invitation, a plus and the label. The bdi keeps a text in the other
  // writing direction from reordering what stands around it.
  return (
    <button
      ref={opener}
      type="button"
      className={styles.text}
      data-bl-edit={name}
      data-tap44=""
      data-empty={isEmpty || undefined}
      title={texts.label}
      onClick={() => editor.toggleEditField(name)}
    >
      {name === "duration" && !isEmpty && <ClockIcon />}
      <bdi {...AUTO_DIR}>{isEmpty ? `+ ${texts.label}` : value}</bdi>
      <span className={styles.pencil} aria-hidden="true">
        <Icon name="pencil" />
      </span>
    </button>
  );
}

type FirstArrivalProps = { patient: Patient; since: SinceEditor; reception: boolean };

/**
 * Shows the day of the first arrival, or that there was none yet, and in its place the picker
 * while the day is changed. At the front desk a missing arrival is marked with data-asks.
 */
function FirstArrival({ patient: { firstArrivedAt }, since, reception }: FirstArrivalProps) {
  const { t, lang } = useStaff();
  // The same instant can fall on different days, so the date is written for the clinic's zone.
  const zone = useClinicZone();
  const { editDateVal, setEditDateVal, onEditSince, onSaveEditDate, onCancelEditDate } = since;
  const isMissing = !firstArrivedAt;
  // Two returns of focus with opposite conditions. When editing ends, the button gets it; when
  // editing starts, the element around gets it, because the button that had it is gone. That
  // element needs its tabIndex of -1 to take the focus, and Tab then leads into the picker.
  const opener = useFocusBack(editDateVal !== null);
  const around = useFocusBack<HTMLDivElement>(editDateVal === null);
  return (
    <div ref={around} className={styles.since} tabIndex={-1}>
      <span>{t.since}</span>
      {editDateVal === null ? (
        <button
          ref={opener}
          type="button"
          className={styles.text}
          data-bl-since=""
          data-tap44=""
          data-empty={isMissing || undefined}
          data-asks={(isMissing && reception) || undefined}
          title={t.editDate}
          onClick={onEditSince}
        >
          <CalendarIcon />
          {isMissing ? COPY[lang].notYet : fmtDMY(firstArrivedAt, zone)}
          <span className={styles.pencil} aria-hidden="true">
            <Icon name="pencil" />
          </span>
        </button>
      ) : (
        <span ref={openedIntoView} className={styles.date}>
          <StaffDatePicker value={editDateVal} onChange={setEditDateVal} aria-label={t.since} allowClear />
          <SaveCancel onSave={onSaveEditDate} onCancel={onCancelEditDate} />
        </span>
      )}
    </div>
  );
}

const ClockIcon = () => <Icon name="clock" />;

const CalendarIcon = () => <Icon name="calendar" />;
