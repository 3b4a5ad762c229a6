// Seats and sign-ins of the staff, requests that wait for a decision, exports and imports of the clinic's data, and the
// activity log.
import type {
  ActivityEntry,
  ExportJob,
  PasswordRequest,
  Seat,
  SeatRoster,
  UsernameRestoreRequest,
} from "../../records/administration.ts";
import type { DayKey, Id, Role } from "../../records/session.ts";
import { type ClientRef, noBodyStrict, plain, queryOf } from "./method.ts";

export type NewSeat = {
  email: string;
  password: string;
  role: Role;
  fullName: string;
  /**
   * The id of the former colleague who comes back, or "none". With "ask" the clinic refuses a colleague who may be a former
   * one, and names them: 409 `former_colleague`. Without it, it is somebody new.
   */
  former?: Id | "ask" | "none";
};

/** Only the fields that fit the scope are used. */
export type ExportChoice = { patientId?: Id | null; from?: DayKey | null; to?: DayKey | null };

/** The key of a sealed archive is only in this answer, never in a later one. */
export type RequestedExport = ExportJob & { recoveryKey?: string };

type ImportCheck = {
  format: string;
  total: number;
  valid: number;
  mapping: unknown;
  warnings: string[];
  /** To be given to `commitImport`. */
  token: string;
  archive?: Record<string, number>;
};

/** Days, a staff member's id, an area and an action's code; "" where everything is wanted. */
export type ActivityFilters = Record<"from" | "to" | "actor" | "section" | "action", string>;

export const ACTIVITY_PAGE_SIZE = 25;

export const administrationMethods = {
  /** Only for the owner. */
  getSeats: plain<[], SeatRoster>("GET", "/seats"),
  createSeat: plain<[seat: NewSeat & ClientRef], Seat>("POST", "/seats"),
  /** How many visits, still ahead, are booked with the person of this seat, and whether the clinic's public site shows them. */
  getComingVisits: plain<[id: Id], { visits: number; isOnSite?: boolean }>(
    "GET",
    "/seats/{id}/coming-visits",
  ),
  /** Gives a seat without a sign-in one, and mails the person a link to choose their password. */
  inviteToSeat: plain<[id: Id, email: string], { invite?: string }>("POST", "/seats/{id}/invite", {
    body: (_id, email) => ({ email }),
  }),
  /** The new password is only in this answer. One of their own needs the present password. */
  resetSeatPassword: plain<[id: Id, proof?: { currentPassword?: string } & ClientRef], { password?: string }>(
    "POST",
    "/seats/{id}/reset-credential",
  ),
  changeSeatRole: noBodyStrict<[id: Id, role: Role]>("PATCH", "/seats/{id}", {
    body: (_id, role) => ({ action: "reassign", role }),
  }),
  revokeSeat: noBodyStrict<[id: Id]>("PATCH", "/seats/{id}", { body: () => ({ action: "revoke" }) }),
  /** Not `ok` when it is not allowed now; `reason` says why. */
  changeOwnEmail: plain<
    [id: Id, change: { email: string; currentPassword: string }],
    { ok?: boolean; reason?: string; previousEmail?: string }
  >("PATCH", "/staff/{id}"),

  getUsernameRequests: plain<[], UsernameRestoreRequest[]>("GET", "/username-requests"),
  resolveUsernameRequest: noBodyStrict<[id: Id]>("POST", "/username-requests/{id}/resolve"),

  getExportJobs: plain<[], ExportJob[]>("GET", "/exports"),
  requestExport: plain<
    [scope: ExportJob["scope"], format: ExportJob["format"], choice?: ExportChoice & ClientRef],
    RequestedExport
  >("POST", "/exports", { body: (scope, format, choice) => ({ scope, format, ...choice }) }),
  /** Has the server finish a job. */
  resolveExport: plain<[id: Id], ExportJob>("POST", "/exports/{id}/resolve"),

  dryRunImport: plain<[text: string], ImportCheck>("POST", "/import/dry-run", { body: (text) => ({ text }) }),
  commitImport: plain<[token: string, text: string], { created: number; updated: number; skipped: number }>(
    "POST",
    "/import/commit",
    { body: (token, text) => ({ token, text }) },
  ),

  getPasswordRequests: plain<[], PasswordRequest[]>("GET", "/password-requests"),
  /** The owner's own needs the present password. */
  requestMyPasswordChange: plain<
    [newPassword: string, currentPassword?: string],
    { ok: boolean; reason?: string }
  >("POST", "/password-requests", {
    body: (newPassword, currentPassword) => ({ newPassword, currentPassword }),
  }),
  /** Not `ok` when somebody else decided it meanwhile. */
  decidePasswordRequest: plain<
    [id: Id, approve: boolean],
    { ok: boolean; status?: PasswordRequest["status"] }
  >("POST", "/password-requests/{id}", { body: (_id, approve) => ({ approve }) }),

  /** The newest entries first. Only for the owner. */
  getActivity: plain<[filters: ActivityFilters, offset: number], { rows: ActivityEntry[] }>(
    "GET",
    ({ from, to, actor, section, action }, offset) =>
      `/activity${queryOf({ from, to, actor, section, action, limit: `${ACTIVITY_PAGE_SIZE}`, offset: `${offset}` })}`,
  ),
  /** A refusal names its reason, which `codeOf` reads. */
  undoActivity: plain<[id: Id], { ok?: boolean; reason?: string }>("POST", "/activity/{id}/undo"),
};
