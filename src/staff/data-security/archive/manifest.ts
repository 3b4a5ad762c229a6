// The table of contents of an archive: which members there are, how large they are, and in which pieces they are moved
// and checked. Errors are shown to the owner as they are, always in English.
import type { ArchiveManifest } from "../../../data/records/administration.ts";
import { ARCHIVE_MEMBER_PATTERN, MAX_MANIFEST_BYTES } from "../../../data/tables/archive-members.ts";

export const MANIFEST = "manifest.json";
const DATA = "data.ndjson";

/** Whether the member is one of the clinic's files, such as a picture, and not what the others are read by. */
export const isClinicFile = (member: string): boolean => member.startsWith("objects/");

export function checkMember(name: string): void {
  if (!ARCHIVE_MEMBER_PATTERN.test(name)) throw new Error(`refused member name: ${name}`);
}

/** A piece of a member that is moved and checked as a whole. */
export type ArchiveUnit = {
  index: number;
  offset: number;
  bytes: number;
  /** Null: the manifest doesn't say what the piece must be. */
  sha256: string | null;
};

export type ArchiveMember = { name: string; size: number; units: ArchiveUnit[] };

export function checkManifestSize(size: number): void {
  checkSize(MANIFEST, size);
  if (size > MAX_MANIFEST_BYTES) {
    throw new Error(`${MANIFEST} is ${size} bytes — refusing to read an index that large into memory`);
  }
}

/** Looks at the shape only; `planArchiveMembers` looks at the rest. */
export function parseArchiveManifest(bytes: Uint8Array): ArchiveManifest {
  let manifest: Partial<ArchiveManifest> | null;
  try {
    manifest = JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    throw new Error(`${MANIFEST} is not JSON`);
  }
  if (typeof manifest !== "object" || manifest === null) throw new Error(`${MANIFEST} is not an object`);
  const { contractVersion, data, objects } = manifest;
  if (contractVersion !== "v4") throw new Error(`unsupported archive contract: ${contractVersion}`);
  if (typeof data?.bytes !== "number" || !Array.isArray(data.parts)) {
    throw new Error(`${MANIFEST} has no data section`);
  }
  if (!Array.isArray(objects)) throw new Error(`${MANIFEST} has no objects section`);
  return manifest as ArchiveManifest;
}

/** All members but the manifest itself, in the order in which they are moved. */
export function planArchiveMembers(manifest: ArchiveManifest): ArchiveMember[] {
  return [planData(manifest.data), ...planObjects(manifest.objects)];
}

function planData(data: ArchiveManifest["data"]): ArchiveMember {
  let offset = 0;
  const units = data.parts
    .toSorted((a, b) => a.partNo - b.partNo)
    .map(({ bytes, sha256 }, index) => {
      checkSize(DATA, bytes);
      const unit = { index, offset, bytes, sha256: sha256 ?? null };
      offset += bytes;
      return unit;
    });
  if (offset !== data.bytes) {
    throw new Error(`manifest data parts sum to ${offset} but data.bytes is ${data.bytes}`);
  }
  checkSize(DATA, offset);
  return { name: DATA, size: offset, units };
}

function planObjects(objects: ArchiveManifest["objects"]): ArchiveMember[] {
  const members = new Map<string, ArchiveMember>();
  for (const { status, sha256, bytes, sealedSha256, sealedBytes } of objects) {
    if (status !== "stored" || !sha256 || members.has(sha256)) continue;
    const name = `objects/${sha256}`;
    if (!ARCHIVE_MEMBER_PATTERN.test(name)) {
      throw new Error(`manifest names a member outside the archive vocabulary: ${name}`);
    }
    const isSized = typeof sealedBytes === "number" && sealedBytes > 0;
    if (Boolean(sealedSha256) !== isSized) {
      const fault = sealedSha256
        ? "sealed (sealedSha256) but gives no sealedBytes"
        : "having sealedBytes but no sealedSha256";
      throw new Error(
        `manifest describes ${name} as ${fault} — refusing to plan a transfer that could only end in a false corruption report`,
      );
    }
    const size = isSized ? sealedBytes : bytes;
    checkSize(name, size);
    members.set(sha256, {
      name,
      size,
      units: [{ index: 0, offset: 0, bytes: size, sha256: sealedSha256 || sha256 }],
    });
  }
  return [...members.values()];
}

/** Loops run up to these numbers, and a damaged manifest may say anything. */
function checkSize(name: string, size: unknown): void {
  if (!Number.isSafeInteger(size) || (size as number) < 0)
    throw new Error(`${name} has an impossible size: ${size}`);
}
