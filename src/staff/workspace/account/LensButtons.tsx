// Lets the clinic's owner see the app as a dentist or a receptionist sees it.
import { useId } from "react";
import type { Role } from "../../../data/records/session.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./LensButtons.module.css";

type LensButtonsProps = { current: Role; onPick: (role: Role) => void };

export function LensButtons({ current, onPick }: LensButtonsProps) {
  const { t } = useStaff();
  const titleId = useId();
  const mark = (lens: Role) => ({
    type: "button" as const,
    "aria-pressed": lens === current,
    onClick: () => onPick(lens),
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a browser style of its own
    <div role="group" aria-labelledby={titleId} className={styles.lens}>
      <p id={titleId}>{t.experienceAs}</p>
      <div>
        <button {...mark("clinician")} data-lens-clinician="">
          {t.lensClinician}
        </button>
        <button {...mark("receptionist")} data-lens-receptionist="">
          {t.lensReceptionist}
        </button>
      </div>
    </div>
  );
}
