// The first reads of every staff page: the session, and the clinic's people.
import type { Clinic, StaffMember, StaffSession } from "../../src/data/records/session.ts";
import type { Area } from "../core/platform.ts";
import type { Call } from "../core/route.ts";
import { seedPeople } from "../seed/people.ts";
import { peopleTables } from "./people.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

/**
 * Both reads below add their own condition to this, so it has to end before the `where`. Sharing
 * it keeps a person's fields the same in the session and in the list.
 */
const MEMBER = "select id, fullName, fullNameAr, role, specialty, specialtyAr, avatar from seats";

export const staff: Area = {
  name: "staff",
  tables: peopleTables,
  seed: seedPeople,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/session", readSession);
    staff.get("/api/staff/staff", listStaff);
  },
};

/**
 * The clinic and the seat come from the signed-in session, not from the request, so nobody can ask
 * for somebody else's.
 */
function readSession({ platform: { store }, who }: Call<Staff>): StaffSession {
  const clinic = store.get<Clinic>(
    "select id, name, nameAr, initial, initialAr, city, cityAr, timezone from clinics where id = ?",
    who.clinicId,
  );
  const clinician = store.get<StaffMember>(`${MEMBER} where id = ?`, who.seatId);
  // A session without either row means broken data and not a wrong request, so this is a plain
  // error and not a refusal.
  if (!clinic || !clinician) throw new Error(`seat ${who.seatId} without its clinic`);
  // Some flags go by other names in the answer: `isOwner` becomes `isSuperAdmin`, and `isOperator`
  // becomes `isPlatformSuper`.
  return {
    clinic,
    clinician,
    role: who.role,
    isSuperAdmin: who.isOwner,
    isContentAdmin: who.isContentAdmin,
    isStudioContentAdmin: who.isStudioContentAdmin,
    isPlatformSuper: who.isOperator,
  };
}

/**
 * Archived seats are left out, so a colleague who has left can't be chosen from this list.
 */
function listStaff({ platform: { store }, who }: Call<Staff>): StaffMember[] {
  return store.all<StaffMember>(
    `${MEMBER} where clinicId = ? and archivedAt is null order by seatOrder`,
    who.clinicId,
  );
}
