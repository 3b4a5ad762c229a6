// The archive for the desktop app. The manifest, the records and each file are separate members, so that tens of
// gigabytes can be fetched and checked in parts.
//
// Records and files are sealed with AES-256-GCM. A sealed unit is a nonce of 12 bytes, the encrypted content and a tag
// of 16 bytes. The tag also covers the unit's place in the archive. The key is derived from the recovery key by
// HKDF-SHA-256 with the job's id as salt. `data.ndjson` is a row of such units, each with whole lines.
import { createCipheriv, createDecipheriv, createHash, hkdfSync, randomBytes } from "node:crypto";
import type { ArchiveManifest, ExportJob } from "../../../src/data/records/administration.ts";
import type { AddMember, Source } from "./pack.ts";
import { filesOf, inPieces, recordsOf, type Scope } from "./records.ts";

/** The manifest, with what the server adds for itself. */
export type SealedManifest = ArchiveManifest & {
  recovery: {
    /** `ArchiveLabel` as JSON, sealed, in Base64. It tells a wrong key from damaged content. */
    label: string;
  };
};

export type ArchiveLabel = { clinicId: string; scope: ExportJob["scope"]; rows: number };

/** One line of `data.ndjson`. */
export type ArchivedRecord = {
  table: string;
  row: Record<string, unknown>;
  /** For an uploaded file: the digest that is the name of its member. */
  sha256?: string;
  /** In an archive of a part of the clinic: the record is there only because others name it. */
  isOnlyNamed?: true;
};

/** An archive has no other members. */
export const MEMBER_NAME = /^(manifest\.json|data\.ndjson|objects\/[0-9a-f]{64})$/;

const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/** How much longer a sealed unit is than its content. */
export const SEAL_BYTES = NONCE_BYTES + TAG_BYTES;

const PART_BYTES = 4 * 1024 * 1024;

export const sealingKey = (recoveryKey: Uint8Array, jobId: string): Uint8Array =>
  new Uint8Array(hkdfSync("sha256", recoveryKey, jobId, "tavrin archive v4", 32));

export function writeArchive(
  source: Source,
  job: Pick<ExportJob, "id" | "scope">,
  scope: Scope,
  key: Uint8Array,
  add: AddMember,
): void {
  const objects: ArchiveManifest["objects"] = [];
  const digests = new Map<string, string>();
  const stored = new Set<string>();
  for (const { key: fileKey, bytes, content } of filesOf(source, scope)) {
    if (!content) {
      objects.push({ status: "lost", sha256: "", bytes });
      continue;
    }
    const sha256 = digest(content);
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
  function* lines(): Generator<string> {
    for (const [table, records] of recordsOf(source, scope, true)) {
      for (const { isOnlyNamed, ...row } of records) {
        const sha256 = table === "uploads" ? digests.get(row.key as string) : undefined;
        const record: ArchivedRecord = { table, row, sha256, isOnlyNamed: isOnlyNamed ? true : undefined };
        yield `${JSON.stringify(record)}\n`;
        rows++;
      }
    }
  }
  const data: ArchiveManifest["data"] = { bytes: 0, parts: [] };
  const write = add("data.ndjson");
  for (const piece of inPieces(lines(), PART_BYTES)) {
    const partNo = data.parts.length + 1;
    const sealed = seal(piece, key, job.id, `data.ndjson ${partNo}`);
    write(sealed);
    data.parts.push({ partNo, bytes: sealed.length, sha256: digest(sealed) });
    data.bytes += sealed.length;
  }

  const { clinicId } = scope;
  const label: ArchiveLabel = { clinicId, scope: job.scope, rows };
  const manifest: SealedManifest = {
    contractVersion: "v4",
    jobId: job.id,
    clinicId,
    exportedAt: source.clock.iso(),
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

export function seal(content: Uint8Array, key: Uint8Array, jobId: string, place: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv("aes-256-gcm", key, nonce).setAAD(Buffer.from(`${jobId} ${place}`));
  return Buffer.concat([nonce, cipher.update(content), cipher.final(), cipher.getAuthTag()]);
}

/** The content of a sealed unit; null with another key, or when a bit or the place is wrong. */
export function unseal(sealed: Uint8Array, key: Uint8Array, jobId: string, place: string): Buffer | null {
  if (sealed.length < SEAL_BYTES) return null;
  const opener = createDecipheriv("aes-256-gcm", key, sealed.subarray(0, NONCE_BYTES));
  opener.setAAD(Buffer.from(`${jobId} ${place}`)).setAuthTag(sealed.subarray(-TAG_BYTES));
  const content = opener.update(sealed.subarray(NONCE_BYTES, -TAG_BYTES));
  try {
    // Only checks the tag: in this mode nothing of the content is left. Films are too large to copy without need.
    opener.final();
    return content;
  } catch {
    return null;
  }
}

export const digest = (bytes: Uint8Array): string => createHash("sha256").update(bytes).digest("hex");
