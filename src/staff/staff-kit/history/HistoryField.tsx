// One field of the history. To read, it is its name and its text; pressed, the text becomes an editor in the same place.

import { type ReactNode, useId } from "react";
import { type AllergyState, allergyStateOf } from "../../../data/tables/allergies.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FieldEditor } from "../sections/field-editor.ts";
import { EDIT, InlineText, NO_TEXT } from "../sections/InlineEdit.tsx";
import { BASELINE_FIELDS, clampLines, type HistoryKey } from "./baseline-fields.ts";
import { ClampedText } from "./ClampedText.tsx";
import styles from "./HistoryField.module.css";

type HistoryFieldProps = {
  name: HistoryKey;
  value: string;
  editor: FieldEditor;
  isEditMode: boolean;
  isLocked: boolean;
  reception: boolean;
  /** The clinic may have another text by now. */
  isOld: boolean;
  isExpanded: boolean;
  onExpand: () => void;
};

/**
 * Takes the first of four forms that applies: locked, being edited, a pressable place in edit
 * mode, or plain reading. Each sets the body and, except for the locked one and the place, turns
 * the heading into a button; the frame around them is shared.
 */
export function HistoryField(props: HistoryFieldProps) {
  const { name, value, editor, isEditMode, isLocked, reception, isOld, isExpanded, onExpand } = props;
  const { t, lang } = useStaff();
  const { isPhone } = usePhoneTier();
  const { label, placeholder, hint } = BASELINE_FIELDS[name](t, lang);
  // Undefined for every other field, so the sign, the state attribute, the note on old copies and
  // the quick answer depend on this one value.
  const allergy = name === "drugAllergy" ? allergyStateOf(value) : undefined;
  // The lock comes first: a locked field stays closed even if the editor has it open.
  const isEdited = !isLocked && editor.editing(name);
  // The ref sits on whichever button opens the field, in edit mode or in reading, so the focus
  // returns there once the editor closes.
  const opener = useFocusBack(isEdited);
  const textId = useId();
  // Undefined for the allergies, which therefore are never shortened.
  const lines = clampLines(name, isPhone);
  // Trimmed only to be shown and to tell whether there is a text; the editor takes its own from
  // `editor.field`.
  const text = value.trim();
  const toggle = () => editor.toggleEditField(name);

  let heading: ReactNode = label;
  let body: ReactNode;
  if (isLocked) {
    body = (
      <p className={styles.locked}>
        <Icon name="lock" />
        <span {...AUTO_DIR}>{text || t.recLockedHint}</span>
      </p>
    );
  } else if (isEdited) {
    heading = (
      <button
        type="button"
        data-bl-edit-close=""
        data-tap44=""
        aria-expanded
        aria-label={`${t.alertClose}: ${label}`}
        onClick={toggle}
      >
        {label} <Icon name="cross" />
      </button>
    );
    // Outside edit mode the rows follow the kind of field alone, so the editor stays closer to the
    // size of the text it replaces.
    body = (
      <InlineText
        {...editor.field(name)}
        label={label}
        placeholder={placeholder}
        minRows={minRows({ isEditMode, isLong: hint !== undefined, isAllergy: allergy !== undefined })}
        saveLabel={isEditMode ? t.send : t.save}
        saveMarks={{ "data-bl-save": "", "data-tap44": "" }}
        cancelMarks={{ "data-bl-cancel": "", "data-tap44": "" }}
      />
    );
  } else if (isEditMode) {
    // Used for the allergies only; another empty field says that it has no text.
    const ask = reception ? t.blAllergyAsk : placeholder;
    // The aria-label replaces the content as the button's name, so the text is tied to it as a
    // description; otherwise a screen reader would leave it out.
    body = (
      <button
        ref={opener}
        type="button"
        className={styles.place}
        data-bl-edit={name}
        data-tap44=""
        data-empty={!text || undefined}
        aria-label={EDIT[lang] + label}
        aria-describedby={textId}
        onClick={toggle}
      >
        <span id={textId} {...AUTO_DIR}>
          {text || (allergy ? ask : NO_TEXT[lang])}
        </span>
      </button>
    );
  } else {
    // Only the name is the button here. The text below may bring a "Show more" button, and buttons
    // can't be nested.
    heading = (
      <button
        ref={opener}
        type="button"
        data-bl-edit={name}
        data-tap44=""
        aria-label={EDIT[lang] + label}
        title={EDIT[lang] + label}
        onClick={toggle}
      >
        {label} <Icon name="pencil" />
      </button>
    );
    // In the clinic, unrecorded allergies leave this empty, and the quick answer stands there
    // alone.
    const shown = text || (allergy && reception ? t.blAllergyAsk : "");
    body = shown && (
      <ClampedText name={name} text={shown} lines={lines} isExpanded={isExpanded} onExpand={onExpand} />
    );
  }

  // data-run-in is for reading a field that isn't expanded and isn't cut to two lines. The present
  // illness has two lines on a wide screen and doesn't get it; on a phone it has one and does.
  return (
    <div
      className={styles.field}
      data-bl-field={name}
      data-field-row={name}
      data-row=""
      data-role={allergy && "baseline-allergy"}
      data-allergy-state={allergy}
      data-locked={isLocked || undefined}
      data-run-in={(!isEditMode && !isEdited && !isLocked && !isExpanded && lines !== 2) || undefined}
    >
      <dt className={styles.label}>
        {isLocked && <Icon name="lock" />}
        {allergy && <AllergySign state={allergy} />}
        {heading}
      </dt>
      <dd className={styles.body}>
        {isEditMode && hint && <p className={styles.hint}>{isLocked ? t.recLockedHint : hint}</p>}
        {body}
        {allergy && isOld && <p className={styles.hint}>{t.allergyOld}</p>}
        {allergy === "unrecorded" && !isEdited && (
          <button
            type="button"
            className={styles.quick}
            data-bl-nkda=""
            data-tap44=""
            onClick={() => editor.fillIn("drugAllergy", t.blNkdaValue)}
          >
            <Icon name="tick" /> {t.blNkdaQuick}
          </button>
        )}
      </dd>
    </div>
  );
}

/**
 * Only "nkda" earns a tick: an unrecorded allergy warns just like a known one.
 */
const AllergySign = ({ state }: { state: AllergyState }) => (
  <Icon name={state === "nkda" ? "tick" : "warning"} />
);

type Field = { isEditMode: boolean; isLong: boolean; isAllergy: boolean };

/**
 * Investigations, which have a hint, start with 4 rows in edit mode and 3 outside it; the
 * allergies with 3 and 2.
 */
function minRows({ isEditMode, isLong, isAllergy }: Field): number {
  if (isEditMode) return isLong ? 4 : 3;
  return isAllergy ? 2 : 3;
}
