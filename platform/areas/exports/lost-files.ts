// Which of the clinic's files a restore couldn't bring back. Its answer says how many, and of which patients and days, so that
// somebody can take those pictures again.
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { findUpload } from "../../core/uploads.ts";
import { FILM_SECTIONS } from "../media/media-records.ts";

type LostFiles = {
  lostFiles?: number;
  /** An entry for each of them that a patient's file shows. */
  lost?: { patientId: string; date: string }[];
};

export function tellLost({ store }: Platform, clinicId: string, missing: string[]): LostFiles {
  // A film that has become smaller since the archive was made doesn't need its old file, which nothing here knows any more.
  const keys = missing.filter((key) => findUpload({ store }, key));
  if (keys.length === 0) return {};
  const zone = clinicZone({ store }, clinicId);
  // All files of a large clinic may be lost, so nothing here may look at all records for each of them.
  const pictures = store.all<{ patientId: string; createdAt: string }>(
    `select patientId, createdAt from
       (select id, uploadKey as key from media union all select id, posterKey from media
        union all select mediaId, uploadKey from ${FILM_SECTIONS} where part > 1) file
       join media on media.id = file.id
     where file.key in (select value from json_each(:keys)) and clinicId = :clinicId and archivedAt is null
     order by createdAt desc`,
    { keys: JSON.stringify(keys), clinicId },
  );
  const lost = pictures.map(({ patientId, createdAt }) => ({ patientId, date: dayKeyInTz(createdAt, zone) }));
  return { lostFiles: keys.length, ...(lost.length > 0 && { lost }) };
}
