// Changes of the specialty examinations on a patient's history sheet. The server stores all findings as one value.
// Sending it from an old copy would erase what a colleague has written meanwhile. So every change here asks the server
// for the sheet first, never this device's copy, changes only its own part, and sends that. Without an answer it fails.
import { PATIENT_READS } from "../offline/read-policy.ts";
import { catchUpFully } from "../offline/reads/catch-up.ts";
import { announceRevalidated } from "../offline/reads/revalidation.ts";
import { withinLimit } from "../offline/writes/answer-limit.ts";
import { inTurn } from "../offline/writes/in-turn.ts";
import { replaySource } from "../offline/writes/replay-lanes.ts";
import type { Baseline } from "../records/patients.ts";
import type { Id } from "../records/session.ts";
import { noteWork } from "../requests/api-fetch.ts";
import { untilSignOut } from "./until-sign-out.ts";

type Findings = { specialty: NonNullable<Baseline["specialty"]>; specialtyOn: string[] };

/** `instance` is a section's id, or "<id>::v2" and so on for a later visit. */
export type Finding = { instance: string; field: string; text: string };

/** Changes nothing when `mayReplace` refuses to have the present text replaced. */
export async function changeSpecialtyField(
  patientId: Id,
  { instance, field, text }: Finding,
  mayReplace: (present: string | undefined) => boolean = () => true,
): Promise<Baseline> {
  const textIn = ({ specialty }: Findings) => specialty[instance]?.[field] ?? "";
  const write = ({ specialty }: Findings) => ({
    specialty: { ...specialty, [instance]: { ...specialty[instance], [field]: text } },
  });
  let before = text;
  const saved = await change(patientId, (stored) => {
    if (!mayReplace(stored.specialty[instance]?.[field])) return null;
    before = textIn(stored);
    return write(stored);
  });
  if (before !== text) void restoreIfLost();
  return saved;

  /** A colleague who read the findings just before this change, and saved just after it, has undone it unknowingly. */
  async function restoreIfLost(): Promise<void> {
    let isLost = false;
    const look = readAndWrite(patientId, (stored) => {
      isLost = textIn(stored) === before;
      return isLost ? write(stored) : null;
    });
    // Without an answer nobody knows whether it is lost.
    const value = await look.catch(() => null);
    if (isLost && value) announceRevalidated(PATIENT_READS.getBaseline(patientId), { ok: true, value });
  }
}

export function switchSectionOn(patientId: Id, section: string): Promise<Baseline> {
  return change(patientId, ({ specialtyOn }) => ({ specialtyOn: withKey(specialtyOn, section) }));
}

/**
 * Adds the section once more for a later visit. An empty one that `seen` doesn't have yet is taken instead: it is from an
 * attempt whose answer was lost, or from a colleague.
 */
export async function addSectionVisit(
  patientId: Id,
  section: string,
  seen: Baseline,
): Promise<{ instance: string; saved: Baseline }> {
  const known = visitsOf(section, seen);
  let instance = "";
  const saved = await change(patientId, (stored) => {
    const { specialty, specialtyOn } = stored;
    const visits = visitsOf(section, stored);
    const unseen = visits.find((key) => !known.includes(key) && isBlankInstance(specialty[key]));
    const visit =
      Math.max(1, ...visits.map((key) => Number.parseInt(key.slice(section.length + 3), 10) || 1)) + 1;
    instance = unseen ?? `${section}::v${visit}`;
    if (unseen) return null;
    return {
      specialtyOn: withKey(specialtyOn, instance),
      specialty: { ...specialty, [instance]: { ...specialty[instance], _visit: String(visit) } },
    };
  });
  return { instance, saved };
}

/** Removing the section itself keeps its findings. A later visit goes altogether, unless somebody has written in it. */
export async function removeSection(
  patientId: Id,
  instance: string,
): Promise<{ isRemoved: boolean; saved: Baseline }> {
  let isRemoved = true;
  const saved = await change(patientId, ({ specialty, specialtyOn }) => {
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

/** Counts as unsent from the start, so that nobody closes the page or signs out between the reading and the writing. */
const change = (patientId: Id, lay: Lay): Promise<Baseline> => noteWork(readAndWrite(patientId, lay));

/** One after another for each patient, so that the next one reads what this one wrote. */
function readAndWrite(patientId: Id, lay: Lay): Promise<Baseline> {
  const source = untilSignOut(replaySource());
  /** Each request has its own limit, so that findings read too late are not written over newer ones. */
  const inTime = <Answer>(answer: Promise<Answer>) =>
    withinLimit(answer, "the examination was not saved in time");
  return inTurn(`specialty changes of ${patientId}`, async () => {
    const [id] = await catchUpFully("updateBaseline", [patientId]);
    const stored = await inTime(source.getBaseline(id));
    const changes = lay({ specialty: stored.specialty ?? {}, specialtyOn: stored.specialtyOn ?? [] });
    return changes ? inTime(source.updateBaseline(id, changes)) : stored;
  });
}
