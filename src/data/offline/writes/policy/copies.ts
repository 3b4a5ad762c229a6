// What writes change in the answers to kept reads. A group is a read's method name.
import type { ClinicData } from "../../../api/clinic-source.ts";
import type { Id } from "../../../records/session.ts";
import { PATIENT_READS } from "../../read-policy.ts";
import type { AnswerChange } from "./entry.ts";
import { listOf } from "./values.ts";

const everyKey = () => true;

export type CopyGroup = keyof ClinicData;
export type PatientGroup = keyof typeof PATIENT_READS;

export const changedOfPatient = (
  group: PatientGroup,
  patientId: Id,
  change: (answer: unknown) => unknown,
): AnswerChange => ({ group, meant: PATIENT_READS[group](patientId), change });

/** The clinic may have the record already, when its answer to the write was lost or is on its way. */
export const withNew = <T extends { id: Id }>(answer: unknown, record: T, place: "first" | "last"): T[] => {
  const list = listOf<T>(answer);
  if (list.some(({ id }) => id === record.id)) return list;
  return place === "first" ? [record, ...list] : [...list, record];
};

export const addedFirst = (group: CopyGroup, record: { id: Id }): AnswerChange => ({
  group,
  meant: everyKey,
  change: (list) => withNew(list, record, "first"),
});

/** The record with this id, in every list of the group. */
export const changedRecord = <T extends { id: Id }>(
  group: CopyGroup,
  id: Id,
  change: (record: T) => T,
): AnswerChange => ({
  group,
  meant: everyKey,
  change(answer) {
    const list = listOf<T>(answer);
    if (!list.some((record) => record.id === id)) return answer;
    return list.map((record) => (record.id === id ? change(record) : record));
  },
});
