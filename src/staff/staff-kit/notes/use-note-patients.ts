// Whom a note is about, for lists with notes on many patients. A clinic may have thousands of them, so their list is read
// when nothing more urgent is.
import { useEffect, useState } from "react";
import type { Note } from "../../../data/records/chart.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** Called once for a list of notes. Reads the patients only while notes are shown. */
export function useNotePatients(areShown: boolean): (note: Note) => string {
  const { isAr } = useStaff();
  const [isIdle, setIdle] = useState(false);
  useEffect(() => whenIdle(() => setIdle(true)), []);
  const { last: patients = [] } = useClinicReadWhen(areShown && isIdle, "listPatients", "");
  return ({ patientId }) => {
    const patient = patients.find(({ id }) => id === patientId);
    return inLanguage(patient?.fullName, patient?.fullNameAr, isAr);
  };
}
