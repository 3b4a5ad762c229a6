// Which member of the staff is asking, and what they may do. Every staff route begins here.
import type { Hono } from "hono";
import type { Role } from "../../../src/data/records/session.ts";
import { clientNetwork } from "../../core/client-address.ts";
import { refuseForeignWrite } from "../../core/origins.ts";
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import { MAX_FIELDS_BYTES } from "../../core/request-body.ts";
import { routesFor } from "../../core/route.ts";
import { type Access, readAccess } from "../../identity/access.ts";
import { openSwitch } from "../../identity/operator.ts";
import { effectiveSeat } from "../../identity/people.ts";
import { journalWrite } from "./journaled-writes.ts";

/** A person in the seat they act in. For an operator, that may be somebody else's. */
export type Staff = {
  clinicId: string;
  seatId: string;
  role: Role;
  isOwner: boolean;
  /** May edit the public site and the booking hours: the owner, or a switched-on flag. */
  isContentAdmin: boolean;
  isStudioContentAdmin: boolean;
  /** The platform's operator, while not in somebody else's seat. */
  isOperator: boolean;
  /** For the activity log: the operator's e-mail while they sit in this seat. */
  operatorEmail: string | null;
  /** The signed-in account. During a switch, it is still the operator's own. */
  access: Access;
  /** From where they ask. */
  network: string;
};

/** Rules that open a route to one group of the staff. */
export const owner = (staff: Staff) => staff.isOwner;
export const editor = (staff: Staff) => staff.isContentAdmin || staff.isStudioContentAdmin;
export const dentist = (staff: Pick<Staff, "isOwner" | "role">) =>
  staff.isOwner || staff.role === "clinician";
export const desk = (staff: Staff) => staff.isOwner || staff.role === "receptionist";
export const operator = (staff: Staff) => staff.isOperator;

/** Routes for everybody with a seat. A rule `may` narrows them to a group. The activity log tells of those that write. */
export const staffRoutes = (app: Hono, platform: Platform) =>
  routesFor(app, platform, (request) => whoOfStaff(platform, request), MAX_FIELDS_BYTES, journalWrite);

/** The account behind a request: a bearer token, or else the session cookies of the sign-in service. */
export function signedIn(platform: Platform, request: Request, { firstFactorIsEnough = false } = {}): Access {
  const header = request.headers.get("authorization");
  const cookies = request.headers.get("cookie");
  if (header === null && cookies !== null) refuseForeignWrite(platform.settings, request);
  const token = header === null ? tokenOfCookies(cookies ?? "") : /^Bearer +(\S+)$/i.exec(header)?.[1];
  const access = readAccess(platform, token);
  if (!access || (access.needsSecondFactor && !firstFactorIsEnough)) throw new Refusal(401, "unauthorized");
  return access;
}

function whoOfStaff(platform: Platform, request: Request): Staff {
  const access = signedIn(platform, request);
  const open = openSwitch(platform, access.userId);
  if (open?.dead) throw new Refusal(409, "switch_invalid");
  const seat = effectiveSeat(platform, access.userId, open);
  if (!seat) throw new Refusal(403, "no_staff_profile");
  // The operator's pages say which clinic they show. Operators may have moved to another one since, in another tab. Then
  // the page gets nothing of that clinic, and writes nothing there. What they may do there doesn't count.
  const shown = access.operator ? new URL(request.url).searchParams.get("clinicId") : null;
  if (shown !== null && shown !== seat.clinicId) throw new Refusal(409, "switch_invalid");
  const assumed = Boolean(open?.seatId);
  return {
    clinicId: seat.clinicId,
    seatId: seat.id,
    role: seat.role,
    isOwner: seat.isOwner,
    isContentAdmin: seat.isOwner || seat.isContentAdmin,
    isStudioContentAdmin: seat.isStudioContentAdmin,
    isOperator: access.operator && !assumed,
    operatorEmail: assumed ? access.email : null,
    access,
    network: clientNetwork(platform, request),
  };
}

/** The session is base64url of its JSON, in one cookie or, when it is long, in parts numbered from 0. */
export function tokenOfCookies(header: string): string | undefined {
  const cookies = new Map(
    header.split(";").map((pair) => {
      const [name = "", ...value] = pair.trim().split("=");
      return [name, value.join("=")] as const;
    }),
  );
  let value = cookies.get("hosted-auth-token") ?? "";
  if (!value) {
    for (let part = 0; cookies.has(`hosted-auth-token.${part}`); part++) {
      value += cookies.get(`hosted-auth-token.${part}`);
    }
  }
  try {
    const session = JSON.parse(Buffer.from(value, "base64url").toString());
    return typeof session?.access_token === "string" ? session.access_token : undefined;
  } catch {
    return undefined;
  }
}
