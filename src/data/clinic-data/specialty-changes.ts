// Changes of the specialty examinations on a patient's history sheet. The server keeps all findings as one value,
// so whoever sends it from an old copy erases what a colleague wrote meanwhile. Every change here reads the sheet
// afresh, lays itself alone over it and sends that.

import type { ClinicData } from "../api/clinic-source.ts";
import { catchUp } from "../offline/reads/catch-up.ts";
import { withinLimit } from "../offline/writes/answer-limit.ts";
import { inTurn } from "../offline/writes/in-turn.ts";
import type { Baseline } from "../records/patients.ts";
import type { Id } from "../records/session.ts";

/** The raw source (`getRawSource`), which asks the server: a copy kept on the device may be old. */
type Source = Pick<ClinicData, "getBaseline" | "updateBaseline">;

type Findings = { specialty: NonNullable<Baseline["specialty"]>; specialtyOn: string[] };

/** `instance` is a section's id, or "<id>::v2" and so on for a later visit. */
export function changeSpecialtyField(
  db: Source,
  patientId: Id,
  { instance, field, text }: { instance: string; field: string; text: string },
): Promise<Baseline> {
  return change(db, patientId, ({ specialty }) => ({
    specialty: { ...specialty, [instance]: { ...specialty[instance], [field]: text } },
  }));
}

export function switchSectionOn(db: Source, patientId: Id, section: string): Promise<Baseline> {
  return change(db, patientId, ({ specialtyOn }) => ({ specialtyOn: withKey(specialtyOn, section) }));
}

/** Adds the section once more for a later visit, and answers the key of the new instance. */
export async function addSectionVisit(db: Source, patientId: Id, section: string): Promise<string> {
  let instance = "";
  await change(db, patientId, ({ specialty, specialtyOn }) => {
    const visits = [...specialtyOn, ...Object.keys(specialty)]
      .filter((key) => key.startsWith(`${section}::v`))
      .map((key) => Number.parseInt(key.slice(section.length + 3), 10) || 1);
    const visit = Math.max(1, ...visits) + 1;
    instance = `${section}::v${visit}`;
    return {
      specialtyOn: withKey(specialtyOn, instance),
      specialty: { ...specialty, [instance]: { ...specialty[instance], _visit: String(visit) } },
    };
  });
  return instance;
}

/** The findings of a later visit go with it; those of the section itself stay. */
export function removeSection(db: Source, patientId: Id, instance: string): Promise<Baseline> {
  return change(db, patientId, ({ specialty, specialtyOn }) => {
    const { [instance]: _removed, ...others } = specialty;
    return {
      specialtyOn: specialtyOn.filter((key) => key !== instance),
      ...(instance.includes("::v") && { specialty: others }),
    };
  });
}

const withKey = (keys: string[], key: string) => (keys.includes(key) ? keys : [...keys, key]);

/** One after another, so that the next one reads what this one wrote. */
function change(db: Source, patientId: Id, lay: (stored: Findings) => Partial<Findings>): Promise<Baseline> {
  const inTime = <Answer>(answer: Promise<Answer>) =>
    withinLimit(answer, "the examination was not saved in time");
  return inTurn("specialty changes", async () => {
    const [id] = await catchUp([patientId]);
    // Each has its own limit: what was read too late must not be written over newer findings.
    const { specialty, specialtyOn } = await inTime(db.getBaseline(id));
    const findings = { specialty: specialty ?? {}, specialtyOn: specialtyOn ?? [] };
    return inTime(db.updateBaseline(id, lay(findings)));
  });
}
