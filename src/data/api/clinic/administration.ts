// Exports and imports of the clinic's data, and password changes that wait for a decision.
import type { ExportJob, PasswordRequest } from "../../records/administration.ts";
import type { DayKey, Id } from "../../records/session.ts";
import { create, plain } from "./method.ts";

/** Only the fields that fit the scope are used. */
export type ExportChoice = { patientId?: Id | null; from?: DayKey | null; to?: DayKey | null };

/** The key of a sealed archive is only in this answer, never in a later one. */
export type RequestedExport = ExportJob & { recoveryKey?: string };

export type ImportCheck = {
  format: string;
  total: number;
  valid: number;
  mapping: unknown;
  warnings: string[];
  /** To be given to `commitImport`. */
  token: string;
  archive?: Record<string, number>;
};

export const administrationMethods = {
  getExportJobs: plain<[], ExportJob[]>("GET", "/exports"),
  requestExport: create<
    [scope: ExportJob["scope"], format: ExportJob["format"], choice?: ExportChoice],
    RequestedExport
  >("/exports", { body: (scope, format, choice) => ({ scope, format, ...choice }) }),
  /** Has the server finish a job. */
  resolveExport: plain<[id: Id], ExportJob>("POST", "/exports/{id}/resolve"),

  dryRunImport: plain<[text: string], ImportCheck>("POST", "/import/dry-run", { body: (text) => ({ text }) }),
  commitImport: plain<[token: string, text: string], { created: number; updated: number; skipped: number }>(
    "POST",
    "/import/commit",
    { body: (token, text) => ({ token, text }) },
  ),

  getPasswordRequests: plain<[], PasswordRequest[]>("GET", "/password-requests"),
  requestMyPasswordChange: create<[newPassword: string], { ok: boolean; reason?: string }>(
    "/password-requests",
    { body: (newPassword) => ({ newPassword }) },
  ),
  /** Not `ok` when somebody else decided it meanwhile. */
  decidePasswordRequest: plain<
    [id: Id, approve: boolean],
    { ok: boolean; status?: PasswordRequest["status"] }
  >("POST", "/password-requests/{id}", { body: (_id, approve) => ({ approve }) }),
};
