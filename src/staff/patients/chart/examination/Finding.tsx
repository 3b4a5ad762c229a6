// One field of an examination: its name and, below it, its text, which is edited where it stands.

import { useId } from "react";
import type { CustomField, SectionDef } from "../../../../data/tables/section-instances.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { PressTwice } from "../../../../kit/PressTwice.tsx";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { EDIT, InlineText } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./Finding.module.css";
import { LabelEditor, useLabelDraft } from "./LabelEditor.tsx";

/**
 * Shows one field of an examination as a label and a text. The text is plain for a read-only
 * custom field, an inline editor while the chart's editor has this field open, and otherwise a
 * button that opens it. The label of a custom field is drawn by `CustomLabel`, which adds a chip
 * and, where `removal` is given, the means to rename or remove it. What is typed is not held here:
 * the value belongs to the chart's editor and the label to a draft.
 */
const COPY = {
  en: { typeHere: "Type here…" },
  ar: { typeHere: "اكتب هنا…" },
};

/** Only one label at a time asks whether it is to be removed. */
export type LabelRemoval = {
  /**
   * The id of the label whose removal is being asked about, or null. It is compared with each
   * label's id, so asking about another one disarms the first.
   */
  asked: string | null;
  ask: (labelId: string | null) => void;
  remove: (labelId: string) => void;
  busy: boolean;
};

type FindingProps = {
  instId: string;
  field: SectionDef["fields"][number];
  value: string;
  /** For those who may change labels. */
  removal?: LabelRemoval;
};

export function Finding({ instId, field, value, removal }: FindingProps) {
  const { lang, isAr } = useStaff();
  const { editor } = useChart();
  // Links the button to the text inside it. Its `aria-label` names only the action and the field
  // and takes the place of the content, so without this link a screen reader would not get the
  // value.
  const valueId = useId();
  const { key, custom, rows } = field;
  const label = isAr ? field.labelAr : field.labelEn;
  // Serves twice: as the placeholder of the open editor, and as the text of the button while the
  // value is empty. Custom fields get the general words instead of a hint of their own.
  const hint = custom ? COPY[lang].typeHere : isAr ? field.phAr : field.phEn;
  // The same key has to go to `editing`, `field` and `startEdit`, or the press would open
  // something other than what is drawn here. A field "pain" in the instance "endo" gives
  // "sp:endo.pain".
  const editKey = `sp:${instId}.${key}`;
  const isEdited = editor.editing(editKey);
  const opener = useFocusBack(isEdited);

  return (
    <div
      className={styles.finding}
      data-sp-field={key}
      data-field-row={key}
      data-sp-custom={custom && (custom.readOnly ? "readonly" : custom.scope)}
    >
      {custom ? (
        <CustomLabel instId={instId} label={label} custom={custom} removal={removal} />
      ) : (
        <div className={styles.label}>{label}</div>
      )}
      {custom?.readOnly ? (
        <p className={styles.readOnly} data-sp-readonly-value="">
          <span {...AUTO_DIR}>{value}</span>
        </p>
      ) : isEdited ? (
        <InlineText {...editor.field(editKey)} label={label} placeholder={hint} minRows={rows} />
      ) : (
        <button
          ref={opener}
          type="button"
          className={styles.value}
          data-empty={value === "" || undefined}
          aria-label={EDIT[lang] + label}
          aria-describedby={valueId}
          onClick={() => editor.startEdit(editKey)}
        >
          <span id={valueId} {...(value && AUTO_DIR)}>
            {value || hint}
          </span>
        </button>
      )}
    </div>
  );
}

type CustomLabelProps = Pick<FindingProps, "instId" | "removal"> & { label: string; custom: CustomField };

function CustomLabel({ instId, label, custom, removal }: CustomLabelProps) {
  const { t } = useStaff();
  const { id, scope, readOnly } = custom;
  // The whole pair is kept because it is handed on to `LabelEditor`, so that the pencil here and
  // the editor there work on one draft. Null means that the editor is closed.
  const draft = useLabelDraft(instId, id);
  const [typed, setTyped] = draft;
  const opener = useFocusBack(typed !== null);
  return (
    <>
      <div className={styles.label}>
        <span {...AUTO_DIR}>{label}</span>
        {readOnly ? (
          <span className={styles.chip} data-sp-custom-readonly="">
            {t.spFieldReadOnly}
          </span>
        ) : (
          <span className={styles.chip} data-sp-custom-scope={scope}>
            {scope === "global" ? t.spScopeGlobal : t.spScopePatient}
          </span>
        )}
        {removal && !readOnly && !typed && (
          <span className={styles.labelActions}>
            <button
              ref={opener}
              type="button"
              data-sp-label-edit=""
              data-tap44=""
              aria-label={t.spFieldEdit}
              title={t.spFieldEdit}
              onClick={() => {
                // Withdraws an open question about removal first. The buttons go while the label
                // is edited, and without this the one for removal could come back still armed.
                removal.ask(null);
                // Setting the draft is what opens the editor. It starts from the present name and
                // scope, so one can be changed while the other stays.
                setTyped({ label, scope });
              }}
            >
              <Icon name="pencil" />
            </button>
            <PressTwice
              isArmed={removal.asked === id}
              onArm={() => removal.ask(id)}
              onConfirm={() => removal.remove(id)}
              busy={removal.busy}
              label={t.spFieldRemove}
              question={t.spFieldRemoveConfirm}
              data-tap44=""
              {...(removal.asked === id
                ? { "data-sp-label-remove-confirm": "" }
                : { "data-sp-label-remove": "" })}
            >
              <Icon name="cross" />
            </PressTwice>
          </span>
        )}
      </div>
      {removal && !readOnly && typed && <LabelEditor labelId={id} draft={draft} />}
    </>
  );
}
