// Anybody on the staff prepares what patients are shown, but showing a stored record to its patient, or hiding it
// again, is a dentist's decision.
import { Refusal } from "../../core/refusal.ts";
import { dentist, type Staff } from "./staff-access.ts";

/** `wanted` is the flag of the request, undefined when it names none. */
export function refuseSharing(who: Staff, isShared: boolean, wanted: boolean | undefined): void {
  if (wanted === undefined || wanted === isShared || dentist(who)) return;
  throw new Refusal(403, "forbidden", {
    messageAr: "فقط الطبيب أو صاحب العيادة يمكنه إظهار هذا للمريض أو إخفاؤه.",
    messageEn: "Only a dentist or the owner can show this to the patient or hide it.",
  });
}
