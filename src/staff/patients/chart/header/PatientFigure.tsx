// A small drawn figure in place of a photograph.
import type { ReactNode } from "react";
import type { Patient } from "../../../../data/records/patients.ts";
import styles from "./PatientFigure.module.css";

/**
 * FIGURES needs an entry for each of these, so a new value in the patient's `sex` is a type error
 * until it has a figure.
 */
type Kind = Patient["sex"] | "unknown";

/** On a grid of 48 by 48. `shoulders` is half their width. */
const FIGURES: Record<Kind, { shoulders: number; hair?: ReactNode }> = {
  female: {
    shoulders: 14.2,
    hair: (
      <>
        <ellipse cx="24" cy="17.4" rx="9.2" ry="8.4" />
        <rect x="14.9" y="15" width="4.4" height="11.5" rx="2.2" />
        <rect x="28.7" y="15" width="4.4" height="11.5" rx="2.2" />
      </>
    ),
  },
  male: { shoulders: 15.4, hair: <ellipse cx="24" cy="16.5" rx="8.9" ry="8.4" /> },
  unknown: { shoulders: 14.8 },
};

/**
 * Takes any text, and draws the unknown figure for whatever isn't "female" or "male". The body is
 * a half ellipse on a block: with shoulders of 15.4 it runs from x 8.6 to 39.4, and its top is at
 * 40 − 11 = 29, just below the head, which ends at 25.4.
 */
export function PatientFigure({ sex }: { sex: string | null | undefined }) {
  const kind: Kind = sex === "female" || sex === "male" ? sex : "unknown";
  const { shoulders, hair } = FIGURES[kind];
  return (
    <svg
      viewBox="0 0 48 48"
      className={styles.figure}
      aria-hidden="true"
      focusable="false"
      data-patient-figure={kind}
    >
      {hair}
      <circle cx="24" cy="18" r="7.4" />
      <path d={`M${24 - shoulders} 48V40A${shoulders} 11 0 0 1 ${24 + shoulders} 40V48Z`} />
    </svg>
  );
}
