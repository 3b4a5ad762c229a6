// Writes a sealed archive, member by member.
import type { ArchiveManifest, ExportJob } from "../../../src/data/records/administration.ts";
import { MEBIBYTE } from "../../core/file-kinds.ts";
import { digest } from "../../core/files.ts";
import type { Source } from "../../core/own-thread.ts";
import { lastInvoiceNo } from "../chart/visits.ts";
import { type ArchivedRecord, type ArchiveLabel, type SealedManifest, seal } from "./archive.ts";
import type { AddMember } from "./pack.ts";
import { type ClinicFile, inPieces, recordsOf, type Scope } from "./records.ts";

const PART_BYTES = 4 * MEBIBYTE;

/**
 * Files go first, because the records of uploads need their digests, and the manifest goes last,
 * because it lists the sizes and digests of all that was written before.
 */
export function writeArchive(
  source: Source,
  job: Pick<ExportJob, "id" | "scope">,
  scope: Scope,
  files: Iterable<ClinicFile>,
  key: Uint8Array,
  add: AddMember,
): void {
  // Before the files are read, which takes long: what happens meanwhile isn't in the archive.
  const exportedAt = source.clock.iso();
  const objects: ArchiveManifest["objects"] = [];
  const digests = new Map<string, string>();
  const stored = new Set<string>();
  for (const { key: fileKey, bytes, found } of files) {
    // A lost file keeps its place in the manifest with the size given for it, but has no member
    // and no digest.
    if (!found) {
      objects.push({ status: "lost", sha256: "", bytes });
      continue;
    }
    const { content, sha256 } = found;
    // Must come before the check for duplicates: a second upload with the same content is not
    // stored again, yet its record still needs the digest to find the shared member.
    digests.set(fileKey, sha256);
    if (stored.has(sha256)) continue;
    stored.add(sha256);
    const member = `objects/${sha256}`;
    const sealed = seal(content, key, job.id, member);
    add(member)(sealed);
    objects.push({
      status: "stored",
      sha256,
      bytes: content.length,
      sealedSha256: digest(sealed),
      sealedBytes: sealed.length,
    });
  }

  let rows = 0;
  // Runs only as the pieces are drawn from it, so `rows` is final only after the loop below. Label
  // and manifest must be built after that.
  function* lines(): Generator<string> {
    for (const [table, records] of recordsOf(source, scope)) {
      for (const row of records) {
        // Stays undefined for other tables and for lost files, and JSON then leaves the field out.
        const sha256 = table === "uploads" ? digests.get(row.key as string) : undefined;
        const record: ArchivedRecord = { table, row, sha256 };
        yield `${JSON.stringify(record)}\n`;
        rows++;
      }
    }
  }
  const data: ArchiveManifest["data"] = { bytes: 0, parts: [] };
  const write = add("data.ndjson");
  for (const piece of inPieces(lines(), PART_BYTES)) {
    const partNo = data.parts.length + 1;
    // All parts go into one member, one after another. Each is sealed under its own number, and
    // the sizes in the manifest tell where it ends.
    const sealed = seal(piece, key, job.id, `data.ndjson ${partNo}`);
    write(sealed);
    data.parts.push({ partNo, bytes: sealed.length, sha256: digest(sealed) });
    data.bytes += sealed.length;
  }

  const { clinicId } = scope;
  const label: ArchiveLabel = {
    clinicId,
    scope: job.scope,
    rows,
    lastInvoiceNo: lastInvoiceNo(source, clinicId),
  };
  // `counts.objects` counts different contents, not entries: of two equal files and a lost one,
  // `objects` lists two and the count is 1. The total adds up sealed sizes, where lost files count
  // as 0.
  const manifest: SealedManifest = {
    contractVersion: "v4",
    jobId: job.id,
    clinicId,
    exportedAt,
    data,
    objects,
    counts: { rows, objects: stored.size },
    bytes: { total: objects.reduce((sum, { sealedBytes = 0 }) => sum + sealedBytes, data.bytes) },
    recovery: {
      sealedBy: "recovery-key",
      label: seal(Buffer.from(JSON.stringify(label)), key, job.id, "label").toString("base64"),
    },
  };
  add("manifest.json")(Buffer.from(JSON.stringify(manifest)));
}
