// The lines of the patients' prescriptions.
import type { Area } from "../core/platform.ts";

/**
 * Text columns that may be left out default to an empty string, so a row made from little more
 * than a drug name still reads as text, while archivedAt stays null until a line is archived. A
 * changed column here does not reach a database that already has the table, since "if not exists"
 * skips it. The index serves reading one patient's lines in order of creation.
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
      createdAt text not null, updatedAt text not null, archivedAt text
    );
    create index if not exists regimensOfPatient on regimens (patientId, createdAt);
  `,
};
