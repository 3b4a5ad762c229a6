// The names of the patients whom entries name only by id. Each patient is read once.
import { useState } from "react";
import type { Patient } from "../../data/records/patients.ts";
import type { ScheduleEntry } from "../../data/records/rooms.ts";
import type { Id } from "../../data/records/session.ts";
import { isGone } from "../../data/requests/request-errors.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

type PatientName = Pick<Patient, "id" | "fullName" | "fullNameAr">;

export function usePatientNames(entries: ScheduleEntry[]) {
  const { db, isAr } = useStaff();
  /** Null for a patient who is no longer there. */
  const [known] = useState(() => new Map<Id, PatientName | null>());
  const ids = [...new Set(entries.flatMap(({ patientId }) => patientId ?? []))].sort();

  async function learnName(id: Id): Promise<void> {
    const patient = await db.getPatient(id).catch((error) => {
      if (isGone(error)) return null;
      throw error;
    });
    known.set(id, patient);
  }
  const read = useRead(ids.length ? JSON.stringify(["patientNames", ids]) : null, () =>
    Promise.all(ids.filter((id) => !known.has(id)).map(learnName)),
  );

  return {
    nameOf: (id: Id | null): string => {
      const patient = known.get(id ?? "");
      return patient ? inLanguage(patient.fullName, patient.fullNameAr, isAr) : "";
    },
    /** Takes the name from a record that is here already. */
    learn: (patient: PatientName) => void known.set(patient.id, patient),
    read,
  };
}
