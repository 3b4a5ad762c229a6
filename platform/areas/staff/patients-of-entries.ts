// Whom an entry of the activity log is about. The log has no names of patients, so that a corrected name also shows in old
// entries. Archived patients are named too.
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

type Entry = Pick<ActivityEntry, "entityType" | "entityId">;
type Named = Pick<ActivityEntry, "patient">;

/** Asks once for each type, however many entries there are. */
export function withPatients<Found extends Entry>(
  { store }: Platform,
  clinicId: string,
  entries: Found[],
): (Found & Named)[] {
  const patients = new Map<string, Named>();
  for (const [type, found] of Map.groupBy(entries, ({ entityType }) => entityType ?? "")) {
    if (!Object.hasOwn(patientsOf, type)) continue;
    const rows = store.all<{ id: string } & NonNullable<Named["patient"]>>(
      `${patientsOf[type]} where record.clinicId = ? and record.id in (select value from json_each(?))`,
      clinicId,
      JSON.stringify(found.map(({ entityId }) => entityId)),
    );
    for (const { id, ...patient } of rows) patients.set(`${type} ${id}`, { patient });
  }
  return entries.map((entry) => ({ ...entry, ...patients.get(`${entry.entityType} ${entry.entityId}`) }));
}
