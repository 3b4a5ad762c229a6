// Whom an entry of the activity log is about, and in whose portal it was made. The log stores no names of patients, so that a
// corrected name also shows in old entries. Archived patients are named too.
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import type { Platform } from "../../core/platform.ts";

const ofPatient = (table: string, patientId = "record.patientId") =>
  `select record.id, patients.fullName, patients.fullNameAr from ${table} as record
   join patients on patients.id = ${patientId}`;

const sheetOf = ofPatient("patients", "record.id");

/** SQL that finds the patients of the records, by the entity type of the entries about them. */
export const patientsOf: Record<string, string> = {
  patient: sheetOf,
  examination: sheetOf,
  tooth_chart: sheetOf,
  treatment_plan: sheetOf,
  visit: ofPatient("visits"),
  note: ofPatient("notes"),
  highlight: ofPatient("highlights"),
  advice: ofPatient("advice"),
  prescription: ofPatient("regimens"),
  patient_file: ofPatient("media"),
  portal_account: ofPatient("portalUsers"),
  username_request: ofPatient("usernameRequests"),
  patient_charge: ofPatient("visits"),
  patient_charge_item: ofPatient("mxItems", "(select patientId from visits where id = visitId)"),
  patient_payment: ofPatient("payments"),
  // Some people have no file yet.
  reservation: `select record.id, coalesce(fullName, name) as fullName, coalesce(fullNameAr, nameAr) as fullNameAr
    from reservations as record left join patients on patients.id = patientId`,
  stock_use: ofPatient("inventoryUsage"),
  day_entry: ofPatient("scheduleEntries"),
  export_job: ofPatient("exportJobs"),
};

type Entry = Pick<ActivityEntry, "entityType" | "entityId"> & { inPortalOf: string | null };
type Name = NonNullable<ActivityEntry["patient"]>;

/** Asks once for each type, however many entries there are. */
export function withPatients<Found extends Entry>({ store }: Platform, clinicId: string, entries: Found[]) {
  /** By the ids of the records. */
  function namesOf(type: string, ids: (string | null)[]): Map<string, Name> {
    if (!Object.hasOwn(patientsOf, type)) return new Map();
    const rows = store.all<{ id: string } & Name>(
      `${patientsOf[type]} where record.clinicId = ? and record.id in (select value from json_each(?))`,
      clinicId,
      JSON.stringify(ids),
    );
    return new Map(rows.map(({ id, ...name }) => [id, name]));
  }
  const about = new Map<string, Map<string, Name>>();
  for (const [type, found] of Map.groupBy(entries, ({ entityType }) => entityType ?? "")) {
    const ids = found.map(({ entityId }) => entityId);
    about.set(type, namesOf(type, ids));
  }
  const portals = entries.map(({ inPortalOf }) => inPortalOf);
  const owners = namesOf("patient", portals);
  return entries.map(({ inPortalOf, ...entry }) => {
    const patient = about.get(entry.entityType ?? "")?.get(entry.entityId ?? "");
    const byPatient = inPortalOf && (owners.get(inPortalOf) ?? { fullName: "", fullNameAr: "" });
    return { ...entry, ...(patient && { patient }), ...(byPatient && { byPatient }) };
  });
}
