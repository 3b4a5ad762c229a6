// Says that a medicine is a penicillin when the patient is allergic to one. Staff read it while they prescribe or bill, and
// on the line afterwards, also when the allergy was recorded later.

import { useEffect } from "react";
import type { Baseline } from "../../data/records/patients.ts";
import { allergyStateOf, isPenicillinAllergy } from "../../data/tables/allergies.ts";
import { namesPenicillin } from "../../data/tables/allergies-to-penicillin.ts";
import { Icon } from "../../kit/Icon.tsx";
import type { Read } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./PenicillinWarning.module.css";

const COPY = {
  en: {
    allergic: "A penicillin: the patient has a penicillin allergy on file.",
    unknown: "A penicillin: the patient’s allergies aren’t known. Ask before giving it.",
  },
  ar: {
    allergic: "هذا الدواء من عائلة البنسلين، وفي ملف المريض حساسية من البنسلين.",
    unknown: "هذا الدواء من عائلة البنسلين، وحساسية المريض غير معروفة. اسأله قبل إعطائه الدواء.",
  },
};

type PenicillinWarningProps = {
  /** The patient's history sheet. */
  history: Read<Baseline>;
  /** In any language, or in two. */
  medicine: string;
  /** It stands in a form. */
  isTyped?: boolean;
  /** Also when the allergies are unread or unrecorded. On the chart the banner above everything says so. */
  warnsOfUnknown?: boolean;
};

export function PenicillinWarning(props: PenicillinWarningProps) {
  const { history, medicine, isTyped = false, warnsOfUnknown = false } = props;
  const { lang } = useStaff();
  const { last, reload } = history;
  // It then knows also what a colleague has just recorded.
  useEffect(() => {
    if (isTyped) void reload();
  }, [isTyped, reload]);
  const allergies = last?.drugAllergy ?? "";
  const isUnknown = warnsOfUnknown && allergyStateOf(allergies) === "unrecorded";
  const risk = isPenicillinAllergy(allergies) ? "allergic" : isUnknown ? "unknown" : null;
  if (!risk || !namesPenicillin(medicine)) return null;
  return (
    <p
      className={styles.warning}
      role={isTyped ? "alert" : undefined}
      data-wide=""
      data-role="rx-penicillin"
      data-risk={risk}
    >
      <Icon name="warning" /> {COPY[lang][risk]}
    </p>
  );
}
