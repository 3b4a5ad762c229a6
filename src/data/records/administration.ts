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
