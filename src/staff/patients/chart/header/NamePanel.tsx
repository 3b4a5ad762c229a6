// Who the patient is. Every text here is changed where it stands.

import type { Patient } from "../../../../data/records/patients.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import hidden from "../../../../kit/visually-hidden.module.css";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { PatientFlags } from "../../../staff-kit/PatientFlags.tsx";
import { InlineInput } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { ChartActions } from "../actions/ChartActions.tsx";
import { useChart } from "../chart-context.tsx";
import { useHeadingFocus } from "../use-heading-focus.ts";
import { ChipEditor } from "./ChipEditor.tsx";
import { HeadChips } from "./HeadChips.tsx";
import styles from "./NamePanel.module.css";
import { PatientFigure } from "./PatientFigure.tsx";
import { shownField } from "./shown-field.ts";

/**
 * The flags, chips, actions and editors are laid out here, but no state is kept: name and chips
 * both start their edits in the chart's editor, and ChipEditor comes last so that its inputs open
 * below the chips.
 */
export function NamePanel({ patient }: { patient: Patient }) {
  const { lang, isAr } = useStaff();
  // `!isAr` asks for the name in the language that isn't on the screen. It gets a line of its own
  // where it differs from the heading, so a patient with the same text for both is named once.
  const otherName = inLanguage(patient.fullName, patient.fullNameAr, !isAr);
  return (
    <div className={styles.panel} data-role="namepanel">
      <PatientFigure sex={patient.sex} />
      <div className={styles.names}>
        <PatientName patient={patient} />
        {otherName !== shownField(patient, "fullName", isAr).text && (
          <p className={styles.otherName}>
            <bdi {...AUTO_DIR}>{otherName}</bdi>
          </p>
        )}
        {(patient.scamRisk || patient.noShowFlaggedAt) && (
          <div className={styles.flags}>
            <PatientFlags patient={patient} lang={lang} />
          </div>
        )}
      </div>
      <HeadChips patient={patient} />
      <ChartActions />
      <ChipEditor />
    </div>
  );
}

/**
 * Shows either the name with a pencil or the inputs for it. The hooks stand above the early return
 * because they have to run in both cases.
 */
function PatientName({ patient }: { patient: Patient }) {
  const { t, isAr } = useStaff();
  const { editor } = useChart();
  const heading = useHeadingFocus();
  // Both names can be open together, and each then gets its own input. `editing` is handed over
  // bare: `filter` calls it without `this` and with the index as a second argument, so it must
  // depend on neither.
  const edited = ["id:fullName", "id:fullNameAr"].filter(editor.editing);
  const pencil = useFocusBack(edited.length > 0);
  const { key, text } = shownField(patient, "fullName", isAr);
  // The heading stays in the page for screen readers while the inputs take its place on the
  // screen.
  if (edited.length > 0) {
    return (
      <div className={styles.nameEditor}>
        <h2 className={hidden.hidden}>{text}</h2>
        {edited.map((name) => (
          <InlineInput key={name} {...editor.field(name)} label={t.fullName} placeholder={t.fullNamePh} />
        ))}
      </div>
    );
  }
  // With `tabIndex={-1}` the heading can be focused by a script without being a stop for the Tab
  // key. ScrollTopButton finds it through the panel's `data-role` and the `h2`, so both have to
  // stay.
  return (
    <div className={styles.name}>
      <h2 ref={heading} tabIndex={-1}>
        <bdi {...AUTO_DIR}>{text || t.rbUnnamed}</bdi>
      </h2>
      <button
        ref={pencil}
        type="button"
        className={styles.pencil}
        aria-label={t.editName}
        title={t.editName}
        onClick={() => editor.startEdit(key)}
      >
        <Icon name="pencil" />
      </button>
    </div>
  );
}
