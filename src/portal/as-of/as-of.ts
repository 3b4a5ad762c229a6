// How old what the patient sees may be. An old time must not look confirmed.
import { clinicNow } from "../../data/requests/clinic-clock.ts";

/** `readAt`: when the clinic was asked, in milliseconds by its clock. `hasFailed`: it was asked again since, in vain. */
export type Known = { readAt: number; hasFailed: boolean };

const OLD_MS = 5 * 60_000;

/** The clinic may have changed it meanwhile. */
export const isOld = ({ readAt }: Known): boolean => clinicNow() - readAt > OLD_MS;
