// The patients' accounts, as the staff issue and suspend them. Patients sign in with their username and the phone
// number in their file. There is no password.
import { PORTAL_USER_STATUSES, type PortalUser } from "../../../src/data/records/portal.ts";
import { oneOf, readChange } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { endPortalSessions, endUnusedSessions } from "./session-lifetime.ts";
import { drawUsername } from "./usernames.ts";

export const portalUsers = new Records<PortalUser>("portalUsers", {
  id: true,
  patientId: true,
  username: true,
  status: true,
  isNumberUnsure: null,
});

/**
 * An account is issued once and then moves between active and suspended. isNumberUnsure is set by
 * closePortal and taken back when staff reset the account or set its status. Sessions hang on the
 * account, and the token is kept as a hash.
 */
export const portalAccounts: Area = {
  name: "portal-accounts",
  tables: `
    create table if not exists portalUsers (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null unique references patients (id), username text not null collate nocase,
      status text not null, createdAt text not null, archivedAt text,
      -- a restore has suspended it, because the archive had another phone number for the patient
      isNumberUnsure boolean not null default false,
      unique (clinicId, username)
    );
    create table if not exists portalSessions (
      tokenHash text primary key, portalUserId text not null references portalUsers (id),
      startedAt text not null, expiresAt text not null,
      -- when it is the operator who looks at the portal: their switch, and their own session
      switchId text, operatorSession text
    ) without rowid;
    create index if not exists sessionsOfPortalUser on portalSessions (portalUserId);
  `,
  tidyUp: endUnusedSessions,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/patients/:id/portal", readAccount);
    // Safe to repeat: an existing account is returned as it is, even a suspended one, which this
    // doesn't reopen.
    staff.post("/api/staff/patients/:id/portal", (call) => ({
      user: findAccount(call) ?? issueAccount(call),
    }));
    // Reopens the account under the same username and signs the patient out on all devices, so
    // that they have to enter their number again.
    staff.post("/api/staff/patients/:id/portal/reset", (call) => {
      const { id, patientId } = ownAccount(call);
      endPortalSessions(platform, patientId);
      return { user: portalUsers.change(call, id, { status: "active", isNumberUnsure: false }) };
    });
    staff.patch("/api/staff/patients/:id/portal", (call) => {
      const { id, patientId } = ownAccount(call);
      const { status } = readChange(call, { status: oneOf(...PORTAL_USER_STATUSES) });
      // Setting the status to active leaves running sessions alone.
      if (status === "suspended") endPortalSessions(platform, patientId);
      // Either status is a decision by staff, and so it settles the doubt about the number.
      return portalUsers.change(call, id, { status, isNumberUnsure: false });
    });
  },
};

type OfPatient = Call<Staff, "/api/staff/patients/:id">;

/**
 * The query names no clinic, so the patient has to be looked up through patientRecords.own first.
 * As patientId is unique, there is one row or none.
 */
function findAccount(call: OfPatient): PortalUser | undefined {
  const { id } = patientRecords.own(call, call.path.id);
  return portalUsers.list(call.platform, "where patientId = ? and archivedAt is null", id)[0];
}

function ownAccount(call: OfPatient): PortalUser {
  const account = findAccount(call);
  if (!account) throw notFound();
  return account;
}

/**
 * The mark is read by a query of its own and added just when it is set, so other accounts are
 * answered without the field.
 */
function readAccount(call: OfPatient): PortalUser {
  const account = ownAccount(call);
  const isUnsure = call.platform.store.get(
    "select 1 from portalUsers where id = ? and isNumberUnsure",
    account.id,
  );
  return isUnsure ? { ...account, isNumberUnsure: true } : account;
}

/** What a restore does: the patient stays out until staff renew the access. */
export function closePortal(
  { platform, who }: Pick<OfPatient, "platform" | "who">,
  patientId: string,
  isNumberUnsure = false,
): void {
  // An account that is already suspended is left as it is: its mark doesn't change and the journal
  // gets no second entry.
  const [open] = portalUsers.list(platform, "where patientId = ? and status = 'active'", patientId);
  if (!open) return;
  endPortalSessions(platform, patientId);
  // Callers bring just the platform and who is acting, not a whole call, so the row is written
  // directly and the journal entry is made here.
  platform.store.update("portalUsers", open.id, { status: "suspended", isNumberUnsure });
  journal(platform, who.clinicId, who, {
    action: "patient.app_suspend",
    entityType: "portal_account",
    entityId: open.id,
  });
}

function issueAccount(call: OfPatient): PortalUser {
  const { platform, who } = call;
  const { id, fullName } = patientRecords.own(call, call.path.id);
  // Archived accounts are searched too, because the unique pair of clinic and username covers them
  // as well. The column ignores case, so "Sara123456" would count as taken by "sara123456".
  const isTaken = (username: string) =>
    portalUsers.list(platform, "where clinicId = ? and username = ?", who.clinicId, username).length > 0;
  const account = portalUsers.add(call, {
    patientId: id,
    username: drawUsername(fullName, isTaken),
    status: "active",
    createdAt: platform.clock.iso(),
  });
  return portalUsers.made(call, account);
}
