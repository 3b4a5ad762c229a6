import type { Patient } from "../../../data/records/patients.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import { keyOfRead, reloadAnswersTo, useClinicReadWhen } from "./use-read.ts";

/** Numbers are stored as they were typed, and twins may have theirs in two ways. So they are looked for in one. */
const searchOf = (phone: string): string => phoneKey(phone) ?? "";

/** Whoever else on the screen has this phone number learns of a new file. */
export const reloadFilesWithPhone = (phone: string): void =>
  reloadAnswersTo(keyOfRead("listPatients", searchOf(phone)));

/**
 * The patients' files with a phone number. Null until the clinic itself has answered: with an old copy somebody could get a
 * second file. `seen` has what the device's copy answers, too. Without a phone number there is nothing to look for.
 */
export function useFilesWithPhone(phone: string, isNeeded = true) {
  const key = phoneKey(phone);
  const { value, failure, signals, retry } = useClinicReadWhen(
    isNeeded && key !== null,
    "listPatients",
    searchOf(phone),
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
