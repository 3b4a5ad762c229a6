import type { Patient } from "../../../data/records/patients.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";

/**
 * The patients' files with a phone number. Null until the clinic itself has answered: with an old copy somebody could get a
 * second file. `seen` are also those of the device's copy. Without a phone number there is nothing to look for.
 */
export function useFilesWithPhone(phone: string, isNeeded = true) {
  const key = phoneKey(phone);
  const { value, failure, signals, retry } = useClinicReadWhen(
    isNeeded && key !== null,
    "listPatients",
    phone,
  );
  const isKnown = key === null || (value !== undefined && !signals.servedFromCache);
  // The search also finds who has these digits within a longer number.
  const seen: Patient[] = (value ?? []).filter(({ mobilePhone }) => phoneKey(mobilePhone) === key);
  return {
    ...{ files: isKnown ? seen : null, seen },
    hasFailed: Boolean(failure) || signals.transportFailed,
    retry,
  };
}
