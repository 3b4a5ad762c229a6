// Says that a medicine is a penicillin when the patient is allergic to one. Staff read it while they prescribe or bill, and
// on the line afterwards, also when the allergy was recorded later.

import { useEffect } from "react";
import type { Baseline } from "../../data/records/patients.ts";
import { isPenicillinRisk } from "../../data/tables/allergies.ts";
import { Icon } from "../../kit/Icon.tsx";
import type { Read } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./PenicillinWarning.module.css";

const COPY = {
  en: "A penicillin: the patient has a penicillin allergy on file.",
  ar: "هذا الدواء من عائلة البنسلين، وفي ملف المريض حساسية من البنسلين.",
};

type PenicillinWarningProps = {
  /** The patient's history sheet. */
  history: Read<Baseline>;
  /** In any language, or in two. */
  medicine: string;
  /** It stands in a form. */
  isTyped?: boolean;
};

export function PenicillinWarning({ history, medicine, isTyped = false }: PenicillinWarningProps) {
  const { lang } = useStaff();
  const { last, reload } = history;
  // It then knows also what a colleague has just recorded.
  useEffect(() => {
    if (isTyped) void reload();
  }, [isTyped, reload]);
  if (!isPenicillinRisk([last?.drugAllergy ?? ""], [medicine])) return null;
  return (
    <p className={styles.warning} role={isTyped ? "alert" : undefined} data-wide="" data-role="rx-penicillin">
      <Icon name="warning" /> {COPY[lang]}
    </p>
  );
}
