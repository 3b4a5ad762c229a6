// As whom the operator enters the chosen clinic, and for how long. During a look at a patient's portal it has the ways there
// and back.
import type { MouseEvent } from "react";
import { SWITCH_MINUTES, SWITCH_ROLES } from "../../../data/records/operator.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import screen from "../SuperadminConsole.module.css";
import { useConsoleTexts } from "../use-console-texts.ts";
import styles from "./SwitchSection.module.css";
import type { ClinicSwitch } from "./use-clinic-switch.ts";

/**
 * Maps each role to the key of its text in the console's dictionary. A role added to
 * `SWITCH_ROLES` needs an entry here, or its button has no label. `as const` keeps the keys exact,
 * so that `t` can be indexed with them.
 */
const LABELS = {
  clinician: "saAsClinician",
  receptionist: "saAsReception",
  sub_admin: "saAsAdmin",
  patient: "saAsPatient",
} as const;

/** The ways in and the way back take each other's place. So the second click of a double click would hit the other one. */
const once = (press: () => unknown) => (event: MouseEvent) => isSecondPress(event) || void press();

/**
 * Keeps no state: `visit` has the minutes, the running switch and whether a preview is open, and
 * this only calls its methods. With a preview the role buttons give way to the two portal buttons.
 * Without patients the patient role stays disabled.
 */
export function SwitchSection({ visit, hasPatients }: { visit: ClinicSwitch; hasPatients: boolean }) {
  // The label of the way back comes from these shared texts, the others from the console's own.
  const { t: shared } = useStaff();
  const t = useConsoleTexts();
  // `pending` is the role being entered, or null. One pending role disables all the role buttons,
  // but only its own shows the dots. The minutes are numbers, while the choice buttons take text
  // ids, so they are turned into text and back.
  const { minutes, setMinutes, pending } = visit;
  return (
    <section className={screen.part} data-sa-assume="">
      <header>
        <h3>{t.saAssumeTitle}</h3>
        <p className={styles.hint}>{t.saAssumeHint}</p>
      </header>
      <div className={styles.minutes}>
        <span>{t.saMinutes}:</span>
        <ChoiceButtons
          label={t.saMinutes}
          choices={SWITCH_MINUTES.map((n) => ({ id: `${n}` as const, label: t[`saMin${n}`] }))}
          chosen={`${minutes}`}
          onChoose={(id) => setMinutes(Number(id) as typeof minutes)}
          mark="data-sa-minutes"
        />
      </div>
      <div className={styles.ways}>
        {visit.hasPreview ? (
          <>
            <button type="button" data-btn="solid" onClick={once(visit.openPortal)} data-sa-open-portal="">
              {t.saOpenPatientApp} <Icon name="outside" />
            </button>
            <button
              type="button"
              data-btn="back"
              disabled={visit.isEnding}
              onClick={once(visit.end)}
              data-sa-exit-patient=""
            >
              {shared.saBannerExit}
            </button>
          </>
        ) : (
          SWITCH_ROLES.map((role) => (
            <button
              key={role}
              type="button"
              data-btn="back"
              disabled={pending !== null || (role === "patient" && !hasPatients)}
              aria-busy={pending === role}
              onClick={once(() => visit.enter(role))}
              data-sa-switch={role}
            >
              {pending === role ? "…" : t[LABELS[role]]}
            </button>
          ))
        )}
      </div>
    </section>
  );
}
