// What the patient wrote to the clinic when they booked.
import type { Reservation } from "../../../data/records/bookings.ts";
import { patientWords } from "../../../data/tables/booking-reason.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import styles from "./PatientWords.module.css";

type PatientWordsProps = { booking: Reservation; "data-role"?: string };

export function PatientWords({ booking, ...mark }: PatientWordsProps) {
  const words = patientWords(booking);
  return (
    words && (
      <span className={styles.words} {...AUTO_DIR} {...mark}>
        <q>{words}</q>
      </span>
    )
  );
}
