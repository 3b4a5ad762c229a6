// Which examinations a patient's chart shows, and in which order.
import type { Baseline, LabelScope, Patient, SectionLabel } from "../records/patients.ts";
import type { Id } from "../records/session.ts";
import { latinDigits } from "./latin-digits.ts";
import { SPECIALTY_SECTIONS, type SpecialtyField, type SpecialtySection } from "./specialty-sections.ts";

/** A field that staff have added to a section. */
export type CustomField = {
  id: Id;
  scope: LabelScope;
  /** Its label is gone, or belongs to another patient, but this one has a text under it. */
  readOnly: boolean;
};

/** A section with the fields that staff have added to it. */
export type SectionDef = Omit<SpecialtySection, "fields"> & {
  fields: (SpecialtyField & { custom?: CustomField })[];
};

/** One examination: the section itself, or the same again for a later visit. */
export type SectionInstance = {
  /** The key of its card: "sp:" and `instId`. */
  key: string;
  /** "ortho", or "ortho::v2" for a later visit. */
  instId: string;
  def: SectionDef;
  /** Null for the section itself. */
  visitNo: number | null;
  /** Shown only because staff have switched it on. */
  manual: boolean;
};

export type Sources = {
  patient: Pick<Patient, "id" | "dentalConditionCategory" | "dentalConditionCategoryAr"> | null | undefined;
  baseline: Baseline | null | undefined;
  labels: SectionLabel[];
  /** Instances that staff have hidden on this device. */
  hidden: string[];
};

const VISIT = /::v(\d+)$/;
export const sectionOf = (instId: string): string => instId.split("::", 1)[0] ?? "";

export function sectionInstances({ patient, baseline, labels, hidden }: Sources): SectionInstance[] {
  const category =
    `${patient?.dentalConditionCategory ?? ""} ${patient?.dentalConditionCategoryAr ?? ""}`.trim();
  const specialty = baseline?.specialty ?? {};
  const switchedOn = baseline?.specialtyOn ?? [];
  const instance = (instId: string, def: SectionDef, rest: Pick<SectionInstance, "visitNo" | "manual">) => ({
    key: `sp:${instId}`,
    instId,
    def,
    ...rest,
  });

  const defs = SPECIALTY_SECTIONS.map((section) => withCustomFields(section, labels, specialty, patient?.id));
  const visits = [...new Set([...switchedOn, ...Object.keys(specialty)])]
    .filter((instId) => VISIT.test(instId) && !hidden.includes(instId))
    .flatMap((instId) => {
      const def = defs.find(({ id }) => id === sectionOf(instId));
      return def ? [instance(instId, def, { visitNo: visitNoOf(instId, specialty), manual: true })] : [];
    });

  const shown = defs.flatMap((def) => {
    const isDue = def.kind === "chart" || matches(def, category) || hasFindings(def, specialty[def.id]);
    const isOn = switchedOn.includes(def.id);
    if (hidden.includes(def.id) || !(isDue || isOn)) return [];
    const later = visits.filter((visit) => visit.def === def);
    later.sort((one, other) => (one.visitNo ?? 0) - (other.visitNo ?? 0));
    return [instance(def.id, def, { visitNo: null, manual: isOn && !isDue }), ...later];
  });
  return [...shown, ...visits.filter((visit) => !shown.includes(visit))];
}

/** Whether the patient's condition calls for this section. */
function matches({ match }: Pick<SpecialtySection, "match">, category: string): boolean {
  return category !== "" && new RegExp(match, "i").test(category);
}

export const hasFindings = ({ fields }: SectionDef, values: Record<string, string> = {}): boolean =>
  fields.some(({ key }) => Boolean(values[key]));

/** What staff have typed, when it begins with a number, or else the number in the key. */
function visitNoOf(instId: string, specialty: NonNullable<Baseline["specialty"]>): number {
  const typed = latinDigits(specialty[instId]?._visit ?? "");
  return Number.parseInt(typed, 10) || Number(VISIT.exec(instId)?.[1]);
}

/**
 * Staff's own fields come last. One whose label is gone, or belongs to another patient, stays readable while this patient
 * has a text under it.
 */
function withCustomFields(
  section: SpecialtySection,
  labels: SectionLabel[],
  specialty: NonNullable<Baseline["specialty"]>,
  patientId: Id | undefined,
): SectionDef {
  const instances = Object.entries(specialty).filter(([instId]) => sectionOf(instId) === section.id);
  const custom = labels
    .filter(({ sectionKey }) => sectionKey === section.id)
    .sort((one, other) => one.sortOrder - other.sortOrder || one.createdAt.localeCompare(other.createdAt))
    .flatMap(({ id, fieldKey, label, scope, patientId: owner, archivedAt }) => {
      const readOnly = archivedAt !== null || (scope === "patient" && owner !== patientId);
      if (readOnly && !instances.some(([, values]) => values[fieldKey]?.trim())) return [];
      const texts = { labelEn: label, labelAr: label, phEn: "", phAr: "" };
      return [
        {
          key: fieldKey,
          rows: 1 as const,
          ...texts,
          custom: { id, scope, readOnly },
        },
      ];
    });
  return custom.length > 0 ? { ...section, fields: [...section.fields, ...custom] } : section;
}

/** "Orthodontics", or "Orthodontics · Visit 2". `visitWord` is the word before the number. */
export const titleOf = (
  { def, visitNo }: Pick<SectionInstance, "def" | "visitNo">,
  isAr: boolean,
  visitWord: string,
): string => (isAr ? def.labelAr : def.labelEn) + (visitNo === null ? "" : ` · ${visitWord} ${visitNo}`);
