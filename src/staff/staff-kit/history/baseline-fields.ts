// The fields of a patient's history: how they are called, how they are grouped, and how much of each shows at first.
import type { Baseline } from "../../../data/records/patients.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import type { StaffContext } from "../../workspace/staff-context.tsx";

export type HistoryKey = Exclude<
  keyof Baseline,
  "patientId" | "chiefComplaint" | "duration" | "management" | "specialty" | "specialtyOn"
>;

type Texts = StaffContext["t"];

const COPY = {
  en: { systems: "Systems review", systemsPh: "CVS, RS, GI…" },
  ar: { systems: "مراجعة أجهزة الجسم", systemsPh: "القلب، التنفّس، الهضم…" },
};

type FieldTexts = { label: string; placeholder: string; hint?: string };

export const BASELINE_FIELDS: Record<HistoryKey, (t: Texts, lang: Lang) => FieldTexts> = {
  presentIllness: (t) => ({ label: t.n_pi, placeholder: t.n_pi_ph }),
  systemsReview: (_t, lang) => ({ label: COPY[lang].systems, placeholder: COPY[lang].systemsPh }),
  pastMedicalSurgical: (t) => ({ label: t.n_pmh, placeholder: t.n_pmh_ph }),
  drugAllergy: (t) => ({ label: t.n_drug, placeholder: t.n_drug_ph }),
  familyHistory: (t) => ({ label: t.n_fam, placeholder: t.n_fam_ph }),
  socialHistory: (t) => ({ label: t.n_soc, placeholder: t.n_soc_ph }),
  investigations: (t) => ({ label: t.ix, placeholder: t.ixPh, hint: t.ixHint }),
  treatment: (t) => ({ label: t.tx, placeholder: t.txPh, hint: t.txHint }),
};

/** The front desk reads these and the doctor writes them. */
export const RECEPTION_LOCKED_FIELDS: readonly HistoryKey[] = [
  "presentIllness",
  "systemsReview",
  "investigations",
  "treatment",
];

export type HistoryGroup = {
  id: "cc" | "med" | "ixtx" | "fsh" | "doc";
  heading: (t: Texts) => string;
  fields: readonly HistoryKey[];
  isFoldedAtFirst?: boolean;
  /** Can't be folded: always, or on a phone. */
  fixed?: "always" | "phone";
};

const MEDICAL = { id: "med", heading: (t: Texts) => t.blGroupMedical, fixed: "always" } as const;
const FAMILY: HistoryGroup = {
  id: "fsh",
  heading: (t) => t.blGroupFamSoc,
  fields: ["socialHistory", "familyHistory"],
};

/** What a folded history still shows to the front desk, where medicines are billed right below it. */
export const ALLERGY: HistoryGroup = { ...MEDICAL, fields: ["drugAllergy"] };

export const BASELINE_GROUPS: Record<"clinic" | "reception", readonly HistoryGroup[]> = {
  clinic: [
    { id: "cc", heading: (t) => t.blGroupPresent, fields: ["presentIllness"], fixed: "phone" },
    { ...MEDICAL, fields: ["drugAllergy", "pastMedicalSurgical", "systemsReview"] },
    { id: "ixtx", heading: (t) => t.blGroupIxTx, fields: ["investigations", "treatment"] },
    FAMILY,
  ],
  reception: [
    { ...MEDICAL, fields: ["drugAllergy", "pastMedicalSurgical"] },
    FAMILY,
    {
      id: "doc",
      heading: (t) => t.blGroupDoctor,
      fields: RECEPTION_LOCKED_FIELDS,
      isFoldedAtFirst: true,
    },
  ],
};

/** How many lines of a field show before "Show more". What a patient is allergic to always shows whole. */
const BASELINE_CLAMP_LINES: Partial<Record<HistoryKey, number>> = {
  presentIllness: 2,
  pastMedicalSurgical: 1,
  systemsReview: 1,
  investigations: 2,
  treatment: 2,
  socialHistory: 1,
  familyHistory: 1,
};

export function clampLines(key: HistoryKey, isPhone: boolean): number | undefined {
  const lines = BASELINE_CLAMP_LINES[key];
  return isPhone && lines ? 1 : lines;
}
