// The names of the patients whom entries name only by id. Each patient is read once.
import { useCallback, useEffect, useRef, useState } from "react";
import type { Patient } from "../data/records/patients.ts";
import type { ScheduleEntry } from "../data/records/rooms.ts";
import type { Id } from "../data/records/session.ts";
import { inLanguage } from "../data/tables/in-language.ts";
import { useStaff } from "../workspace/staff-context.tsx";

type PatientName = Pick<Patient, "id" | "fullName" | "fullNameAr">;

export function usePatientNames(entries: ScheduleEntry[]) {
  const { db, isAr } = useStaff();
  const [known, setKnown] = useState<ReadonlyMap<Id, PatientName>>(new Map());
  const asked = useRef(new Set<Id>());

  const learn = useCallback((patient: PatientName) => {
    asked.current.add(patient.id);
    setKnown((before) => new Map(before).set(patient.id, patient));
  }, []);

  useEffect(() => {
    for (const { patientId } of entries) {
      if (!patientId || asked.current.has(patientId)) continue;
      asked.current.add(patientId);
      // A name that can't be read is asked for again when other entries are shown, not at once.
      db.getPatient(patientId)
        .then(learn)
        .catch(() => asked.current.delete(patientId));
    }
  }, [entries, db, learn]);

  const nameOf = (id: Id | null): string => {
    const patient = known.get(id ?? "");
    return patient ? inLanguage(patient.fullName, patient.fullNameAr, isAr) : "";
  };
  return { nameOf, learn };
}
