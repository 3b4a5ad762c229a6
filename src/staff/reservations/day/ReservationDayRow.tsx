// One booking of the chosen day: when, who, with which doctor for what, and what staff do with it now.

import { memo } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { counted } from "../../../data/tables/counted.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { BookingWho } from "../../staff-kit/board/BookingWho.tsx";
import { exceptionRowEdge, rowBase } from "../../staff-kit/board/board-styles.ts";
import { type BoardException, exceptionVoidsSlot } from "../../staff-kit/board/booking-state.ts";
import { DoctorAndService } from "../../staff-kit/board/DoctorAndService.tsx";
import { dayKeyOf } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isUnreviewed } from "../book-lists.ts";
import { FoundFile } from "../FoundFile.tsx";
import { useRevealed } from "../use-revealed.ts";
import { BookingState } from "./BookingState.tsx";
import styles from "./ReservationDayRow.module.css";
import { RowActions } from "./RowActions.tsx";
import { RowFile } from "./RowFile.tsx";
import { SameTime } from "./SameTime.tsx";

const COPY = {
  en: {
    minutes: counted("en", { one: "{n} min", other: "{n} min" }),
    intents: { follow_up: "Follow-up", new_category: "New category", new_patient: "New patient" },
    returning: "Returning",
    toReview: "Awaiting review",
  },
  ar: {
    minutes: counted("ar", { one: "دقيقة", two: "دقيقتان", few: "{n} دقائق", other: "{n} دقيقة" }),
    intents: { follow_up: "متابعة", new_category: "فئة جديدة", new_patient: "مريض جديد" },
    returning: "مريض عائد",
    toReview: "بانتظار المراجعة",
  },
};

type ReservationDayRowProps = {
  booking: Reservation;
  exception: BoardException | null;
  /** It is dealt with above first. Once its time has come, the patient may be here. */
  isToReview: boolean;
  /** A change is on its way to the clinic. */
  isSaving: boolean;
  /** The arrival waits on this device, and the clinic will look for the file. */
  isWaiting: boolean;
  /** Somebody was led to this booking. */
  isRevealed: boolean;
  onRevealed: () => void;
};

/** Memoized: a press in one row draws no other, also where patients have one time. */
export const ReservationDayRow = memo(function ReservationDayRow(props: ReservationDayRowProps) {
  const { booking, exception, isToReview, isSaving, isWaiting, isRevealed, onRevealed } = props;
  const { lang, isAr, t } = useStaff();
  const { zone, staff, reveal } = useBoard();
  const copy = COPY[lang];
  const { id, status, patientId, clashes } = booking;
  const isVoid = exception !== null && exceptionVoidsSlot(exception);
  const hasNoFile = !patientId;
  const isHere = isArrivedStatus(status);

  // One that waits for review stands above too, where it is scrolled into view.
  const row = useRevealed<HTMLElement>(isRevealed && !isUnreviewed(booking), onRevealed);

  const chips = (
    <>
      {/* The button that says "Arrived" says enough. */}
      {status !== "arrived" && <BookingState status={status} exception={exception} />}
      {booking.channel === "website" && (
        <span className={styles.fromSite} data-role="res-from-website">
          {t.resFromWebsite}
        </span>
      )}
    </>
  );
  return (
    <article
      ref={row}
      // Says whose the buttons are.
      aria-label={inLanguage(booking.name, booking.nameAr, isAr)}
      className={styles.row}
      style={exception ? { ...rowBase, ...exceptionRowEdge } : rowBase}
      data-role="res-day-item"
      data-res-id={id}
      data-res-nochart={hasNoFile ? "1" : undefined}
      data-res-focus={isRevealed ? "1" : undefined}
    >
      <div className={styles.when} data-res-row-when="" data-res-void={isVoid ? "1" : "0"}>
        <bdi>{fmtClock(lang, booking.slotStart, zone)}</bdi>
        {booking.slotMinutes > 0 && <span>{copy.minutes(booking.slotMinutes)}</span>}
      </div>
      <div className={styles.what}>
        <BookingWho booking={booking} chips={chips}>
          <DoctorAndService booking={booking} staff={staff} scope="res" fontSize={12.5} />
        </BookingWho>
        {/* Not right above "Arrived": a hasty press beside that would let go of the file. */}
        <FoundFile booking={booking} />
        <p className={styles.facts}>
          {booking.mobilePhone && <bdi dir="ltr">{formatPhoneDisplay(booking.mobilePhone)}</bdi>}
          <span className={styles.onWide}>
            {copy.intents[booking.visitIntent] ?? copy.intents.new_patient}
          </span>
          {hasNoFile ? (
            <strong data-role="res-nochart-chip">{t.resNoChart}</strong>
          ) : (
            booking.visitIntent !== "new_patient" && <span className={styles.onWide}>{copy.returning}</span>
          )}
        </p>
        {clashes && !isVoid && <SameTime id={id} others={clashes} canMove={!isToReview} />}
      </div>
      {isToReview ? (
        <button
          type="button"
          data-btn="back"
          className={styles.toReview}
          onClick={() => reveal(id, dayKeyOf(booking, zone))}
          data-role="res-pending-hint"
        >
          {copy.toReview} <Icon name="upward" />
        </button>
      ) : (
        <RowActions booking={booking} />
      )}
      {/* Where the file is offered after the arrival, so that the buttons above don't move. */}
      {hasNoFile && status === "booked" && (
        <p className={styles.hint} data-role="res-nochart-hint">
          {t.resNoChartArrive}
        </p>
      )}
      {hasNoFile && isHere && !isWaiting && <RowFile booking={booking} isArriving={isSaving} />}
    </article>
  );
}, isSame);
