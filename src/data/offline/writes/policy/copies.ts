// What writes change in the answers to kept reads. A group is a read's method name.
import type { ClinicData } from "../../../api/clinic-source.ts";
import type { Id, Iso } from "../../../records/session.ts";
import { toClinicTime } from "../../../requests/clinic-clock.ts";
import { isSameText } from "../../../seen.ts";
import { isPendingId, PATIENT_READS } from "../../read-policy.ts";
import type { AnswerChange, WriteContext } from "./entry.ts";
import { listOf } from "./values.ts";

const everyKey = () => true;

export type CopyGroup = keyof ClinicData;
export type PatientGroup = keyof typeof PATIENT_READS;

export const changedOfPatient = (
  group: PatientGroup,
  patientId: Id,
  change: (answer: unknown) => unknown,
): AnswerChange => ({ group, meant: PATIENT_READS[group](patientId), change });

type Dated = { id: Id; createdAt: Iso };

/** The record with its fields as the clinic answered them, once it has taken the write. */
export const asTaken = <T extends object>(record: T, { taken }: WriteContext): T => ({
  ...record,
  ...(taken?.answer as Partial<T> | undefined),
});

/** Adds a record that was made here. `texts`: what it has in common with the clinic's own, see `isTwin`. */
export const withNew = <T extends Dated>(
  answer: unknown,
  record: T,
  place: "first" | "last",
  texts: (keyof T)[],
): T[] => {
  const list = listOf<T>(answer);
  if (list.some(({ id }) => id === record.id)) return list;
  const twin = list.find((other) => isTwin(other, record, texts));
  if (twin) return list.map((other) => (other === twin ? record : other));
  return place === "first" ? [record, ...list] : [...list, record];
};

/** How the clinic lists its records, and so where a new one belongs. */
export type ListOrder = "newest first" | "oldest first";

/** The list with this record as the clinic has saved it. */
export function withSaved<T extends { id: Id; createdAt?: Iso }>(list: T[], saved: T, order: ListOrder): T[] {
  if (list.some(({ id }) => id === saved.id))
    return list.map((record) => (record.id === saved.id ? { ...record, ...saved } : record));
  const isNewer = ({ createdAt = "" }: T) => createdAt > (saved.createdAt ?? "");
  const newer = list.filter(isNewer);
  const others = list.filter((record) => !isNewer(record));
  return order === "newest first" ? [...newer, saved, ...others] : [...others, saved, ...newer];
}

/** So much the clinic's time may differ from this device's, as far as that is known. */
const CLOCK_MS = 60_000;

/** Whether the clinic's record may be the one that was made here at this time, by the device's clock. */
export const mayBeFrom = (clinics: Iso, here: Iso): boolean =>
  Date.parse(clinics) > toClinicTime(Date.parse(here)) - CLOCK_MS;

/**
 * The clinic may have a record that waits here already, when its answer was lost or is on its way. Until this device knows the
 * new id, it recognises the record by its texts and its time.
 */
function isTwin<T extends Dated>(other: T, record: T, texts: (keyof T)[]): boolean {
  return (
    isPendingId(other.id) !== isPendingId(record.id) &&
    mayBeFrom(other.createdAt, record.createdAt) &&
    texts.every((name) => isSameText(String(other[name] ?? ""), String(record[name] ?? "")))
  );
}

export const addedFirst = <T extends Dated>(
  group: CopyGroup,
  record: T,
  texts: (keyof T)[],
): AnswerChange => ({
  group,
  meant: everyKey,
  change: (list) => withNew(list, record, "first", texts),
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
