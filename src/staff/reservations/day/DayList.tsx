// The bookings of the chosen day, with what staff do with each: arrived or not, prescription, edit.
import { type RefObject, useId, useMemo, useRef } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { countPill, sectionHead, sectionTitle } from "../../staff-kit/board/board-styles.ts";
import { boardException } from "../../staff-kit/board/booking-state.ts";
import { dayLabel } from "../../staff-kit/board/days.ts";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { useWaitingBookings } from "../../workspace/reads/use-waiting-bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { groupFamilyBookings, isUnreviewed } from "../book-lists.ts";
import styles from "./DayList.module.css";
import { DayReadState } from "./DayReadState.tsx";
import { useOpensAt } from "./next-in-view.ts";
import { ReservationDayRow } from "./ReservationDayRow.tsx";

type DayListProps = {
  day: DayKey;
  today: DayKey;
  /**
   * In milliseconds, to be compared with the parsed start of a booking.
   */
  now: number;
  /** The day's bookings by their time. */
  bookings: Reservation[];
  /** The ids of those that are being saved. */
  changing: ReadonlySet<Id>;
  /** Of this day, for what is said when it is empty. */
  read: AnyRead;
  /**
   * Null if nobody was led to a booking.
   */
  revealedId: string | null;
  onRevealed: () => void;
  /**
   * Lets the parent reach the heading. Its tabIndex of -1 means that code can focus it while the
   * Tab key passes it by.
   */
  heading?: RefObject<HTMLHeadingElement | null>;
};

/**
 * Splits the bookings into single rows and families, and draws both with the same row function, so
 * a booking behaves alike in either place. The state of the read is drawn below in any case, as it
 * may have something to say under rows too.
 */
export function DayList(props: DayListProps) {
  const { day, today, now, bookings, changing, read, revealedId, onRevealed, heading } = props;
  const { isAr, t } = useStaff();
  const { relist } = useBoard();
  // Arrivals that wait on this device. For these a row without a file doesn't offer to choose one.
  const waiting = useWaitingBookings("arrival", relist);
  const titleId = useId();
  const list = useRef<HTMLElement>(null);
  // Gets the section itself, as that is the box that scrolls.
  useOpensAt(list, { day, today, now, bookings });
  // Depends on the bookings alone, so a new now doesn't group them again.
  const entries = useMemo(() => groupFamilyBookings(bookings), [bookings]);
  // Works out from now and the sets what concerns one booking. Rows are memoized, so handing them
  // now itself would draw each of them whenever it changes. An unreviewed booking at 12:30 is to
  // be reviewed at 12:15 and still at 12:30 sharp; a moment later its row has the usual buttons.
  const row = (booking: Reservation) => (
    <ReservationDayRow
      key={booking.id}
      booking={booking}
      exception={boardException(booking, { isToday: day === today, now })}
      isToReview={isUnreviewed(booking) && Date.parse(booking.slotStart) >= now}
      isSaving={changing.has(booking.id)}
      isWaiting={waiting.has(booking.id)}
      isRevealed={booking.id === revealedId}
      onRevealed={onRevealed}
    />
  );
  return (
    <section ref={list} className={styles.card} aria-labelledby={titleId} data-role="res-day-list">
      <header className={styles.day} style={sectionHead}>
        <h2 id={titleId} ref={heading} tabIndex={-1}>
          {dayLabel(day, isAr)}
        </h2>
        {bookings.length > 0 && <span style={countPill}>{bookings.length}</span>}
      </header>
      {entries.map((entry) =>
        entry.kind === "single" ? (
          row(entry.item)
        ) : (
          <section
            key={entry.groupId}
            className={styles.family}
            aria-label={t.resFamily}
            data-role="res-day-group"
            data-group-id={entry.groupId}
          >
            <header style={sectionHead}>
              <h3 style={sectionTitle}>{t.resFamily}</h3>
              <span style={countPill} data-role="res-day-group-count">
                {entry.members.length}
              </span>
            </header>
            {entry.members.map(row)}
          </section>
        ),
      )}
      <DayReadState read={read} count={bookings.length} emptyText={t.noBookings} />
    </section>
  );
}
