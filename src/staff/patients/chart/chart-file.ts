// Who the patient is: what the list has just shown, then this device's copy, then the clinic's answer.
import { useEffect, useState } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { isOfflineReadFailure } from "../../../data/offline/reads/read-signals.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { isGone } from "../../../data/requests/request-errors.ts";
import { useKept } from "../../workspace/use-kept.ts";
import { putPreview, takePreview } from "../list-cache.ts";
import type { ChartRecords } from "./chart-records.ts";

/**
 * `missing`: the clinic has no such patient. `unsent`: the patient was added on another device, which has not sent the
 * file yet.
 */
export type FileFailure = "missing" | "unsent" | "failed";

/** For what stands above the sections. The sections read `ChartRecords`, which say when a record isn't there yet. */
export function useChartFile(patientId: Id, { patient, baseline }: ChartRecords) {
  const kept = useKept(() => takePreview(patientId));
  const [preview, setPreview] = useState(kept);
  const { last, failure } = patient;

  useEffect(() => {
    if (patient.value && baseline.value) putPreview(patient.value, baseline.value);
  }, [patient.value, baseline.value]);

  return {
    // `last` is this patient too: the id only changes from the device's to the clinic's.
    patient: last ?? preview?.patient ?? null,
    baseline: baseline.last ?? preview?.baseline ?? null,
    /**
     * Once the patient has been read, a later failure takes nothing from the screen, unless the clinic no longer has them:
     * after a restore, the owner's other devices still have copies from before it.
     */
    failure: failure && (last === undefined || isGone(failure)) ? failureOf(failure, patientId) : null,
    /** Shows what the clinic has saved of the patient, also before they are read. */
    changePatient(update: (patient: Patient) => Patient) {
      setPreview((known) => known && { ...known, patient: update(known.patient) });
      patient.change(update);
    },
    retry() {
      patient.retry();
      baseline.retry();
    },
  };
}

function failureOf(error: unknown, patientId: Id): FileFailure {
  if (isGone(error)) return "missing";
  return isPendingId(patientId) && isOfflineReadFailure(error) ? "unsent" : "failed";
}
