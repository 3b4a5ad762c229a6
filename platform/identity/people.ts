// Clinics and their seats, and who holds which one. Signing in asks here which seat a person has, and so does every staff
// request.
import { ROLES, type Role } from "../../src/data/records/session.ts";
import type { Platform } from "../core/platform.ts";
import { sqlList } from "../core/store.ts";
import { openSwitch, operatorTables } from "./operator.ts";

export type Seat = {
  id: string;
  clinicId: string;
  userId: string;
  role: Role;
  isOwner: boolean;
  isContentAdmin: boolean;
  isStudioContentAdmin: boolean;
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
    role text not null check (role in ${sqlList(ROLES)}),
    isOwner boolean not null default false,
    isContentAdmin boolean not null default false,
    isStudioContentAdmin boolean not null default false,
    fullName text not null, fullNameAr text not null default '',
    specialty text not null default '', specialtyAr text not null default '',
    avatar text,
    seatOrder integer not null,
    -- null for those who have been there from the start
    joinedAt text,
    archivedAt text,
    -- of the account that the owner took away; whoever deletes their own leaves no address behind
    lastEmail text
  );
  create index if not exists seatsOfClinic on seats (clinicId, seatOrder);
  create unique index if not exists liveSeatOfUser on seats (userId) where archivedAt is null;
  ${operatorTables}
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

function heldSeat(platform: Platform, userId: string): Seat | undefined {
  return platform.store.get<Seat>(`${SEAT} where userId = ? and archivedAt is null`, userId);
}
