// A patient who comes back with a new phone number must not get a second file, without the allergies in the first. So before a
// file is made, the form looks for those with the same name.
import type { ClinicData } from "../../../data/api/clinic-source.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { countNames, haveSameName } from "../../../data/tables/names-agree.ts";
import type { Duplicate } from "./DuplicateNotice.tsx";

/** Too many people share a shorter name. */
const FEWEST_NAMES = 3;

/** Nobody waits longer to save a patient. */
const ANSWER_MS = 2000;

/** Null if there are none, or nobody knows. */
export async function findNamesakes(
  db: Pick<ClinicData, "listPatients">,
  fullName: string,
): Promise<Duplicate | null> {
  if (countNames(fullName) < FEWEST_NAMES) return null;
  const found = await withinTime(db.listPatients(fullName), ANSWER_MS).catch(() => []);
  const namesakes = found.filter((file) => haveSameName([fullName], [file.fullName, file.fullNameAr]));
  const [first] = namesakes;
  return first
    ? { duplicate: true, duplicateOf: first.id, duplicateCount: namesakes.length, namesakes }
    : null;
}
