// The backup that a browser downloads: one zip file with a JSON file for each table, and the clinic's files, named by
// the keys that the records use.
import { clockInTz } from "../../../src/data/tables/clinic-days.ts";
import { canonicalExtForContentType } from "../../../src/data/tables/media-formats.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { AddMember, Source } from "./pack.ts";
import { filesOf, inPieces, type Row, recordsOf, type Scope } from "./records.ts";
import { ZipWriter } from "./zip.ts";

export const BACKUP = "backup.zip";

const PIECE_BYTES = 1024 * 1024;

export function writeBackup(source: Source, scope: Scope, add: AddMember): void {
  const clock = clockInTz(source.clock.now(), clinicZone(source, scope.clinicId));
  const zip = new ZipWriter(add(BACKUP), clock);
  for (const [table, rows] of recordsOf(source, scope)) {
    zip.add(`records/${table}.json`, inPieces(asList(rows), PIECE_BYTES));
  }
  for (const { key, contentType, content } of filesOf(source, scope)) {
    const extension = canonicalExtForContentType(contentType) ?? "bin";
    if (content) zip.addAsItIs(`files/${key}.${extension}`, content);
  }
  zip.finish();
}

function* asList(rows: Iterable<Row>): Generator<string> {
  let before = "[\n";
  for (const row of rows) {
    yield before + JSON.stringify(row);
    before = ",\n";
  }
  yield before === "[\n" ? "[]\n" : "\n]\n";
}
