// Reads the patients for the list. A clinic may have thousands, so the newest come first, and all others when nothing more
// urgent is on its way. The last rows stay until the next answer is there. If the server refuses the dates, the list is read
// again without them.
import { useEffect, useState } from "react";
import type { PatientSelection } from "../../../data/api/clinic/patients.ts";
import { NEWEST_PATIENTS as NEWEST } from "../../../data/offline/read-policy.ts";
import { isServerRefusal } from "../../../data/offline/reads/read-signals.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { type EarlierAnswer, keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export type Question = [search: string, selection?: PatientSelection];

const EVERYBODY = keyOfRead("listPatients", "");

function withoutDates([search, selection = {}]: Question): Question | null {
  const { from, to, ...others } = selection;
  if (!from && !to) return null;
  return Object.keys(others).length > 0 ? [search, others] : [search];
}

function usePatients(question: Question | null, left?: EarlierAnswer<Patient[]> | null) {
  const { db } = useStaff();
  const [search = "", selection] = question ?? [];
  const all = question && keyOfRead("listPatients", search, selection);
  const newest = question && keyOfRead("listPatients", search, selection, NEWEST);
  /** Which question is being answered, and whether by all who match. */
  const [asked, setAsked] = useState({ question: left?.question ?? null, isForAll: true });
  if (all !== null && asked.question !== all) setAsked({ question: all, isForAll: false });
  const isForAll = asked.question === all && asked.isForAll;
  const read = useRead(
    isForAll ? all : newest,
    () =>
      isForAll ? db.listPatients(...(question as Question)) : db.listPatients(search, selection, NEWEST),
    left,
  );

  // Nobody is missing in a short answer. The device keeps the whole list all the same, for times without a network.
  const isCut = !isForAll && read.value !== undefined && (all === EVERYBODY || read.value.length >= NEWEST);
  useEffect(
    () => (isCut ? whenIdle(() => setAsked({ question: all, isForAll: true })) : undefined),
    [isCut, all],
  );

  // Until all are here, the newest are the last answer.
  const value = read.value ?? (isForAll ? read.last : undefined);
  const isWhole = value !== undefined && (value.length < NEWEST || (isForAll && read.value !== undefined));
  return {
    ...read,
    value,
    /** The answer has all who match, and not only the newest of them. */
    isWhole,
    /** The question that `value` answers. Null while that isn't known. */
    answered: value ? (read.value && isForAll ? all : newest) : null,
  };
}

/** Reads nothing while the question is null. `left` holds the rows that were shown before the person opened a file. */
export function usePatientRows(question: Question | null, left: EarlierAnswer<Patient[]> | null) {
  const asked = usePatients(question, left);
  const wider =
    question && asked.value === undefined && isServerRefusal(asked.failure) ? withoutDates(question) : null;
  const ofAllDays = usePatients(wider);
  const read = wider ? ofAllDays : asked;
  const { value, failure } = read;
  // Whoever may no longer see patients sees none. After any other failure what is known stays.
  const isUnknown = failure !== undefined && (value === undefined || statusOf(failure) === 403);
  return {
    ...read,
    rows: (!isUnknown && (value ?? asked.last)) || [],
    isLoading: value === undefined && read.isLoading,
    /** The last read has failed, and there are no rows. */
    isUnknown,
    isWithoutDates: wider !== null && value !== undefined,
    retry: isUnknown ? asked.retry : read.retry,
  };
}
