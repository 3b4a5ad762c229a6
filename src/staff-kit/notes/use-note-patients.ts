// Whom a note is about, for lists with notes on many patients.
import type { Note } from "../../data/records/chart.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** Called once for a list of notes. Reads the patients only while notes are shown. */
export function useNotePatients(areShown: boolean): (note: Note) => string {
  const { isAr } = useStaff();
  const { last: patients = [] } = useClinicReadWhen(areShown, "listPatients", "");
  return ({ patientId }) => {
    const patient = patients.find(({ id }) => id === patientId);
    return inLanguage(patient?.fullName, patient?.fullNameAr, isAr);
  };
}
