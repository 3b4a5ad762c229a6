// The patients' files: header and history sheet.
import type { Patient } from "../../src/data/records/patients.ts";
import type { Area } from "../core/platform.ts";
import { Records } from "../core/records.ts";

/**
 * The table has more columns than this list: `clinicId`, `phoneKey` and `archivedAt` are left out.
 * A column that is added to the table has to be named here too if it is to be part of these
 * records.
 */
export const patientRecords = new Records<Patient>("patients", [
  "id",
  "fullName",
  "fullNameAr",
  "age",
  "mobilePhone",
  "sex",
  "dentalConditionCategory",
  "dentalConditionCategoryAr",
  "createdAt",
  "firstArrivedAt",
  "scamRisk",
  "noShowFlaggedAt",
]);

/**
 * `patients` comes first because `baselines` refers to it. A patient has at most one history
 * sheet, as `patientId` is its primary key. Its texts may be null, which is why the patient search
 * wraps `chiefComplaint` in `ifnull`. An `age` of null means that nobody knows it.
 */
export const patients: Area = {
  name: "patients",
  tables: `
    create table if not exists patients (
      id text primary key, clinicId text not null references clinics (id),
      fullName text not null, fullNameAr text not null default '', age integer,
      mobilePhone text not null default '', phoneKey text,
      sex text not null, dentalConditionCategory text not null default '',
      dentalConditionCategoryAr text not null default '',
      createdAt text not null, firstArrivedAt text, scamRisk boolean not null default false, noShowFlaggedAt text,
      archivedAt text
    );
    create index if not exists patientsOfClinic on patients (clinicId, createdAt);
    create index if not exists patientsByPhone on patients (clinicId, phoneKey);
    create table if not exists baselines (
      patientId text primary key references patients (id),
      chiefComplaint text, duration text, presentIllness text, systemsReview text, pastMedicalSurgical text,
      drugAllergy text, familyHistory text, socialHistory text, investigations text, treatment text, management text,
      specialty json, specialtyOn json
    ) without rowid;
  `,
};
