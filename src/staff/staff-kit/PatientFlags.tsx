// Warnings for staff who book this patient again.
import type { Patient } from "../../data/records/patients.ts";
import type { Marks } from "../../kit/marks.ts";
import { staffChipStyle } from "../../kit/staff-row/staff-row.tsx";
import type { Lang } from "../../shell/boot/language.ts";

const COPY = {
  en: { scam: "Possible scam risk", noShow: "No-show — 1-week grace" },
  ar: { scam: "تنبيه احتيال محتمل", noShow: "متغيّب — مهلة أسبوع" },
};

/**
 * Both styles are built once, when the module loads, so the chips share them between renders.
 */
const SCAM = staffChipStyle("var(--on-status)", "var(--danger)", "transparent");
export const NO_SHOW_CHIP = staffChipStyle("var(--warn)", "transparent", "var(--warn)");

/**
 * `lang` is taken out first, so that only the marks reach the span as attributes.
 */
export const ScamFlag = ({ lang, ...marks }: { lang: Lang } & Marks) => (
  <span style={SCAM} {...marks}>
    {COPY[lang].scam}
  </span>
);

/**
 * The two flags don't depend on each other: a patient can have both, one or neither. The no-show
 * chip stands as long as `noShowFlaggedAt` has a value, and no date is compared here.
 */
export const PatientFlags = ({ patient, lang }: { patient: Patient; lang: Lang }) => (
  <>
    {patient.scamRisk && <ScamFlag lang={lang} />}
    {patient.noShowFlaggedAt && <span style={NO_SHOW_CHIP}>{COPY[lang].noShow}</span>}
  </>
);
