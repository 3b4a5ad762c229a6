// What the patient wrote to the clinic when they booked.
import type { Reservation } from "../../../data/records/bookings.ts";
import { patientWords } from "../../../data/tables/booking-reason.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import styles from "./PatientWords.module.css";

type PatientWordsProps = {
  booking: Pick<Reservation, "note" | "chiefComplaint" | "perhapsOf">;
  "data-role"?: string;
};

/**
 * Draws nothing where `patientWords` finds no words. A booking with `perhapsOf` gets the class
 * `whole` instead of `words`. Any `data-role` of the caller lands on the outer span, not on the
 * quotation.
 */
export function PatientWords({ booking, ...mark }: PatientWordsProps) {
  const words = patientWords(booking);
  return (
    words && (
      <span className={booking.perhapsOf ? styles.whole : styles.words} {...AUTO_DIR} {...mark}>
        <q>{words}</q>
      </span>
    )
  );
}
