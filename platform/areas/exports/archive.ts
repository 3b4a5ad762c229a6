// The format of the archives for the desktop app. The manifest, the records and each file are separate members, so that
// tens of gigabytes can be fetched and checked in parts.
//
// Records and files are sealed with AES-256-GCM. A sealed unit is a nonce of 12 bytes, the encrypted content and a tag
// of 16 bytes. The tag also covers the unit's place in the archive. The key is derived from the recovery key by
// HKDF-SHA-256 with the job's id as salt. `data.ndjson` is a row of such units, each with whole lines.
import { createCipheriv, createDecipheriv, hkdfSync, randomBytes } from "node:crypto";
import type { ArchiveManifest, ExportJob } from "../../../src/data/records/administration.ts";

/** The manifest, with what the server adds for itself. */
export type SealedManifest = ArchiveManifest & {
  recovery: {
    /** `ArchiveLabel` as JSON, sealed, in Base64. It tells a wrong key from damaged content. */
    label: string;
  };
};

export type ArchiveLabel = {
  clinicId: string;
  scope: ExportJob["scope"];
  rows: number;
  /** The clinic's, also where the invoice itself isn't in the archive. Earlier versions didn't write it. */
  lastInvoiceNo?: number;
};

/** One line of `data.ndjson`. */
export type ArchivedRecord = {
  table: string;
  row: Record<string, unknown>;
  /** For an uploaded file: the digest that is the name of its member. */
  sha256?: string;
};

/** The key of each member's file, by the member's name. */
export type MemberFiles = Map<string, string>;

const NONCE_BYTES = 12;
const TAG_BYTES = 16;

export const sealingKey = (recoveryKey: Uint8Array, jobId: string): Uint8Array =>
  new Uint8Array(hkdfSync("sha256", recoveryKey, jobId, "tavrin archive v4", 32));

export function seal(content: Uint8Array, key: Uint8Array, jobId: string, place: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv("aes-256-gcm", key, nonce).setAAD(Buffer.from(`${jobId} ${place}`));
  return Buffer.concat([nonce, cipher.update(content), cipher.final(), cipher.getAuthTag()]);
}

/** The content of a sealed unit; null with another key, or when a bit or the place is wrong. */
export function unseal(sealed: Uint8Array, key: Uint8Array, jobId: string, place: string): Buffer | null {
  if (sealed.length < NONCE_BYTES + TAG_BYTES) return null;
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
