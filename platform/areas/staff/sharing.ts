// All staff may prepare what patients will see. Only a dentist decides to show a stored record to its patient, or to
// hide it again.
import { Refusal } from "../../core/refusal.ts";
import { dentist, type Staff } from "./staff-access.ts";

/** `wanted` is the flag in the request, undefined when it has none. */
export function refuseSharing(who: Staff, isShared: boolean, wanted: boolean | undefined): void {
  if (wanted === undefined || wanted === isShared || dentist(who)) return;
  throw new Refusal(403, "forbidden", {
    messageAr: "فقط الطبيب أو صاحب العيادة يمكنه إظهار هذا للمريض أو إخفاؤه.",
    messageEn: "Only a dentist or the owner can show this to the patient or hide it.",
  });
}
