// When a patient's visit begins, and what the portal says of one that the clinic canceled and of a request that had no answer in
// time. Staff read the same where they look at what the patient sees.
import type { PortalVisit } from "../records/portal.ts";
import { localInputToISO } from "./clinic-days.ts";

/** The clinic can't accept the request any more. */
export const UNANSWERED = {
  en: "The clinic didn’t answer in time",
  ar: "لم تردّ العيادة قبل الموعد المطلوب",
};

/** The clinic had confirmed the visit: its `kind` is "called_off". */
export const CALLED_OFF = { en: "Canceled by the clinic", ar: "ألغت العيادة الموعد" };

type Slot = Pick<PortalVisit, "dateKey" | "time">;

/**
 * In milliseconds. A visit begins by the clinic's clocks, wherever the phone is, and one without a time counts as one at noon.
 * Not a number when it can't be read.
 */
export const visitStart = ({ dateKey, time }: Slot, zone: string): number =>
  Date.parse(localInputToISO(`${dateKey}T${(time || "12:00").padStart(5, "0")}`, zone) ?? "");
