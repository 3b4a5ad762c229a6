import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";

export function patientName(patients: Patient[], patientId: Id, isAr: boolean): string {
  const patient = patients.find(({ id }) => id === patientId);
  return inLanguage(patient?.fullName, patient?.fullNameAr, isAr) || "—";
}
