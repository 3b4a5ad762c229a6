// The platform's operator works in a clinic's seat for a while, or looks at its portal as a patient. Here stand these
// switches, and the trail of what the operator did.
import type { SwitchRole } from "../../src/data/records/operator.ts";
import type { Platform } from "../core/platform.ts";

/** A dead one has expired or lost its seat, and waits to be closed. */
export type OpenSwitch = {
  id: string;
  clinicId: string;
  role: SwitchRole;
  /** The seat that the operator took; none for a switch into a patient. */
  seatId: string | null;
  /** The patient's account that they look at the portal with. */
  portalUserId: string | null;
  seatName: string;
  seatNameAr: string;
  expiresAt: string;
  dead: boolean;
};

type OperatorAction = {
  action: "switch" | "exit" | "brand_grade";
  clinicId: string;
  role?: SwitchRole;
  detail?: object;
  /** When it wasn't just now. */
  at?: string;
};

/** They name seats, so they come after those. */
export const operatorTables = `
  create table if not exists operatorSwitches (
    id text primary key, userId text not null,
    clinicId text not null references clinics (id),
    role text not null, seatId text references seats (id), seatName text not null,
    startedAt text not null, expiresAt text not null, closedAt text,
    seatNameAr text not null default '', portalUserId text,
    -- the operator's own session in which it began
    sessionId text
  );
  create unique index if not exists openSwitchOfUser on operatorSwitches (userId) where closedAt is null;
  create table if not exists operatorAudit (
    id text primary key, userId text not null, clinicId text not null references clinics (id),
    action text not null, role text, detail json, at text not null
  );
  create index if not exists auditOfOperator on operatorAudit (userId, at);
`;

export function openSwitch(platform: Platform, userId: string): OpenSwitch | undefined {
  const open = platform.store.get<Omit<OpenSwitch, "dead"> & { seatArchivedAt: string | null }>(
    `select s.id, s.clinicId, s.role, s.seatId, s.portalUserId, s.seatName, s.seatNameAr, s.expiresAt,
       seats.archivedAt as seatArchivedAt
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

/** Closes the operator's open switch and answers how many there were. */
export function closeSwitches(platform: Platform, userId: string): number {
  const open = openSwitch(platform, userId);
  const now = platform.clock.iso();
  platform.store.run(
    "update operatorSwitches set closedAt = ? where userId = ? and closedAt is null",
    now,
    userId,
  );
  if (!open) return 0;
  // Nobody was in the seat any more once its time had run out, though the switch may be closed days later.
  const hasExpired = open.expiresAt < now;
  const at = hasExpired ? open.expiresAt : now;
  noteOperatorAction(platform, userId, { action: "exit", clinicId: open.clinicId, at });
  return 1;
}

/**
 * For a sign-out. Pages close the switch themselves before they sign out, but that request may have been lost, and after
 * it nobody can send it any more.
 */
export function closeSwitchOfSession(platform: Platform, sessionId: string): void {
  const open = platform.store.get<{ userId: string }>(
    "select userId from operatorSwitches where sessionId = ? and closedAt is null",
    sessionId,
  );
  if (open) closeSwitches(platform, open.userId);
}

/** To be called in the transaction of what was done. */
export function noteOperatorAction(
  { store, clock }: Platform,
  userId: string,
  { action, clinicId, role, detail, at = clock.iso() }: OperatorAction,
): void {
  store.insert("operatorAudit", { id: crypto.randomUUID(), userId, clinicId, action, role, detail, at });
}
