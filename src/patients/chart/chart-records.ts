// All that a chart shows of one patient. Who they are and their history come first. Once the patient is known, the rest
// is read at once, also for cards that are not on the screen yet: without a network the device has the whole chart then.
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Id } from "../../data/records/session.ts";
import {
  type AnyRead,
  keyOfRead,
  type Read,
  useClinicRead,
  useRead,
} from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export type ChartRecords = ReturnType<typeof useChartRecords>;

export function useChartRecords(patientId: Id) {
  const patient = useClinicRead("getPatient", patientId);
  const baseline = useClinicRead("getBaseline", patientId);
  const isNext = patient.value !== undefined && !baseline.isLoading;
  return {
    patient,
    baseline,
    visits: useNext(isNext, "getVisits", patientId),
    planSteps: useNext(isNext, "getPlanSteps", patientId),
    mx: useNext(isNext, "getMx", patientId),
    /** All bookings of the patient. */
    reservations: useNext(isNext, "listReservations", { patientId }),
    notes: useNext(isNext, "getAnnotations", patientId),
    sectionLabels: useNext(isNext, "listSectionLabels"),
    teeth: useNext(isNext, "getTeeth", patientId),
    toothNumbering: useNext(isNext, "getToothNumbering"),
    advice: useNext(isNext, "getAdvice", patientId),
    regimens: useNext(isNext, "getRegimens", patientId),
  };
}

/** It is known, or can't be read now. */
export const isSettled = ({ last, failure }: AnyRead): boolean => last !== undefined || failure !== undefined;

export const areSettled = (records: ChartRecords): boolean => Object.values(records).every(isSettled);

export const isFromDevice = (records: ChartRecords): boolean =>
  Object.values(records).some(({ last, signals }) => last !== undefined && signals.servedFromCache);

type Answer<Name extends keyof ClinicData> = Awaited<ReturnType<ClinicData[Name]>>;

/** Like `useClinicRead`, but reads only from when `isNext` is true. */
export function useNext<Name extends keyof ClinicData>(
  isNext: boolean,
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): Read<Answer<Name>> {
  const { db } = useStaff();
  const method = db[name] as (...args: Parameters<ClinicData[Name]>) => Promise<Answer<Name>>;
  return useRead(isNext ? keyOfRead(name, ...args) : null, () => method(...args));
}
