// A patient of the day; a press opens the prescription.

import type { Reservation } from "../../../data/records/bookings.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { BookingWho } from "../../staff-kit/board/BookingWho.tsx";
import { rowBase } from "../../staff-kit/board/board-styles.ts";
import { boardException } from "../../staff-kit/board/booking-state.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { BookingState } from "../day/BookingState.tsx";
import styles from "./PrescriptionPickRow.module.css";

/**
 * Shown on rows whose booking has no patient. Such a row can still be pressed: the door then asks
 * for the file first.
 */
const COPY = { en: { noFile: "No chart" }, ar: { noFile: "بلا ملف" } };

type PrescriptionPickRowProps = { booking: Reservation; isToday: boolean };

/**
 * The row holds no state of its own. A press hands the whole booking to the board's `open`, which
 * is told to show the prescription.
 */
export function PrescriptionPickRow({ booking, isToday }: PrescriptionPickRowProps) {
  const { lang } = useStaff();
  // The time is shown in the zone that the board gives, not in that of the browser.
  const { zone, open } = useBoard();
  // Worked out at each render with the current time, so it changes only when the row renders
  // again.
  const exception = boardException(booking, { isToday, now: Date.now() });
  return (
    <button
      type="button"
      className={styles.row}
      style={rowBase}
      onClick={() => open({ what: "prescription", booking })}
      data-role="res-rx-pick"
      data-res-id={booking.id}
      data-res-status={booking.status}
    >
      <bdi className={styles.time}>{fmtClock(lang, booking.slotStart, zone)}</bdi>
      <BookingWho booking={booking} chips={<BookingState status={booking.status} exception={exception} />} />
      {!booking.patientId && <span className={styles.noFile}>{COPY[lang].noFile}</span>}
      <Icon name="onward" />
    </button>
  );
}
