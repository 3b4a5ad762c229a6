// What a message to the team can be marked with: a topic, the patient whom it is about, and that it is urgent.

import type { CommsMessage } from "../../../data/records/messages.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { PatientPicker } from "../../staff-kit/patient-picker/PatientPicker.tsx";
import type { StaffTexts } from "../../workspace/dictionary/en.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./MessageTags.module.css";

export type Tags = Pick<CommsMessage, "topic" | "patientId" | "urgent">;

/**
 * An unmarked message. `TagsToggle` compares with these same values to tell whether something is
 * set, so a change here needs the same change there.
 */
export const NO_TAGS: Tags = { topic: "general", patientId: null, urgent: false };

/**
 * The `Record` type demands a label for each topic. The order of the keys is also the order of the
 * choices in the panel's list.
 */
export const topicLabels = (t: StaffTexts): Record<Tags["topic"], string> => ({
  general: t.chatTopicGeneral,
  schedule: t.chatTopicSchedule,
  mx: t.chatTopicBilling,
});

type TagsToggleProps = { tags: Tags; isOpen: boolean; onToggle: () => void };

/**
 * Tags go along with a message even while their panel is closed. The closed button therefore shows
 * through `data-has-some` that something is set; the open one leaves that to the panel.
 */
export function TagsToggle({ tags, isOpen, onToggle }: TagsToggleProps) {
  const { t } = useStaff();
  // Any one of the three is enough: topic "schedule" alone counts, and so does a patient alone
  // under the topic "general".
  const hasSome = tags.topic !== "general" || tags.urgent || tags.patientId !== null;
  return (
    <button
      type="button"
      className={styles.toggle}
      aria-expanded={isOpen}
      aria-label={isOpen ? t.chatTagsToggleClose : t.chatTagsToggle}
      data-has-some={(!isOpen && hasSome) || undefined}
      onClick={onToggle}
      data-chats-tags-toggle=""
    >
      <Icon name={isOpen ? "cross" : "plus"} />
    </button>
  );
}

type TagsPanelProps = { tags: Tags; onChange: (tags: Tags) => void; patients: Patient[] };

/**
 * Keeps no tags itself. Each control hands `onChange` a complete set, copied from `tags` with one
 * field replaced, so the owner can store it as it comes.
 */
export function TagsPanel({ tags, onChange, patients }: TagsPanelProps) {
  const { t } = useStaff();
  const { topic, patientId, urgent } = tags;
  // The picker has "" for no patient where the tags have null, hence the conversion. If the chosen
  // patient isn't in `patients`, `initialPatient` is undefined but the id stays in the tags until
  // `onPick` or `onClear` replaces it.
  return (
    <div className={styles.panel} data-chats-tags-panel="">
      <label className={styles.topic}>
        <span className={styles.label}>{t.chatTopic}</span>
        <select
          data-field=""
          value={topic}
          onChange={(event) => onChange({ ...tags, topic: event.target.value as Tags["topic"] })}
          data-chats-topic-select=""
        >
          {Object.entries(topicLabels(t)).map(([name, label]) => (
            <option key={name} value={name}>
              {label}
            </option>
          ))}
        </select>
      </label>
      <button
        type="button"
        aria-pressed={urgent}
        onClick={() => onChange({ ...tags, urgent: !urgent })}
        data-chats-urgent-toggle=""
      >
        <span className={styles.box} aria-hidden="true">
          {urgent && <Icon name="tick" />}
        </span>
        {t.commsUrgentLabel}
      </button>
      <PatientPicker
        value={patientId ?? ""}
        initialPatient={patients.find(({ id }) => id === patientId)}
        onPick={({ id }) => onChange({ ...tags, patientId: id })}
        onClear={() => onChange({ ...tags, patientId: null })}
        wrapperStyle={{ flex: "1 1 240px" }}
        label={t.commsPatientLabel}
        placeholder={t.searchPatients}
        inputAttr="data-chats-patient-picker"
        clearAttr="data-chats-patient-picker-clear"
        optionAttr="data-chats-patient-picker-opt"
        listboxId="chats-patient-picker-listbox"
      />
    </div>
  );
}
