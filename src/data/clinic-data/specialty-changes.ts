// Changes of the specialty examinations on a patient's history sheet. The clinic stores all findings as one value, so every
// change here is laid over the whole sheet as this page knows it. When a colleague was faster, the clinic refuses that and
// answers its own sheet. Then the change is laid over this one.
import { withinLimit } from "../offline/writes/answer-limit.ts";
import type { Baseline } from "../records/patients.ts";
import { changedMeanwhile, withSeen } from "../seen.ts";
import type { ClinicData } from "./clinic-data.ts";

type Findings = { specialty: NonNullable<Baseline["specialty"]>; specialtyOn: string[] };

/** `known`: as this page has it. */
export type Sheet = { db: Pick<ClinicData, "updateBaseline">; known: Baseline };

/** `instance` is a section's id, or "<id>::v2" and so on for a later visit. */
export type Finding = { instance: string; field: string; text: string };

/** Changes nothing when `mayReplace` refuses to have the present text replaced. */
export const changeSpecialtyField = (
  sheet: Sheet,
  { instance, field, text }: Finding,
  mayReplace: (present: string) => boolean,
): Promise<Baseline> =>
  change(sheet, ({ specialty }) => {
    const texts = specialty[instance];
    if (!mayReplace(texts?.[field] ?? "")) return null;
    return { specialty: { ...specialty, [instance]: { ...texts, [field]: text } } };
  });

export const switchSectionOn = (sheet: Sheet, section: string): Promise<Baseline> =>
  change(sheet, ({ specialtyOn }) => ({ specialtyOn: withKey(specialtyOn, section) }));

/**
 * Adds the section once more for a later visit. An empty one that this page doesn't know yet is taken instead: it is from
 * an attempt whose answer was lost, or from a colleague. Without a `visitNo`, the number in the new key counts as the visit's.
 */
export async function addSectionVisit(
  sheet: Sheet,
  section: string,
  visitNo?: number,
): Promise<{ instance: string; saved: Baseline }> {
  const known = visitsOf(section, sheet.known);
  let instance = "";
  const saved = await change(sheet, (stored) => {
    const { specialty, specialtyOn } = stored;
    const visits = visitsOf(section, stored);
    const unseen = visits.find((key) => !known.includes(key) && isBlankInstance(specialty[key]));
    const next =
      Math.max(1, ...visits.map((key) => Number.parseInt(key.slice(section.length + 3), 10) || 1)) + 1;
    instance = unseen ?? `${section}::v${next}`;
    if (unseen) return null;
    return {
      specialtyOn: withKey(specialtyOn, instance),
      specialty: { ...specialty, [instance]: { ...specialty[instance], _visit: String(visitNo ?? next) } },
    };
  });
  return { instance, saved };
}

/** Removing the section itself keeps its findings. A later visit goes altogether, unless somebody has written in it. */
export async function removeSection(
  sheet: Sheet,
  instance: string,
): Promise<{ isRemoved: boolean; saved: Baseline }> {
  let isRemoved = true;
  const saved = await change(sheet, ({ specialty, specialtyOn }) => {
    const others = { specialtyOn: specialtyOn.filter((key) => key !== instance) };
    if (!instance.includes("::v")) return others;
    const { [instance]: removed, ...rest } = specialty;
    isRemoved = isBlankInstance(removed);
    return isRemoved ? { ...others, specialty: rest } : null;
  });
  return { isRemoved, saved };
}

/** Holds nothing but the number of its visit. */
export const isBlankInstance = (texts: Record<string, string> = {}): boolean =>
  Object.entries(texts).every(([field, text]) => field === "_visit" || text.trim() === "");

const visitsOf = (section: string, { specialty, specialtyOn }: Pick<Baseline, keyof Findings>) =>
  [...(specialtyOn ?? []), ...Object.keys(specialty ?? {})].filter((key) => key.startsWith(`${section}::v`));

const withKey = (keys: string[], key: string) => (keys.includes(key) ? keys : [...keys, key]);

/** What to store over what the clinic has; null for nothing. */
type Lay = (stored: Findings) => Partial<Findings> | null;

async function change({ db, known }: Sheet, lay: Lay): Promise<Baseline> {
  const changes = lay({ specialty: known.specialty ?? {}, specialtyOn: known.specialtyOn ?? [] });
  if (!changes) return known;
  try {
    const saving = db.updateBaseline(known.patientId, withSeen(changes, [known]));
    return await withinLimit(saving, "the examination was not saved in time");
  } catch (error) {
    const present = changedMeanwhile<Baseline>(error);
    if (!present) throw error;
    return change({ db, known: present }, lay);
  }
}
