// A grandson may have the name and the phone number of his grandfather. So wherever the clinic has found a booking's file by
// these, the screen says what tells the two apart.
import type { Reservation } from "../../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useFileSince } from "../patient-picker/use-tell-apart.ts";

export const ANOTHER_PERSON = { en: "Another person", ar: "الحجز لشخص آخر" };
export const OUT_OF_FILE = { en: "The booking is out of that file", ar: "لم يعد الحجز في ذلك الملف" };

/**
 * The function answers how old the patient of the found file is, or else since when it exists. Null where staff chose the file,
 * and once the patient is here.
 */
export function useFoundFile(): (booking: Reservation) => string | null {
  const { t } = useStaff();
  const sinceOf = useFileSince();
  return ({ patientId, status, foundFileAge, foundFileSince }) => {
    const isExpected = status === "booked" || status === "requested";
    if (!patientId || !foundFileSince || !isExpected) return null;
    return foundFileAge != null ? t.patientAge(foundFileAge) : sinceOf({ createdAt: foundFileSince });
  };
}
