// The backup that a browser downloads: one zip file with a JSON file for each table, and the clinic's files, named by
// the keys that the records use.
import { clockInTz } from "../../../src/data/tables/clinic-days.ts";
import { canonicalExtForContentType } from "../../../src/data/tables/media-formats.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Source } from "../../core/own-thread.ts";
import type { AddMember } from "./pack.ts";
import { type ClinicFile, inPieces, type Row, recordsOf, type Scope } from "./records.ts";
import { ZipWriter } from "./zip.ts";

export const BACKUP = "backup.zip";

const PIECE_BYTES = 1024 * 1024;

/** For whoever brings the records into another program. */
const READ_ME = `The records and files of a dental clinic.

records/  A JSON file for each kind of record. Records name each other by id: the patientId of a visit is the id of a
          patient.
files/    Photos, X-rays and documents. Records name them without their ending, as in the uploadKey of media.json. A film
          that was split has several, which its segments name.

archivedAt   When the record was deleted or put away. It is null for those in use.
Times        In UTC. The clinic's time zone stands in clinics.json.
Money        Fields that end in Iqd are in dinars. The cost in mxItems.json is in thousands of dinars.

baselines    Medical history and allergies
mxItems      The lines of a visit's invoice
regimens     Prescribed medicines
reservations Appointments
seats        Staff
`;

/** Answers how many of the clinic's files it lacks. */
export function writeBackup(
  source: Source,
  scope: Scope,
  files: Iterable<ClinicFile>,
  add: AddMember,
): number {
  // The time is read once, before the first member, and handed to the zip writer in the clinic's
  // own zone instead of UTC.
  const clock = clockInTz(source.clock.now(), clinicZone(source, scope.clinicId));
  const zip = new ZipWriter(add(BACKUP), clock);
  zip.add("README.txt", [Buffer.from(READ_ME)]);
  for (const [table, rows] of recordsOf(source, scope)) {
    // Rows, list and pieces are passed along as iterables, so this function never builds a table's
    // whole JSON as one string.
    zip.add(`records/${table}.json`, inPieces(asList(rows), PIECE_BYTES));
  }
  let lostFiles = 0;
  for (const { key, contentType, found } of files) {
    const extension = canonicalExtForContentType(contentType) ?? "bin";
    // A missing file doesn't stop the backup. It is left out and counted, so with three files of
    // which one is gone, two are written and the answer is 1.
    if (found) zip.addAsItIs(`files/${key}.${extension}`, found.content);
    else lostFiles++;
  }
  // This has to follow the last member, because a zip's directory stands at its end and lists all
  // that came before.
  zip.finish();
  return lostFiles;
}

/**
 * Two rows come out as "[\n{…}", ",\n{…}" and "\n]\n". The separator goes before a row, so the
 * generator needn't know which row is the last.
 */
function* asList(rows: Iterable<Row>): Generator<string> {
  let before = "[\n";
  for (const row of rows) {
    yield before + JSON.stringify(row);
    before = ",\n";
  }
  // `before` still holds the opening bracket only when there was no row. Then nothing has been
  // yielded yet, and the empty list is written whole.
  yield before === "[\n" ? "[]\n" : "\n]\n";
}
