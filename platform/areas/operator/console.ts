// The operator's view of the platform: its clinics, who has a seat there, and what the operator did last.
import type {
  ClinicSeats,
  ClinicSummary,
  OperatorAuditEntry,
  PatientSeat,
} from "../../../src/data/records/operator.ts";
import { optional, readFields, text, wholeNumber } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { rosterOf } from "../staff/seats.ts";
import { operator, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * Three read-only routes, all under the same operator rule, answer with the clinics, the seats of
 * one clinic and the operator's own trail. The number of patients beside a clinic and the list of
 * them are both built on PATIENT_SEATS, so a change to who counts as a patient with a sign-in
 * reaches both. patientSeats also serves the portal preview, which narrows it to active accounts.
 */
export const operatorConsole: Area = {
  name: "operator-console",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    const rules = { may: operator };
    staff.get("/api/staff/superadmin/clinics", () => ({ ok: true, clinics: clinicsOf(platform) }), rules);
    staff.get("/api/staff/superadmin/seats", readSeats, rules);
    staff.get("/api/staff/superadmin/audit", readAudit, rules);
  },
};

/** Patients who can sign in to the portal. */
const PATIENT_SEATS = `portalUsers join patients on patients.id = portalUsers.patientId
  where portalUsers.archivedAt is null and patients.archivedAt is null`;

/** In the order in which they came to the platform. */
const clinicsOf = ({ store }: Platform): ClinicSummary[] =>
  store.all<ClinicSummary>(
    `select id, name, nameAr, city, cityAr, palette, brandGrade, korvaleUrl,
       (select count(*) from seats where seats.clinicId = clinics.id and archivedAt is null) as staffCount,
       (select count(*) from ${PATIENT_SEATS} and portalUsers.clinicId = clinics.id) as patientSeatCount
     from clinics left join siteBrands on siteBrands.clinicId = clinics.id order by clinics.rowid`,
  );

/**
 * The clinic is looked up first, so that an unknown id is answered as not found and not with two
 * empty lists. Without the parameter the query compares with null, which matches no row, and the
 * answer is the same.
 */
function readSeats({ platform, query }: Call<Staff>): ClinicSeats & { ok: true } {
  const clinic = platform.store.get<{ id: string }>(
    "select id from clinics where id = ?",
    query.get("clinic"),
  );
  if (!clinic) throw notFound();
  // Picks the fields one by one, so that whatever else the roster holds stays out of the answer.
  // The owner of a clinic appears here as isSuperAdmin, which says nothing about the platform's
  // operator.
  const staff = rosterOf(platform, clinic.id).map(({ id, fullName, fullNameAr, role, isOwner, linked }) => ({
    ...{ id, name: fullName, nameAr: fullNameAr, role },
    ...{ isSuperAdmin: isOwner, linked },
  }));
  return { ok: true, staff, patients: patientSeats(platform, clinic.id) };
}

/** In the order in which they got their accounts. With a condition, only some of them. */
export const patientSeats = (
  { store }: Platform,
  clinicId: string,
  condition: "true" | "status = 'active'" = "true",
): PatientSeat[] =>
  store.all<PatientSeat>(
    `select portalUsers.id as portalUserId, fullName as name, fullNameAr as nameAr, username
     from ${PATIENT_SEATS} and portalUsers.clinicId = ? and ${condition}
     order by portalUsers.createdAt, portalUsers.rowid`,
    clinicId,
  );

/**
 * Filters by the user who asks, so one operator doesn't see what another did.
 */
function readAudit({ platform, who, query }: Call<Staff>): { ok: true; rows: OperatorAuditEntry[] } {
  // Query values arrive as text, so the limit is checked as text, turned into a number and then
  // held to 1 to 200. Without one, 40 rows are read.
  const { limit } = readFields(Object.fromEntries(query), {
    limit: optional((value) => wholeNumber(1, 200)(Number(text()(value))), 40),
  });
  // Entries of the same instant are ordered by rowid, so the one written last still comes first.
  const rows = platform.store.all<OperatorAuditEntry>(
    "select action, clinicId, role, at, detail from operatorAudit where userId = ? order by at desc, rowid desc limit ?",
    who.access.userId,
    limit,
  );
  return { ok: true, rows };
}
