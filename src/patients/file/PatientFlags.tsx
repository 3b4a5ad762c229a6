// What the desk should know before it books this patient again.
import type { Patient } from "../../data/records/patients.ts";
import { staffChipStyle } from "../../workspace/kit/staff-row/staff-row.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: { scam: "Possible scam risk", noShow: "No-show — 1-week grace" },
  ar: { scam: "تنبيه احتيال محتمل", noShow: "متغيّب — مهلة أسبوع" },
};

/**
 * Neither style depends on the patient, so both are made once, when the module loads.
 */
const SCAM = staffChipStyle("var(--on-status)", "var(--danger)", "var(--danger)");
const NO_SHOW = staffChipStyle("var(--warn)", "transparent", "var(--warn)");

/**
 * The two flags are independent: a patient can have both chips, one or none. The second shows for
 * as long as `noShowFlaggedAt` is set.
 */
export function PatientFlags({ patient }: { patient: Patient }) {
  const t = COPY[useStaff().lang];
  return (
    <>
      {patient.scamRisk && <span style={SCAM}>{t.scam}</span>}
      {patient.noShowFlaggedAt && <span style={NO_SHOW}>{t.noShow}</span>}
    </>
  );
}
