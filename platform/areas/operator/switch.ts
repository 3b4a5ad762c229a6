// The operator's switch into a clinic's seat. It begins in their console, every staff page asks for it, and it ends here.
// Asking and ending are for everybody who is signed in, even without a seat, because people must be able to close a switch
// that has expired.
import { SWITCH_MINUTES, SWITCH_ROLES, type SwitchRole } from "../../../src/data/records/operator.ts";
import type { Clinic } from "../../../src/data/records/session.ts";
import { oneOf, readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import { type Call, routesFor } from "../../core/route.ts";
import type { Access } from "../../identity/access.ts";
import { closeSwitches, noteOperatorAction, openSwitch } from "../../identity/operator.ts";
import { answerWithCookies, endPreview } from "../portal/patient-access.ts";
import { rosterOf } from "../staff/seats.ts";
import { operator, type Staff, signedIn, staffRoutes } from "../staff/staff-access.ts";
import { patientSeats } from "./console.ts";

export const operatorSwitch: Area = {
  name: "operator-switch",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/superadmin/switch", takeSeat, { may: operator });
    routesFor(app, platform, (request) => signedIn(platform, request)).get(
      "/api/staff/superadmin/status",
      readStatus,
    );
    // Every sign-out sends this, even before the second factor.
    routesFor(app, platform, (request) => signedIn(platform, request, { firstFactorIsEnough: true })).post(
      "/api/staff/superadmin/exit",
      ({ who, url, headers }) =>
        answerWithCookies(
          { ok: true, closed: closeSwitches(platform, who.userId) },
          endPreview(url, headers),
        ),
    );
  },
};

/** Ends an earlier look at a portal. Nobody gets here from inside another seat. */
function takeSeat({ platform, who, body }: Call<Staff>): { ok: true } {
  const { clinicId, role, minutes } = readFields(body, {
    clinicId: text(100),
    role: oneOf(...SWITCH_ROLES),
    minutes: oneOf(...SWITCH_MINUTES),
  });
  if (!namesOfClinic(platform, clinicId)) throw notFound();
  const seat = findSeat(platform, clinicId, role);
  const { userId, sessionId } = who.access;
  closeSwitches(platform, userId);
  const now = platform.clock.now();
  platform.store.insert("operatorSwitches", {
    ...{ id: crypto.randomUUID(), userId, sessionId, clinicId, role, ...seat },
    startedAt: new Date(now).toISOString(),
    expiresAt: new Date(now + minutes * 60_000).toISOString(),
  });
  const { seatName, seatNameAr } = seat;
  noteOperatorAction(platform, userId, {
    action: "switch",
    ...{ clinicId, role, detail: { seatName, seatNameAr } },
  });
  return { ok: true };
}

type FoundSeat = { seatId?: string; portalUserId?: string; seatName: string; seatNameAr: string };

/** The first one of the role, in the order in which the console lists them. */
function findSeat(platform: Platform, clinicId: string, role: SwitchRole): FoundSeat {
  if (role === "patient") {
    const [patient] = patientSeats(platform, clinicId, "status = 'active'");
    if (patient) {
      const { portalUserId, name, nameAr } = patient;
      return { portalUserId, seatName: name, seatNameAr: nameAr };
    }
    const areSuspended = patientSeats(platform, clinicId).length > 0;
    throw new Refusal(409, areSuspended ? "seat_banned" : "no_seat");
  }
  const seats = rosterOf(platform, clinicId);
  const owner = seats.find(({ isOwner }) => isOwner);
  const colleague = seats.find((seat) => !seat.isOwner && seat.role === role);
  const seat = colleague ?? (role === "receptionist" ? undefined : owner);
  if (!seat) throw new Refusal(409, "no_seat");
  return { seatId: seat.id, seatName: seat.fullName, seatNameAr: seat.fullNameAr };
}

/** Says "patient" too, so that staff pages can show that the operator is looking at a portal. */
function readStatus({ platform, who }: Call<Access>) {
  const open = openSwitch(platform, who.userId);
  if (!open) return { ok: true, active: false };
  const { seatName, seatNameAr, role, expiresAt, clinicId } = open;
  const clinic = namesOfClinic(platform, clinicId);
  return {
    ...{ ok: true, active: true, seatName, seatNameAr, role, expiresAt, clinicId },
    ...{ clinicName: clinic?.name, clinicNameAr: clinic?.nameAr },
  };
}

const namesOfClinic = ({ store }: Platform, id: string) =>
  store.get<Pick<Clinic, "name" | "nameAr">>("select name, nameAr from clinics where id = ?", id);
