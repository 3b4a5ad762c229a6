// Warnings for staff who book this patient again.
import type { Patient } from "../data/records/patients.ts";
import { staffChipStyle } from "../kit/staff-row/staff-row.tsx";
import type { Lang } from "../shell/boot/language.ts";

const COPY = {
  en: { scam: "Possible scam risk", noShow: "No-show — 1-week grace" },
  ar: { scam: "تنبيه احتيال محتمل", noShow: "متغيّب — مهلة أسبوع" },
};

/**
 * Both styles are made once, when the module loads, and shared by all patients' chips.
 */
const SCAM = staffChipStyle("var(--on-status)", "var(--danger)", "transparent");
const NO_SHOW = staffChipStyle("var(--warn)", "transparent", "var(--warn)");

export function PatientFlags({
  patient,
  lang,
}: {
  /**
   * Both fields may be absent, which counts as no warning.
   */
  patient: Partial<Pick<Patient, "scamRisk" | "noShowFlaggedAt">>;
  lang: Lang;
}) {
  const t = COPY[lang];
  // The two warnings are independent: a patient may show both, one or none.
  return (
    <>
      {patient.scamRisk && <span style={SCAM}>{t.scam}</span>}
      {patient.noShowFlaggedAt && <span style={NO_SHOW}>{t.noShow}</span>}
    </>
  );
}
