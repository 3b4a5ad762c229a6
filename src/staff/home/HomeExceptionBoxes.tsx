// The selected day's canceled and rescheduled bookings, with the old time, when it was changed, and why.
import type { ReactNode } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { type BoardException, boardException } from "../staff-kit/board/booking-state.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./HomeExceptionBoxes.module.css";
import { HomeList } from "./HomeList.tsx";
import { HomeRow } from "./HomeRow.tsx";
import type { Knowledge } from "./home-board.ts";
import type { OpenProfile } from "./open-profile.ts";

type HomeExceptionBoxesProps = {
  canceled: Reservation[];
  postponed: Reservation[];
  /**
   * Speaks for the canceled box alone. The postponed one has its own state, so either can be
   * complete while the other isn't.
   */
  ofDay: Knowledge;
  /** Unknown: some of them couldn't be read. */
  ofPostponed: Knowledge;
  staff: StaffMember[];
  /** The clinic's time zone. */
  tz: string;
  onOpenProfile: OpenProfile;
};

/**
 * These are rendered as components, not called as functions, because they use hooks of their own.
 */
type Details = (props: { booking: Reservation; tz: string }) => ReactNode;

export function HomeExceptionBoxes(props: HomeExceptionBoxesProps) {
  const { canceled, postponed, ofDay, ofPostponed, staff, tz, onOpenProfile } = props;
  const { t } = useStaff();

  // Takes what is the same for a whole box and returns the function that draws one booking. The
  // kind comes from the booking itself where boardException finds one; "otherwise" stands in when
  // it gives null or undefined, so that a row here has a kind in any case.
  const rowOf = (otherwise: BoardException, Details: Details) => (booking: Reservation) => (
    <HomeRow
      key={booking.id}
      booking={booking}
      staff={staff}
      onOpenProfile={onOpenProfile}
      data-role="home-exception-row"
      kind={boardException(booking, { isToday: false, now: Date.now() }) ?? otherwise}
      details={
        <span className={styles.details}>
          <Details booking={booking} tz={tz} />
        </span>
      }
    />
  );
  // Apart from "box", each entry is passed on to HomeList as its props, so a field added here
  // reaches the list. While the postponed bookings are "coming", the box counts as not known but
  // has no notice; that appears once they are "unknown", and the rows that could be read are still
  // handed over beside it. Both detail components are defined further down, which works because
  // this runs at render, after the module has loaded.
  const boxes = [
    {
      box: "canceled",
      title: t.homeCanceledBox,
      bookings: canceled,
      row: rowOf("canceled", CanceledDetails),
      emptyText: t.homeNoCancellations,
      isKnown: ofDay === "known",
    },
    {
      box: "postponed",
      title: t.homePostponedBox,
      bookings: postponed,
      row: rowOf("rescheduled", PostponedDetails),
      emptyText: t.homeNoPostponements,
      isKnown: ofPostponed === "known",
      notice: ofPostponed === "unknown" && (
        <p
          role="status"
          className={styles.partial}
          data-role="home-partial-notice"
          data-box-partial="postponed"
        >
          {t.homePostponedPartial}
        </p>
      ),
    },
  ];

  // "box" is taken out first, as it serves as the key and as the mark on the section.
  return (
    <div className={styles.boxes} data-role="home-exception-grid">
      {boxes.map(({ box, ...list }) => (
        <section key={box} className={styles.box} data-role="home-exception-box" data-box={box}>
          <HomeList {...list} rowsRole="home-exception-rows" />
        </section>
      ))}
    </div>
  );
}

/**
 * The old time needs no date, as these are bookings of the selected day. The cancellation may have
 * been made on another day, so it is shown with its date; without a stamp a text says so. The
 * reason is typed by people in either language, and bdi keeps its direction from mixing up the
 * label before it.
 */
const CanceledDetails: Details = ({ booking: { slotStart, canceledAt, canceledReason }, tz }) => {
  const { lang, t } = useStaff();
  return (
    <>
      <s>{fmtClock(lang, slotStart, tz)}</s>
      {canceledAt ? (
        <span data-role="home-cancel-when">{t.homeCanceledAt(fmtDateTimeInTz(canceledAt, tz))}</span>
      ) : (
        <span>{t.homeNoStamp}</span>
      )}
      {canceledReason && (
        <span className={styles.reason} title={canceledReason} data-role="home-cancel-reason">
          {t.homeCancelReason}: <bdi {...AUTO_DIR}>{canceledReason}</bdi>
        </span>
      )}
    </>
  );
};

/**
 * Both times carry the date, since a booking can move to another day. If the old time is missing,
 * a text takes its place and the new time is still shown. A missing time of the change is just
 * left out.
 */
const PostponedDetails: Details = ({ booking: { slotStart, prevSlotStart, rescheduledAt }, tz }) => {
  const { t } = useStaff();
  return (
    <>
      {prevSlotStart ? (
        <s data-role="home-moved-from">{t.homeMovedFrom(fmtDateTimeInTz(prevSlotStart, tz))}</s>
      ) : (
        <span data-role="home-moved-from">{t.homeNoStamp}</span>
      )}
      <strong data-role="home-moved-to">{t.homeMovedTo(fmtDateTimeInTz(slotStart, tz))}</strong>
      {rescheduledAt && (
        <span data-role="home-moved-on">{t.homeMovedOn(fmtDateTimeInTz(rescheduledAt, tz))}</span>
      )}
    </>
  );
};
