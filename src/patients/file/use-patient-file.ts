// What is known of one patient: what the list has just shown of him, this device's copy, and what the clinic answers.
import { useEffect, useState } from "react";
import { isPendingId, READ_POLICY } from "../../data/offline/read-policy.ts";
import { isOfflineReadFailure } from "../../data/offline/reads/read-signals.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { useRevalidated } from "../../workspace/reads/use-revalidated.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { putPreview, takePreview } from "../list-cache.ts";
import { useKept } from "../use-kept.ts";

/**
 * `missing`: the clinic has no such patient. `unsent`: it does not know him yet, and nor does this device. `no sheet`:
 * only who he is could be read, as without a network of somebody whom this device knows from the list.
 */
export type FileFailure = "missing" | "unsent" | "failed" | "no sheet";

export function usePatientFile(patientId: Id) {
  const { db } = useStaff();
  const preview = useKept(() => takePreview(patientId));
  const [patient, setPatient] = useState<Patient | null>(preview?.patient ?? null);
  const [sheet, setSheet] = useState<Baseline | null>(preview?.baseline ?? null);
  /** Both have been read: a later failure takes nothing from the screen. */
  const [isRead, setRead] = useState(false);
  const [failure, setFailure] = useState<FileFailure | null>(null);
  const [tries, setTries] = useState(0);

  const patientKey = READ_POLICY.getPatient?.(patientId);
  const sheetKey = READ_POLICY.getBaseline?.(patientId);
  const read = useRevalidated(
    (key) => key === patientKey || key === sheetKey,
    (key, value) => (key === patientKey ? setPatient(value as Patient) : setSheet(value as Baseline)),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try reads again
  useEffect(() => {
    let isWanted = true;
    const load = async () => {
      const [patient, sheet] = read(() => [db.getPatient(patientId), db.getBaseline(patientId)] as const);
      try {
        // each is shown when it comes: a fresher value of the one may be told before the other is here
        await Promise.all([
          patient.then((value) => isWanted && setPatient(value)),
          sheet.then((value) => isWanted && setSheet(value)),
        ]);
        putPreview(await patient, await sheet);
        if (isWanted) setRead(true);
      } catch (error) {
        const isKnown = await patient.then(Boolean, () => false);
        if (isWanted) setFailure(isKnown ? "no sheet" : failureOf(error, patientId));
      }
    };
    void load();
    return () => {
      isWanted = false;
    };
  }, [db, patientId, read, tries]);

  const retry = () => {
    setFailure(null);
    setTries(tries + 1);
  };
  return { patient, sheet, failure: isRead ? null : failure, retry };
}

function failureOf(error: unknown, patientId: Id): FileFailure {
  if (statusOf(error) === 404) return "missing";
  return isPendingId(patientId) && isOfflineReadFailure(error) ? "unsent" : "failed";
}
