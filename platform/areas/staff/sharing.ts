// All staff may prepare what patients will see. Only a dentist decides to show a stored record to its patient, or to
// hide it again.
import type { Visible } from "../../../src/data/records/portal.ts";
import { Refusal } from "../../core/refusal.ts";
import { dentist, type Staff } from "./staff-access.ts";

/** `wanted` is the flag in the request, undefined when it has none. */
export function refuseSharing(who: Staff, isShared: boolean, wanted: boolean | undefined): void {
  if (wanted === undefined || wanted === isShared || dentist(who)) return;
  throw new Refusal(403, "forbidden", {
    messageAr: "فقط الطبيب أو مالك العيادة يمكنه إظهار هذا للمريض أو إخفاؤه.",
    messageEn: "Only a dentist or the owner can show this to the patient or hide it.",
  });
}

/** Leaves out what is hidden from the patient. The portal sends no list that can have hidden items without this. */
export const seenByPatient = <Item extends Visible>(all: Item[]): Omit<Item, "visible">[] =>
  all.filter(({ visible }) => visible).map(({ visible: _, ...item }) => item);
