import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";

/** In place of the clinic's patients while they are being read, which takes long where there are thousands. */
export const ON_THEIR_WAY: Patient[] = [];

/** In place of a name that isn't among these patients. */
export const noName = (patients: Patient[]): string => (patients === ON_THEIR_WAY ? "…" : "—");

export function patientName(patients: Patient[], patientId: Id, isAr: boolean): string {
  const patient = patients.find(({ id }) => id === patientId);
  return inLanguage(patient?.fullName, patient?.fullNameAr, isAr) || noName(patients);
}
