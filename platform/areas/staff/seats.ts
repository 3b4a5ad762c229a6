// Who works at the clinic: the owner gives people seats and sign-ins, and takes them away.
import type { Seat, SeatRoster } from "../../../src/data/records/administration.ts";
import { ROLES } from "../../../src/data/records/session.ts";
import { filledText, oneOf, optional, type Reader, readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import {
  accountOf,
  createAccount,
  findAccount,
  isEmail,
  type NewAccount,
  removeAccount,
} from "../../identity/accounts.ts";
import { drawPassword, hashPassword, isSafePassword } from "../../identity/passwords.ts";
import { ownSeat } from "../../identity/people.ts";
import { mailResetLink } from "../../identity/reset-links.ts";
import { joinPublicDentists } from "../site/public-dentists.ts";
import { type Activity, type Changes, journal, seatInAlert } from "./activity.ts";
import { asReturned, findReturning } from "./former-colleagues.ts";
import { emailAllowance } from "./own-email.ts";
import { withdrawRequest } from "./password-requests.ts";
import { owner, type Staff, staffRoutes } from "./staff-access.ts";

export const seatAdministration: Area = {
  name: "seat-administration",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/seats", readRoster, { may: owner });
    staff.create("/api/staff/seats", {
      kind: "seat",
      may: owner,
      prepare: ({ body }) => hashPassword(readFields(body, { password: text() }).password),
      make: makeSeat,
      read: ({ who }, id) => seatOf(platform, who.clinicId, id),
    });
    staff.get("/api/staff/seats/:id/coming-visits", whatStaysBehind, { may: owner });
    staff.post("/api/staff/seats/:id/invite", invite, {
      may: owner,
      // Nobody ever learns this password: the person chooses one of their own.
      prepare: () => hashPassword(drawPassword()),
    });
    staff.patch("/api/staff/seats/:id", changeSeat, { may: owner });
  },
};

function readRoster({ platform, who }: Call<Staff>): SeatRoster {
  const roster = rosterOf(platform, who.clinicId);
  const { userId, email } = who.access;
  return {
    isOwner: true,
    roster,
    unlinked: roster.filter(({ linked }) => !linked).length,
    // An operator in the owner's seat has an account that isn't the owner's.
    ...(who.operatorEmail === null && {
      own: { id: who.seatId, email, ...emailAllowance(platform, userId) },
    }),
  };
}

/** Who has a seat at the clinic, also without a sign-in. */
export function rosterOf(platform: Platform, clinicId: string): Seat[] {
  const places = { clinician: 0, receptionist: 0 };
  return platform.store
    .all<Omit<Seat, "seatOrder" | "linked" | "email"> & { userId: string | null }>(
      `select id, fullName, fullNameAr, role, isOwner, userId from seats
       where clinicId = ? and archivedAt is null order by seatOrder, rowid`,
      clinicId,
    )
    .map(({ userId, ...seat }) => {
      const account = userId === null ? undefined : accountOf(platform, userId);
      places[seat.role] += 1;
      return {
        ...seat,
        seatOrder: places[seat.role],
        // An owner's successor may never get the mail. Until they have come, somebody else can be invited.
        linked: account !== undefined && !(seat.isOwner && account.invited),
        ...(account && { email: account.email }),
      };
    });
}

export function seatOf(platform: Platform, clinicId: string, id: string): Seat {
  const seat = rosterOf(platform, clinicId).find((seat) => seat.id === id);
  if (!seat) throw notFound();
  return seat;
}

const role = oneOf(...ROLES);

const email: Reader<string> = (value) => {
  const typed = filledText()(value);
  if (!isEmail(typed)) throw new Refusal(400, "invalid_email");
  return typed;
};

/**
 * Of a new colleague. The public site and the booking hours are the reception's work, unless the owner decides otherwise.
 * A change of role leaves that as it stands.
 */
const rightsOf = (role: Seat["role"]) => ({ role, isContentAdmin: role === "receptionist" });

/** Earlier versions left accounts without a seat when a clinic was restored. Their e-mails are free for new ones. */
function openAccount(platform: Platform, account: NewAccount): void {
  const present = findAccount(platform, account.email);
  if (present && !present.operator && !ownSeat(platform, present.id)) removeAccount(platform, present.id);
  createAccount(platform, account);
}

function makeSeat(call: Call<Staff>, passwordHash: string): string {
  const { platform, who } = call;
  const { store, clock } = platform;
  const given = readFields(call.body, {
    ...{ email, password: text(), role, fullName: filledText(200) },
    former: optional(text(), "none"),
  });
  if (!isSafePassword(given.password)) throw new Refusal(400, "weak_password");
  const userId = crypto.randomUUID();
  openAccount(platform, { id: userId, email: given.email, passwordHash });
  const returning = findReturning(platform, who.clinicId, given);
  // With the password that they choose, an operator could work in that person's name.
  if (returning && who.operatorEmail !== null) throw new Refusal(403, "only_owner");
  const last = store.get<{ seatOrder: number | null }>(
    "select max(seatOrder) as seatOrder from seats where clinicId = ?",
    who.clinicId,
  );
  const seat = {
    userId,
    ...rightsOf(given.role),
    seatOrder: (last?.seatOrder ?? 0) + 1,
    joinedAt: clock.iso(),
  };
  const id = returning?.id ?? crypto.randomUUID();
  if (returning) store.update("seats", id, { ...seat, ...asReturned(returning, given.fullName) });
  else store.insert("seats", { id, clinicId: who.clinicId, fullName: given.fullName, ...seat });
  joinPublicDentists(platform, who.clinicId, id);
  journalSeat(call, "staff.seat_create", id);
  return id;
}

/** For the owner, before somebody's access ends. Requests count as visits: whoever accepts them needs another dentist too. */
function whatStaysBehind({ platform, who, path }: Call<Staff, "/api/staff/seats/:id/coming-visits">) {
  const counted = platform.store.get<{ visits: number }>(
    `select count(*) as visits from reservations
     where clinicId = ? and assignedClinicianId = ? and status in ('requested', 'booked')
       and slotStart > ? and archivedAt is null`,
    who.clinicId,
    path.id,
    platform.clock.iso(),
  );
  const isOnSite = platform.store.get(
    "select 1 from siteTeam where clinicId = ? and staffId = ? and published and not archived",
    who.clinicId,
    path.id,
  );
  return { visits: counted?.visits ?? 0, isOnSite: isOnSite !== undefined };
}

function invite(call: Call<Staff, "/api/staff/seats/:id/invite">, passwordHash: string) {
  const { platform, who, path } = call;
  const given = readFields(call.body, { email });
  const { id, linked, isOwner } = seatOf(platform, who.clinicId, path.id);
  if (linked) throw new Refusal(409, "already_linked");
  const invitedBefore = userOf(platform, id);
  if (invitedBefore) removeAccount(platform, invitedBefore);
  const account = { id: crypto.randomUUID(), email: given.email };
  openAccount(platform, { ...account, passwordHash, invited: true });
  const invited = isOwner ? replaceOwnersSeat(platform, id) : id;
  platform.store.update("seats", invited, { userId: account.id });
  mailResetLink(platform, account, call.url, invitationWith);
  journalSeat(call, "staff.seat_invite", invited);
  return { invite: "sent" };
}

/**
 * Whoever follows an owner gets a new seat, so that old visits keep their dentist. Nobody has typed their name yet; they do
 * so in their own profile. For the operator in the old seat, the visit to the clinic ends here.
 */
function replaceOwnersSeat({ store, clock }: Platform, former: string): string {
  const id = crypto.randomUUID();
  const now = clock.iso();
  store.run(
    `insert into seats (id, clinicId, role, isOwner, fullName, fullNameAr, seatOrder, joinedAt)
     select ?, clinicId, role, true, 'Clinic owner', 'مالك العيادة', seatOrder, ? from seats where id = ?`,
    id,
    now,
    former,
  );
  store.update("seats", former, { archivedAt: now });
  return id;
}

const invitationWith = (link: string) => ({
  subject: "دعوة إلى تافرين · Your invitation to Tavrin",
  text: `أعطتك عيادتك حساباً في تافرين. اختر كلمة مرورك من هذا الرابط. يعمل مرة واحدة ولمدة ساعة، وبعدها اختر «نسيت كلمة المرور» في شاشة الدخول.

Your clinic has given you an account in Tavrin. Choose your password with this link. It works once, for one hour. After that, use “Forgot password” on the sign-in screen.

${link}`,
});

function changeSeat(call: Call<Staff, "/api/staff/seats/:id">): { ok: true } {
  const { platform, who, path } = call;
  const seat = platform.store.get<Pick<Seat, "role" | "isOwner"> & { archivedAt: string | null }>(
    "select role, isOwner, archivedAt from seats where id = ? and clinicId = ?",
    path.id,
    who.clinicId,
  );
  if (!seat) throw notFound();
  if (call.isRepeated) return { ok: true };
  const { action } = readFields(call.body, { action: oneOf("reassign", "revoke") });
  if (seat.isOwner) throw new Refusal(409, "owner_seat");
  if (action === "revoke") {
    if (!seat.archivedAt) dismiss(call, path.id);
    return { ok: true };
  }
  const next = readFields(call.body, { role }).role;
  if (seat.archivedAt) throw notFound();
  if (next !== seat.role) {
    platform.store.update("seats", path.id, { role: next });
    joinPublicDentists(platform, who.clinicId, path.id);
    journalSeat(call, "staff.role_change", path.id, { role: { before: seat.role, after: next } });
  }
  return { ok: true };
}

type Asker = Pick<Call<Staff>, "platform" | "who">;

/** Their address stays, by which they are found when they come back. */
export function dismiss(asker: Asker, id: string): void {
  const { platform, who } = asker;
  const { email: lastEmail = null } = seatOf(platform, who.clinicId, id);
  revoke(asker, id);
  platform.store.update("seats", id, { lastEmail });
}

/** The person's records stay, for when they come back. An owner's seat waits without a sign-in for a successor. */
export function revoke(call: Asker, id: string): void {
  const { platform, who } = call;
  const { isOwner } = seatOf(platform, who.clinicId, id);
  const userId = userOf(platform, id);
  if (userId) {
    withdrawRequest(platform, userId);
    removeAccount(platform, userId);
  }
  platform.store.update("seats", id, isOwner ? { userId: null } : { archivedAt: platform.clock.iso() });
  journalSeat(call, "staff.seat_revoke", id);
}

export const userOf = ({ store }: Platform, seatId: string): string | null =>
  store.get<{ userId: string | null }>("select userId from seats where id = ?", seatId)?.userId ?? null;

export const journalSeat = (
  { platform, who }: Asker,
  action: Activity["action"],
  entityId: string,
  changes?: Changes,
) =>
  journal(platform, who.clinicId, who, {
    ...{ action, entityType: "staff_profile", entityId, changes },
    ref: seatInAlert(platform, entityId),
  });
