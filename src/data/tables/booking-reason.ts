import type { Reservation } from "../records/bookings.ts";
import { inLanguage } from "./in-language.ts";

type Reason = Pick<Reservation, "chiefComplaint" | "serviceNameEn">;

/** What a patient comes for: what was typed, or the service that they chose online, in the reader's language. */
export const bookingReason = ({ chiefComplaint, serviceNameEn }: Reason, isAr: boolean): string =>
  inLanguage(serviceNameEn, chiefComplaint, isAr);

/** What they wrote when they booked, unless the reason says the same. */
export function patientWords({ note, chiefComplaint }: Pick<Reservation, "note" | "chiefComplaint">): string {
  const words = note?.trim() ?? "";
  return words === chiefComplaint?.trim() ? "" : words;
}
