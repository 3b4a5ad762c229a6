// The lines of the patients' prescriptions.
import {
  DOSE_FREQUENCIES,
  DOSE_ROUTES,
  DOSE_TIMINGS,
  DRUG_FORMS,
  REGIMEN_STATUSES,
  type Regimen,
} from "../../../src/data/records/chart.ts";
import { sinceAfter, takenSince } from "../../../src/data/tables/regimens-taken-since.ts";
import {
  filledText,
  flag,
  instant,
  oneOf,
  optional,
  orNull,
  readFields,
  readGiven,
  text,
  trimmedText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { refuseSharing } from "../staff/sharing.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * Free text that may be left out. With readFields a missing one becomes "", with readGiven it
 * stays out of the changes, so one definition serves both writing and changing a line.
 */
const passage = optional(text(), "");

/** A code, or "" when nothing was chosen. */
const code = <Code extends string>(codes: readonly Code[]) => optional(oneOf("", ...codes), "" as const);

/** In the order of the form on the screen. */
const line = {
  drugName: filledText(),
  drugNameAr: optional(trimmedText(), ""),
  form: code(DRUG_FORMS),
  strength: passage,
  doseQty: passage,
  frequency: code(DOSE_FREQUENCIES),
  frequencyText: passage,
  prn: optional(flag, false),
  timing: code(DOSE_TIMINGS),
  route: code(DOSE_ROUTES),
  duration: passage,
  indication: passage,
  indicationAr: passage,
  instructions: passage,
  instructionsAr: passage,
  notes: passage,
  status: optional(oneOf(...REGIMEN_STATUSES), "active" as const),
  shareToPatient: optional(flag, false),
};

/**
 * What is read back for a line: true takes the column as it is, a string is an SQL expression in
 * its place. clinicId, createdAt and sinceNotedAt aren't listed and so don't reach the client. The
 * expression for since gives null unless the last change noted it too: with both times on 9 March
 * since counts, but if updatedAt moves to 20 March and sinceNotedAt stays behind, or is null, the
 * result is null and takenSince has to work it out.
 */
const regimenRecords = new Records<Regimen>("regimens", {
  id: true,
  patientId: true,
  drugName: true,
  drugNameAr: true,
  form: true,
  strength: true,
  doseQty: true,
  frequency: true,
  frequencyText: true,
  prn: true,
  timing: true,
  route: true,
  duration: true,
  indication: true,
  indicationAr: true,
  instructions: true,
  instructionsAr: true,
  notes: true,
  status: true,
  shareToPatient: true,
  updatedAt: true,
  archivedAt: true,
  // A clinic may go back to an earlier version for a while. That one changes doses and leaves `since` as it was.
  since: "iif(sinceNotedAt = updatedAt, since, null)",
});

/** Earlier versions noted no `since`. */
const withSince = (regimen: Regimen): Regimen => ({ ...regimen, since: takenSince(regimen) });

/**
 * Holds the table and the routes for prescription lines. The statements can be run again, but "if
 * not exists" leaves a table that is there as it is, so a column added to this text alone doesn't
 * reach such a store.
 */
export const prescriptions: Area = {
  name: "prescriptions",
  tables: `
    create table if not exists regimens (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), drugName text not null, drugNameAr text not null default '',
      form text not null default '', strength text not null default '', doseQty text not null default '',
      frequency text not null default '', frequencyText text not null default '',
      prn boolean not null default false, timing text not null default '', route text not null default '',
      duration text not null default '', indication text not null default '',
      indicationAr text not null default '', instructions text not null default '',
      instructionsAr text not null default '', notes text not null default '',
      status text not null default 'active', shareToPatient boolean not null default false,
      createdAt text not null, updatedAt text not null, archivedAt text, since text,
      -- the time of the change with which since was stored
      sinceNotedAt text
    );
    create index if not exists regimensOfPatient on regimens (patientId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // own refuses a patient of another clinic before anything is listed; regimensOf itself doesn't
    // check the clinic.
    staff.get("/api/staff/regimens", (call) =>
      regimensOf(platform, patientRecords.own(call, call.query.get("patientId")).id),
    );
    staff.create("/api/staff/regimens", {
      kind: "regimen",
      // Stores the line and returns its id, from which read builds the answer.
      make: (call) => {
        const patientId = patientRecords.own(call, call.body.patientId).id;
        // One reading serves all four times. since counts only while sinceNotedAt equals
        // updatedAt, so two readings that differ would make a new line lose it.
        const now = platform.clock.iso();
        return regimenRecords.add(call, {
          ...readFields(call.body, line),
          patientId,
          createdAt: now,
          updatedAt: now,
          since: now,
          sinceNotedAt: now,
        });
      },
      read: (call, id) => withSince(regimenRecords.made(call, id)),
    });
    // No role is asked for, so reception can change a line too; changeRegimen itself refuses the
    // sharing.
    staff.patch("/api/staff/regimens/:id", changeRegimen);
  },
};

/** Also what is archived. */
export const regimensOf = (platform: Platform, patientId: string): Regimen[] =>
  regimenRecords.list(platform, "where patientId = ? order by createdAt, rowid", patientId).map(withSince);

/**
 * Applies a partial change and answers with the line as it is afterwards. The order of the steps
 * matters: a removed line has to be brought back before own can find it, and both the check of the
 * sharing and the new since need the line as it was before the change.
 */
function changeRegimen(call: Call<Staff, "/api/staff/regimens/:id">): Regimen {
  // archivedAt can be set by a change but not on creation. A time removes the line, null brings it
  // back, and a body without it leaves things as they are.
  const changes = readGiven(call.body, { ...line, archivedAt: orNull(instant) });
  // A repeated request must not bring back a line that was removed again in the meantime.
  if (changes.archivedAt === null && !call.isRepeated) bringBack(call);
  const regimen = regimenRecords.own(call, call.path.id);
  refuseSharing(call.who, regimen.shareToPatient, changes.shareToPatient);
  const now = call.platform.clock.iso();
  // For a line written on 9 March, a new duration on 13 March gives 13 March, while new notes on
  // that day keep 9 March.
  const since = sinceAfter(regimen, changes, now);
  // Written with every change, even one that leaves since alone: without the new sinceNotedAt,
  // since would read as null afterwards.
  const noted = { updatedAt: now, since, sinceNotedAt: now };
  return withSince(regimenRecords.change(call, regimen.id, { ...changes, ...noted }));
}

/** Every other change finds only lines that weren't removed. */
function bringBack({ platform, who, path }: Call<Staff, "/api/staff/regimens/:id">): void {
  // The clinic is checked here because own hasn't run yet. An id of another clinic matches no row,
  // and own then refuses the request. updatedAt is left alone, so it still equals sinceNotedAt
  // when own reads the line and its since.
  platform.store.run(
    "update regimens set archivedAt = null where id = ? and clinicId = ?",
    path.id,
    who.clinicId,
  );
}
