// Changes of the specialty examinations on a patient's history sheet. The server stores all findings as one value.
// Sending it from an old copy would erase what a colleague has written meanwhile, so every change here reads the sheet
// first, changes only its own part, and sends that.
import type { ClinicData } from "../api/clinic-source.ts";
import { catchUpFully } from "../offline/reads/catch-up.ts";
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

/** Adds the section once more for a later visit, and returns the key of the new instance. */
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

/** Removing a later visit deletes its findings. Removing the section itself only hides them. */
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
    const [id] = await catchUpFully("updateBaseline", [patientId]);
    // Each request has its own limit, so that findings read too late are not written over newer ones.
    const { specialty, specialtyOn } = await inTime(db.getBaseline(id));
    const findings = { specialty: specialty ?? {}, specialtyOn: specialtyOn ?? [] };
    return inTime(db.updateBaseline(id, lay(findings)));
  });
}
