// Says that a medicine is a penicillin when the patient is allergic to one. Staff read it while they prescribe, and on the
// line afterwards, also when the allergy was recorded later.

import type { Regimen } from "../../../../data/records/chart.ts";
import { isPenicillinRisk } from "../../../../data/tables/allergies.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./PenicillinWarning.module.css";

const COPY = {
  en: "A penicillin: the patient has a penicillin allergy on file.",
  ar: "هذا الدواء من عائلة البنسلين، وفي ملف المريض حساسية من البنسلين.",
};

type PenicillinWarningProps = {
  medicine: Pick<Regimen, "drugName" | "drugNameAr">;
  /** For a form, where it appears while somebody types. */
  role?: "alert";
};

export function PenicillinWarning({ medicine, role }: PenicillinWarningProps) {
  const { lang } = useStaff();
  const allergy = useChart().records.baseline.last?.drugAllergy ?? "";
  if (!isPenicillinRisk([allergy], [`${medicine.drugName} ${medicine.drugNameAr}`])) return null;
  return (
    <p className={styles.warning} role={role} data-wide="" data-role="rx-penicillin">
      <Icon name="warning" /> {COPY[lang]}
    </p>
  );
}
