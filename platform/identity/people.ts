// Clinics and their seats: who holds which one, and the operator's switch into a clinic. Signing in asks here which
// seat a person has, and so does every staff request.
import type { Platform } from "../core/platform.ts";

export type Seat = {
  id: string;
  clinicId: string;
  userId: string;
  role: "clinician" | "receptionist";
  isOwner: boolean;
  isContentAdmin: boolean;
  isStudioContentAdmin: boolean;
};

/** The operator's open switch into a clinic. A dead one has expired or lost its seat, and waits to be closed. */
export type OpenSwitch = {
  id: string;
  clinicId: string;
  role: "clinician" | "receptionist" | "sub_admin" | "patient";
  /** The seat that the operator took; none for a switch into a patient. */
  seatId: string | null;
  seatName: string;
  expiresAt: string;
  dead: boolean;
};

export const peopleTables = `
  create table if not exists clinics (
    id text primary key, name text not null, nameAr text not null, initial text not null,
    initialAr text not null, city text not null, cityAr text not null, timezone text
  );
  create table if not exists seats (
    id text primary key,
    clinicId text not null references clinics (id),
    userId text,
    role text not null check (role in ('clinician', 'receptionist')),
    isOwner boolean not null default false,
    isContentAdmin boolean not null default false,
    isStudioContentAdmin boolean not null default false,
    fullName text not null, fullNameAr text not null default '',
    specialty text not null default '', specialtyAr text not null default '',
    avatar text,
    seatOrder integer not null,
    -- null for those who have been there from the start
    joinedAt text,
    archivedAt text
  );
  create index if not exists seatsOfClinic on seats (clinicId, seatOrder);
  create unique index if not exists liveSeatOfUser on seats (userId) where archivedAt is null;
  create table if not exists operatorSwitches (
    id text primary key, userId text not null,
    clinicId text not null references clinics (id),
    role text not null, seatId text references seats (id), seatName text not null,
    startedAt text not null, expiresAt text not null, closedAt text
  );
  create unique index if not exists openSwitchOfUser on operatorSwitches (userId) where closedAt is null;
`;

const SEAT = "select id, clinicId, userId, role, isOwner, isContentAdmin, isStudioContentAdmin from seats";

/**
 * SQL condition on `seats`: somebody works in it, perhaps still without a sign-in. The seat of an owner who has left isn't
 * archived, so that the platform's operator can sit in it and invite a successor. Until then nobody works there.
 */
export const IS_AT_WORK = "(seats.archivedAt is null and not (seats.isOwner and seats.userId is null))";

/** Who works in the clinic, in the order of the seats. */
export const liveSeats = ({ store }: Platform, clinicId: string): Seat[] =>
  store.all<Seat>(`${SEAT} where clinicId = ? and ${IS_AT_WORK} order by seatOrder`, clinicId);

/**
 * The person's own seat, which they keep during a switch. Undefined during a dead switch: that tells the staff gate to
 * close it.
 */
export function ownSeat(platform: Platform, userId: string): Seat | undefined {
  return openSwitch(platform, userId)?.dead ? undefined : heldSeat(platform, userId);
}

/** The seat that the person acts in now: the one taken by a live switch, or else their own. */
export function effectiveSeat(
  platform: Platform,
  userId: string,
  open = openSwitch(platform, userId),
): Seat | undefined {
  if (open?.dead) return undefined;
  if (!open?.seatId) return heldSeat(platform, userId);
  return platform.store.get<Seat>(`${SEAT} where id = ?`, open.seatId);
}

export function openSwitch(platform: Platform, userId: string): OpenSwitch | undefined {
  const open = platform.store.get<Omit<OpenSwitch, "dead"> & { seatArchivedAt: string | null }>(
    `select s.id, s.clinicId, s.role, s.seatId, s.seatName, s.expiresAt, seats.archivedAt as seatArchivedAt
     from operatorSwitches s left join seats on seats.id = s.seatId
     where s.userId = ? and s.closedAt is null`,
    userId,
  );
  if (!open) return undefined;
  const { seatArchivedAt, ...rest } = open;
  const hasExpired = rest.expiresAt <= platform.clock.iso();
  // Nobody was in a seat, so there is nothing to leave.
  if (hasExpired && rest.role === "patient") return undefined;
  return { ...rest, dead: seatArchivedAt !== null || hasExpired };
}

/** Closes the operator's open switches and answers how many there were. */
export function closeSwitches(platform: Platform, userId: string): number {
  return platform.store.run(
    "update operatorSwitches set closedAt = ? where userId = ? and closedAt is null",
    platform.clock.iso(),
    userId,
  );
}

function heldSeat(platform: Platform, userId: string): Seat | undefined {
  return platform.store.get<Seat>(`${SEAT} where userId = ? and archivedAt is null`, userId);
}
