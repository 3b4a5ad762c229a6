// A patient who comes back with a new phone number must not get a second file, without the allergies in the first. So before a
// file is made, the form looks for those with the same name.
import type { ClinicData } from "../../../data/api/clinic-source.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { countNames, haveSameName, withoutTitle } from "../../../data/tables/names-agree.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import type { Duplicate } from "./DuplicateNotice.tsx";
import type { PatientFields } from "./patient-fields.ts";

/** Too many people share a shorter name. */
const FEWEST_NAMES = 3;

/** Nobody waits longer to save a patient. */
const ANSWER_MS = 2000;

/** Null if there are none, or nobody knows. */
export async function findNamesakes(
  db: Pick<ClinicData, "listPatients">,
  { fullName, mobilePhone }: PatientFields,
): Promise<Duplicate | null> {
  if (countNames(fullName) < FEWEST_NAMES) return null;
  const name = withoutTitle(fullName);
  const found = await withinTime(db.listPatients(name), ANSWER_MS).catch(() => []);
  const namesakes = found.filter((file) =>
    haveSameName([name], [file.fullName, file.fullNameAr].map(withoutTitle)),
  );
  const [first] = namesakes;
  if (!first) return null;
  const key = phoneKey(mobilePhone);
  const known = key && namesakes.find((file) => phoneKey(file.mobilePhone) === key);
  // The clinic would ask about the phone number next. Nobody is asked twice about one file.
  if (known) return { duplicate: true, duplicateOf: known.id, duplicateCount: 1, foundBy: fullName };
  const duplicateCount = namesakes.length;
  return { duplicate: true, duplicateOf: first.id, duplicateCount, foundBy: fullName, namesakes };
}
