// All that a chart shows of one patient. Who they are and their history come first. Once the patient is known, the rest
// is read at once, also for cards that are not on the screen yet: without a network the device has the whole chart then.
import type { Id } from "../../../data/records/session.ts";
import { type AnyRead, useClinicRead, useClinicReadWhen } from "../../workspace/reads/use-read.ts";

export type ChartRecords = ReturnType<typeof useChartRecords>;

export function useChartRecords(patientId: Id) {
  const patient = useClinicRead("getPatient", patientId);
  const baseline = useClinicRead("getBaseline", patientId);
  const isNext = patient.value !== undefined && !baseline.isLoading;
  return {
    patient,
    baseline,
    visits: useClinicReadWhen(isNext, "getVisits", patientId),
    planSteps: useClinicReadWhen(isNext, "getPlanSteps", patientId),
    mx: useClinicReadWhen(isNext, "getMx", patientId),
    /** All bookings of the patient. */
    reservations: useClinicReadWhen(isNext, "listReservations", { patientId }),
    notes: useClinicReadWhen(isNext, "getAnnotations", patientId),
    sectionLabels: useClinicReadWhen(isNext, "listSectionLabels"),
    teeth: useClinicReadWhen(isNext, "getTeeth", patientId),
    toothNumbering: useClinicReadWhen(isNext, "getToothNumbering"),
    advice: useClinicReadWhen(isNext, "getAdvice", patientId),
    regimens: useClinicReadWhen(isNext, "getRegimens", patientId),
  };
}

/** It is known, or can't be read now. */
export const isSettled = ({ last, failure }: AnyRead): boolean => last !== undefined || failure !== undefined;

export const areSettled = (records: ChartRecords): boolean => Object.values(records).every(isSettled);

/** Those of which the chart shows this device's copy. */
export const copiesIn = (records: ChartRecords): AnyRead[] =>
  Object.values(records).filter(({ last, signals }) => last !== undefined && signals.servedFromCache);
