// Who works at the clinic and how they sign in, requests that wait for somebody's decision, exports of the clinic's data,
// and the log of who changed what.
import type { DayKey, Id, Iso, Role } from "./session.ts";

/** One person's place at the clinic. */
export type Seat = {
  id: Id;
  fullName: string;
  fullNameAr: string;
  role: Role;
  isOwner: boolean;
  /** Counts within the role. */
  seatOrder: number | null;
  /** False: nobody can sign in for this seat yet, as after a restore of the clinic's data. */
  linked: boolean;
  email?: string;
};

/** Somebody who has left the clinic. */
export type FormerColleague = Pick<Seat, "id" | "fullName" | "fullNameAr" | "role"> & { leftAt: Iso };

/** How the asking person signs in, and how often they may still change it. */
export type OwnSignIn = {
  /** Of their seat. */
  id: Id;
  email: string;
  /** In the present 30 days. */
  changesLeft: number;
  /** When the next change is possible; null while one is. */
  nextEditableAt: Iso | null;
};

export type SeatRoster = {
  isOwner: boolean;
  roster: Seat[];
  /** How many seats have no sign-in. */
  unlinked: number;
  own?: OwnSignIn;
};

/** A patient has forgotten the username of the patient app and left their number. */
export type UsernameRestoreRequest = {
  id: Id;
  status: "open" | "resolved";
  phone: string;
  /** Null when the number belongs to nobody, or to several patients. */
  patientId?: Id | null;
  createdAt: Iso;
};

/** Of an account that somebody wants to have deleted, in characters. */
export const LONGEST_DELETION_REASON = 500;

export type PasswordRequest = {
  id: Id;
  requesterKind: "staff" | string;
  requesterStaffId: Id | null;
  requesterLabel: string;
  status: "pending" | "approved" | "rejected";
  createdAt: Iso;
};

/** In the order of the buttons. */
export const EXPORT_SCOPES = ["patient", "range", "full"] as const;
/** "v4" is a sealed archive, from which the clinic can be restored. */
export const EXPORT_FORMATS = ["zip", "v4"] as const;

export type ExportJob = {
  id: Id;
  scope: (typeof EXPORT_SCOPES)[number];
  format: (typeof EXPORT_FORMATS)[number];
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

/** One change in the clinic, as the owner reads it in the activity log. */
export type ActivityEntry = {
  id: Id;
  at: Iso;
  /** Such as "patient.create"; of an undo "undo." and the code of what it reverses. */
  action: string;
  /** Null if nobody on the staff did it. */
  actorName: string | null;
  /**
   * The patient in whose portal it was done, with today's name. The name is empty if the clinic no longer has this patient.
   * Missing if it was done elsewhere, and in old entries.
   */
  byPatient?: { fullName: string; fullNameAr: string };
  entityType: string | null;
  entityId: Id | null;
  /** The name people use for the record, such as a booking's code. */
  ref: string | null;
  /** Whom it is about, by their present name. Missing if that is no patient. */
  patient?: { fullName: string; fullNameAr: string };
  /** By field, in snake case. */
  changes: Record<string, { before: unknown; after: unknown }> | null;
  undoable: boolean;
  /** An older entry of a service: its price and duration may have changed too, but aren't in `changes`. */
  lacksNumbers?: boolean;
  undone: boolean;
  /** The entry that this one reverses. */
  undoOf: Id | null;
  /** Of the platform's support, when they acted in this person's seat. */
  impersonatedByEmail: string | null;
};
