// What is known of one patient: what the list has just shown, this device's copy, and what the clinic answers.
import { useEffect } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { isOfflineReadFailure } from "../../data/offline/reads/read-signals.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { putPreview, takePreview } from "../list-cache.ts";
import { useKept } from "../use-kept.ts";

/**
 * `missing`: the clinic has no such patient. `unsent`: the patient was added on another device, which has not sent the
 * file yet. `no sheet`: only the history sheet could not be read, as happens without a network.
 */
export type FileFailure = "missing" | "unsent" | "failed" | "no sheet";

export function usePatientFile(patientId: Id) {
  const preview = useKept(() => takePreview(patientId));
  const patient = useClinicRead("getPatient", patientId);
  const sheet = useClinicRead("getBaseline", patientId);

  useEffect(() => {
    if (patient.value && sheet.value) putPreview(patient.value, sheet.value);
  }, [patient.value, sheet.value]);

  // `last` is this patient too: the id only changes from the device's to the clinic's.
  const isRead = patient.last !== undefined && sheet.last !== undefined;
  const sheetFailure = patient.value && sheet.failure ? "no sheet" : null;
  const failure = patient.failure ? failureOf(patient.failure, patientId) : sheetFailure;
  return {
    patient: patient.last ?? preview?.patient ?? null,
    sheet: sheet.last ?? preview?.baseline ?? null,
    /** Once both have been read, a later failure takes nothing from the screen. */
    failure: isRead ? null : failure,
    retry() {
      patient.retry();
      sheet.retry();
    },
  };
}

function failureOf(error: unknown, patientId: Id): FileFailure {
  if (statusOf(error) === 404) return "missing";
  return isPendingId(patientId) && isOfflineReadFailure(error) ? "unsent" : "failed";
}
