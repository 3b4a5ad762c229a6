// Which of the clinic's files a restore couldn't bring back. Its answer says how many, and of which patients and days, so that
// somebody can take those pictures again.
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";

type LostFiles = {
  lostFiles?: number;
  /** An entry for each of them that a patient's file shows. */
  lost?: { patientId: string; date: string }[];
};

export function tellLost({ store }: Platform, clinicId: string, keys: string[]): LostFiles {
  if (keys.length === 0) return {};
  const zone = clinicZone({ store }, clinicId);
  // All files may be lost, of a large clinic. Each of the two columns has its index, which `in (uploadKey, posterKey)` can't use.
  const pictures = store.all<{ patientId: string; createdAt: string }>(
    `select patientId, createdAt from json_each(:keys) join media on uploadKey = value or posterKey = value
     where clinicId = :clinicId and archivedAt is null order by createdAt desc`,
    { keys: JSON.stringify(keys), clinicId },
  );
  const lost = pictures.map(({ patientId, createdAt }) => ({ patientId, date: dayKeyInTz(createdAt, zone) }));
  return { lostFiles: keys.length, ...(lost.length > 0 && { lost }) };
}
