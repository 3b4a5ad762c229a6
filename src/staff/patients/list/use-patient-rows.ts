// Reads the patients for the list. The last rows stay until the next answer is there. If the server refuses the dates,
// the list is read again without them.
import type { PatientSelection } from "../../../data/api/clinic/patients.ts";
import { isServerRefusal } from "../../../data/offline/reads/read-signals.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { type EarlierAnswer, keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export type Question = [search: string, selection?: PatientSelection];

const keyOf = (question: Question | null) => question && keyOfRead("listPatients", ...question);

function withoutDates([search, selection = {}]: Question): Question | null {
  const { from, to, ...others } = selection;
  if (!from && !to) return null;
  return Object.keys(others).length > 0 ? [search, others] : [search];
}

function usePatients(question: Question | null, left?: EarlierAnswer<Patient[]> | null) {
  const { db } = useStaff();
  return useRead(keyOf(question), () => db.listPatients(...(question as Question)), left);
}

/** Reads nothing while the question is null. `left` holds the rows that were shown before the person opened a file. */
export function usePatientRows(question: Question | null, left: EarlierAnswer<Patient[]> | null) {
  const asked = usePatients(question, left);
  const wider = question && isServerRefusal(asked.failure) ? withoutDates(question) : null;
  const ofAllDays = usePatients(wider);
  const read = wider ? ofAllDays : asked;
  const last = read.value ?? asked.last;
  return {
    rows: (!read.failure && last) || [],
    /** The question that the rows answer. Null while they still answer an earlier one. */
    answered: read.value ? keyOf(wider ?? question) : null,
    isLoading: read.isLoading,
    failure: read.failure,
    signals: read.signals,
    isWithoutDates: wider !== null && read.value !== undefined,
    reload: read.reload,
    retry: asked.retry,
  };
}
