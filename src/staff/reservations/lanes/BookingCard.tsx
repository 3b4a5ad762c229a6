// One booking from the web site: who, when and what, and below it what can be done.
import type { ReactNode } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { dayKeyInTz, todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { telHref } from "../../../kit/tel-href.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { rowSecondary } from "../../staff-kit/board/booking-state.ts";
import { dayKeyOf, dayLabel } from "../../staff-kit/board/days.ts";
import { OtherFile } from "../../staff-kit/board/OtherFile.tsx";
import { PatientWords } from "../../staff-kit/board/PatientWords.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isMovedByPatient } from "../book-lists.ts";
import { FoundFile } from "../FoundFile.tsx";
import { useRevealed } from "../use-revealed.ts";
import styles from "./BookingCard.module.css";
import type { CardPlace } from "./Lane.tsx";

/**
 * Draws the card that the lanes of website bookings share, from the time at the top down to
 * whatever the caller passes as children. The lane supplies the place of the card, the board
 * supplies the time zone and the staff, and the booking supplies the rest. Details that a booking
 * lacks leave out their own element, so a sparse booking gives a shorter card. The same conditions
 * also set the data attributes on the article, which therefore have to change together with what
 * is shown.
 */
const COPY = {
  en: { movedFrom: "The patient moved this visit. It was:" },
  ar: { movedFrom: "غيّر المريض هذا الموعد، وكان:" },
};

export type BookingCardProps = CardPlace & { booking: Reservation; onRevealed: () => void };

/**
 * What a particular kind of card adds to the shared props. These three stay together in `props`
 * below and are placed one by one, not spread over the article.
 */
type FrameProps = BookingCardProps & {
  "data-role": "res-request-item" | "res-pending-item";
  /** Beside the name. */
  chip?: ReactNode;
  /**
   * Comes last in the article, below all details.
   */
  children: ReactNode;
};

export function BookingCard({ booking, seat, isPastDue, isRevealed, onRevealed, ...props }: FrameProps) {
  const { isAr, lang, t } = useStaff();
  // Days and clock times are worked out in this zone and not in that of the device. With
  // Asia/Baghdad, a start at 22:00 UTC on 1 January reads as 01:00 on 2 January.
  const { zone, staff } = useBoard();
  const { id, status, slotStart, prevSlotStart, mobilePhone, bookingRef } = booking;
  const element = useRevealed<HTMLElement>(isRevealed, onRevealed);
  const { doctor, service } = rowSecondary(booking, staff, isAr, t, todayKeyInTz(zone));
  // `||` and not `??`, so that an empty name gets the substitute too. The result is also the label
  // of the article.
  const name = inLanguage(booking.name, booking.nameAr, isAr) || t.rbUnnamed;
  // Without a file the card says so, unless the booking is past due. The added words about
  // arriving need the status "booked": a request without a file shows only the first part.
  const hasFile = Boolean(booking.patientId);
  // React leaves out attributes that are undefined, so a flag such as `data-res-pastdue` is either
  // "1" or absent.
  return (
    <article
      ref={element}
      aria-label={name}
      className={styles.card}
      data-role={props["data-role"]}
      data-res-status={status}
      data-res-id={id}
      data-res-seq={seat}
      data-res-pastdue={isPastDue ? "1" : undefined}
      data-res-nochart={hasFile ? undefined : "1"}
      data-res-focus={isRevealed ? "1" : undefined}
    >
      <p className={styles.when}>
        <time dateTime={slotStart} data-role="res-pending-when">
          {dayLabel(dayKeyOf(booking, zone), isAr)} · <b>{fmtClock(lang, slotStart, zone)}</b>
        </time>
        {props.chip}
      </p>
      {prevSlotStart && isMovedByPatient(booking) && (
        <p className={styles.moved} data-role="res-moved-from">
          {COPY[lang].movedFrom}{" "}
          <time dateTime={prevSlotStart}>
            {dayLabel(dayKeyInTz(prevSlotStart, zone), isAr)} · {fmtClock(lang, prevSlotStart, zone)}
          </time>
        </p>
      )}
      <h4 className={styles.name}>
        {seat !== undefined && (
          <span className={styles.seat} data-role="res-member-seq">
            {seat}
          </span>
        )}
        <span {...AUTO_DIR}>{name}</span>
      </h4>
      <OtherFile booking={booking} />
      <FoundFile booking={booking} />
      <p className={styles.what}>
        {service && (
          <span data-role="res-pending-service" {...AUTO_DIR}>
            {service}
          </span>
        )}
        <span className={styles.doctor} {...AUTO_DIR}>
          {doctor}
        </span>
      </p>
      <PatientWords booking={booking} data-role="res-pending-note" />
      <p className={styles.contact}>
        {mobilePhone && (
          <a href={telHref(mobilePhone) ?? undefined} dir="ltr" data-role="res-pending-phone">
            {formatPhoneDisplay(mobilePhone)}
          </a>
        )}
        {bookingRef && (
          <code dir="ltr" data-role="res-pending-ref">
            {bookingRef}
          </code>
        )}
      </p>
      {!hasFile && !isPastDue && (
        <p className={styles.noFile} data-role="res-nochart">
          <b>{t.resNoChart}</b>
          {status === "booked" && <span> — {t.resNoChartArrive}</span>}
        </p>
      )}
      {props.children}
    </article>
  );
}
