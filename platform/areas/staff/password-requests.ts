// Requests to change a password. The owner decides them. A colleague decides the owner's own, which needs the present one:
// otherwise whoever finds the owner's page open could become the owner.
import type { PasswordRequest } from "../../../src/data/records/administration.ts";
import { flag, readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { changePassword } from "../../identity/accounts.ts";
import { hashPassword, isSafePassword } from "../../identity/passwords.ts";
import { liveSeats } from "../../identity/people.ts";
import { closeAlerts, ownerOf, raiseAlert } from "../alerts/alerts.ts";
import { nameOfSeat, seatInAlert } from "./activity.ts";
import { type PresentPassword, readPresentPassword, whyUnproven } from "./present-password.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

/**
 * The fields that an answer shows. The hash, isProven and decidedBy are left out on purpose: add a
 * column here only if everybody who can list requests may see it.
 */
const requests = new Records<PasswordRequest>("passwordRequests", {
  id: true,
  requesterKind: true,
  requesterStaffId: true,
  requesterLabel: true,
  status: true,
  createdAt: true,
});

export const passwordRequests: Area = {
  name: "password-requests",
  tables: `
    create table if not exists passwordRequests (
      id text primary key, clinicId text not null references clinics (id), requesterKind text not null,
      requesterStaffId text, requesterLabel text not null,
      -- hash of the new password, kept only while the request waits
      passwordHash text,
      -- whether an owner gave the present password, for which earlier versions didn't ask
      isProven boolean not null default false,
      status text not null, createdAt text not null, decidedBy text, archivedAt text
    );
  `,
  tidyUp: withdrawUnproven,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // An owner sees all of the clinic's requests, others the owner's and their own. Those of
    // archived seats are left out. The rowid settles the order when two were made at the same
    // moment.
    staff.get("/api/staff/password-requests", ({ who }) =>
      requests.list(
        platform,
        `join seats on seats.id = requesterStaffId
         where passwordRequests.clinicId = :clinicId
           and passwordRequests.archivedAt is null and seats.archivedAt is null
           and (:isOwner or seats.isOwner or seats.id = :seatId)
         order by passwordRequests.createdAt desc, passwordRequests.rowid desc`,
        { clinicId: who.clinicId, isOwner: who.isOwner, seatId: who.seatId },
      ),
    );
    staff.create("/api/staff/password-requests", {
      kind: "password request",
      // An operator in somebody's seat must not take over their account.
      may: ({ operatorEmail }) => operatorEmail === null,
      // Hashing and checking passwords are slow and asynchronous, so they happen here, and
      // askForPassword can then do its reads and writes without waiting in between. The hash is
      // made before anybody knows whether the password is strong enough; a weak one's is simply
      // not stored.
      async prepare(call) {
        const passwordHash = await hashPassword(readFields(call.body, { newPassword: text() }).newPassword);
        return { passwordHash, present: await readPresentPassword(call) };
      },
      make: askForPassword,
      // The answer is the same for each request that was made. The page finds the id in the list.
      read: () => ({ ok: true }),
    });
    staff.post("/api/staff/password-requests/:id", decide);
  },
};

/** At the start, before anybody can approve them. Colleagues' alerts of them go too. */
function withdrawUnproven(platform: Platform): void {
  // A request still waits as long as it has a hash, because close clears it. That is why the query
  // doesn't ask for the status.
  const waiting = platform.store.all<{ id: string }>(
    `select passwordRequests.id from passwordRequests join seats on seats.id = requesterStaffId
     where seats.isOwner and not isProven and passwordHash is not null`,
  );
  for (const { id } of waiting) close(platform, id, { archivedAt: platform.clock.iso() });
}

/** Call this when somebody has got a new password in another way: a late approval must not bring back the requested one. */
export function withdrawRequest(platform: Platform, userId: string): void {
  // Goes by the account and not by the seat, since callers know whose password has changed.
  // Requests that were decided have no hash and keep their status.
  const waiting = platform.store.all<{ id: string }>(
    `select passwordRequests.id from passwordRequests join seats on seats.id = requesterStaffId
     where userId = ? and passwordHash is not null`,
    userId,
  );
  for (const { id } of waiting) close(platform, id, { archivedAt: platform.clock.iso() });
}

type Prepared = { passwordHash: string; present: PresentPassword };

/** A new request replaces one that still waits. */
function askForPassword(call: Call<Staff>, { passwordHash, present }: Prepared): string | Response {
  const { platform, who } = call;
  const { clinicId, seatId } = who;
  // Read once more because the prepared part holds just the hash, from which the strength can't be
  // told.
  const { newPassword } = readFields(call.body, { newPassword: text() });
  const isWeak = !isSafePassword(newPassword);
  // The order matters: whyUnproven counts a wrong present password as an attempt, so it isn't
  // asked when the new one is too weak anyway. For anybody but an owner the reason is false and
  // the request goes on.
  const reason = isWeak ? "weak_password" : who.isOwner && whyUnproven(call, present);
  if (reason) return Response.json({ ok: false, reason });
  // Has to come before the new row is added, or it would withdraw that one too.
  withdrawRequest(platform, who.access.userId);
  const id = requests.add(call, {
    requesterKind: "staff",
    requesterStaffId: seatId,
    requesterLabel: nameOfSeat(platform, seatId),
    passwordHash,
    isProven: who.isOwner,
    status: "pending",
    createdAt: platform.clock.iso(),
  });
  const colleagues = liveSeats(platform, clinicId).filter((seat) => seat.id !== seatId);
  // For an owner's request the recipients are the other people in live seats, as any of them may
  // decide. For somebody else's the list is empty and toStaffId names the owner, who decides.
  raiseAlert(platform, clinicId, seatId, {
    type: "password",
    body: `${seatInAlert(platform, seatId)} · طلب تغيير كلمة المرور · password change request`,
    ref: id,
    toStaffId: ownerOf(platform, clinicId),
    audience: "direct",
    recipients: who.isOwner ? colleagues.map((seat) => seat.id) : [],
  });
  return id;
}

type Decision = { ok: true; status: PasswordRequest["status"] } | { ok: false };

/** The owner decides for the others, anybody else for the owner, and nobody for themselves. */
function decide(call: Call<Staff, "/api/staff/password-requests/:id">): Decision {
  const { platform, who, path } = call;
  const { approve } = readFields(call.body, { approve: flag });
  // The archivedAt read here is the seat's. That the request itself was withdrawn shows in its
  // missing hash. The clinic is part of the condition, so an id from elsewhere is not found.
  const request = platform.store.get<{
    passwordHash: string | null;
    status: PasswordRequest["status"];
    decidedBy: string | null;
    seatId: string;
    userId: string | null;
    isOwner: boolean;
    archivedAt: string | null;
  }>(
    `select passwordHash, status, decidedBy, seats.id as seatId, userId, isOwner, seats.archivedAt
     from passwordRequests join seats on seats.id = requesterStaffId
     where passwordRequests.id = ? and passwordRequests.clinicId = ?`,
    path.id,
    who.clinicId,
  );
  if (!request) throw notFound();
  const { passwordHash, seatId, userId } = request;
  // The check for a repeat comes before the one for the hash, which the first decision has
  // cleared. An owner who approved and sends "approve" again gets ok; if they now send a
  // rejection, the status differs and they end at the refusal below.
  const status = approve ? "approved" : "rejected";
  // They press again when the answer got lost.
  if (request.decidedBy === who.seatId && request.status === status) return { ok: true, status };
  // With the dentist's request, the owner passes and reception doesn't; with the owner's, both
  // dentist and reception pass. The first condition keeps everybody from their own, the owner
  // included.
  const mayDecide = seatId !== who.seatId && (who.isOwner || request.isOwner);
  // Refuses without the right to decide, without a hash (decided or withdrawn), without an account
  // to change, and for somebody who has left.
  if (!mayDecide || !passwordHash || !userId || request.archivedAt) return { ok: false };
  // A rejection skips this and leaves the old password in force. No session is named as one to
  // keep, unlike when owners reset their own.
  if (approve) changePassword(platform, userId, passwordHash);
  close(platform, path.id, { status, decidedBy: who.seatId });
  return { ok: true, status };
}

/** Ends the request: its password and its alert are no longer needed. */
function close(platform: Platform, id: string, changes: Record<string, string>): void {
  // The null stands after the spread so that no change passed in can keep the hash. The other
  // queries rely on this to tell which requests still wait.
  platform.store.update("passwordRequests", id, { ...changes, passwordHash: null });
  closeAlerts(platform, "password", id);
}
