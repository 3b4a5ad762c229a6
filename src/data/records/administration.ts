// Exports of the clinic's data, and password changes that wait for the owner.
import type { DayKey, Id, Iso } from "./session.ts";

export type PasswordRequest = {
  id: Id;
  requesterKind: "staff" | string;
  requesterStaffId: Id | null;
  requesterLabel: string;
  status: "pending" | "approved" | "rejected";
  createdAt: Iso;
};

export type ExportJob = {
  id: Id;
  scope: "full" | "patient" | "range";
  format: "zip" | "v4";
  contractVersion: string;
  patientId: Id | null;
  from: DayKey | null;
  to: DayKey | null;
  status: "queued" | "ready" | "error" | "expired";
  downloadUrl: string | null;
  expiresAt: Iso | null;
  error?: string | null;
  createdAt: Iso;
};

/** The table of contents of a sealed archive. All digests are SHA-256 in lower-case hexadecimal. */
export type ArchiveManifest = {
  contractVersion: "v4";
  jobId: Id;
  clinicId: Id;
  exportedAt: Iso;
  /** The member "data.ndjson" and its consecutive pieces. */
  data: { bytes: number; parts: { partNo: number; bytes: number; sha256: string | null }[] };
  /** Only those with the status "stored" have a member. It is named by the digest of the plain file. */
  objects: {
    status: "stored" | string;
    sha256: string;
    bytes: number;
    sealedSha256?: string;
    sealedBytes?: number;
  }[];
  counts: { rows: number; objects: number };
  bytes: { total: number };
  recovery: { sealedBy: "recovery-key" };
};
