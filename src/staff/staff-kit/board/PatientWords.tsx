// What the patient wrote to the clinic when they booked.
import type { Reservation } from "../../../data/records/bookings.ts";
import { patientWords } from "../../../data/tables/booking-reason.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import styles from "./PatientWords.module.css";

type PatientWordsProps = {
  booking: Reservation;
  /** In a list a long text is cut after two lines. */
  isWhole?: boolean;
  fontSize?: number;
  "data-role"?: string;
};

export function PatientWords({ booking, isWhole, fontSize, ...mark }: PatientWordsProps) {
  const words = patientWords(booking);
  return (
    words && (
      <span
        className={isWhole ? styles.words : styles.beginning}
        style={{ fontSize }}
        title={isWhole ? undefined : words}
        data-role="patient-words"
        {...AUTO_DIR}
        {...mark}
      >
        <q>{words}</q>
      </span>
    )
  );
}
