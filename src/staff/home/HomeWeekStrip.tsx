// The next seven days and, below them, the chosen one: a summary of today, whose bookings are on the board, or the list
// of another day's bookings.
import { useId, useMemo } from "react";
import { listReadVerdict } from "../../data/offline/reads/list-read.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, StaffMember } from "../../data/records/session.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { countPill, emptyLine } from "../staff-kit/board/board-styles.ts";
import { boardException } from "../staff-kit/board/booking-state.ts";
import { byStart, dayKeyOf, dayLabel } from "../staff-kit/board/days.ts";
import { OtherFile } from "../staff-kit/board/OtherFile.tsx";
import { StatusChip } from "../staff-kit/board/StatusChip.tsx";
import { ListReadState } from "../workspace/reads/ListReadState.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { DayTabs, dayTabId } from "./DayTabs.tsx";
import { HomeRow } from "./HomeRow.tsx";
import styles from "./HomeWeekStrip.module.css";
import type { Knowledge } from "./home-board.ts";
import type { OpenProfile } from "./open-profile.ts";
import { weekDays } from "./week-days.ts";

type HomeWeekStripProps = {
  /**
   * A dependency of the memo for the tabs: if the parent passes a new function on each render, the
   * tabs are worked out anew each time.
   */
  isKnown: (day: DayKey) => boolean;
  /** Other days are on their way. */
  isComing: boolean;
  /** Of the chosen day, and why it is unknown. */
  ofDay: Knowledge;
  /**
   * Read only while `ofDay` is not "known". If it is null or undefined then, `true` takes its
   * place, so the verdict still receives a failure.
   */
  dayFailure: unknown;
  onRetry: () => void;
  /**
   * Not narrowed to the chosen day: the tabs need the whole list, and the panel filters it by
   * `selectedKey`.
   */
  reservations: Reservation[];
  staff: StaffMember[];
  /** The clinic's time zone. */
  tz: string;
  onOpenProfile: OpenProfile;
  /**
   * The parent holds the choice. This component only reports a press through `onSelectDay` and
   * shows whatever key comes back.
   */
  selectedKey: DayKey;
  onSelectDay: (day: DayKey) => void;
};

/**
 * Two readings of the same bookings: one for the tabs, one for the panel under them. The panel's
 * cases follow from the number of bookings, `ofDay` and whether the day is today. Bookings and the
 * read state can show together, because a day that isn't fully known may already have some
 * bookings in the list.
 */
export function HomeWeekStrip(props: HomeWeekStripProps) {
  const { reservations, staff, tz, onOpenProfile, selectedKey, onSelectDay } = props;
  const { isKnown, isComing, ofDay, dayFailure, onRetry } = props;
  const { isAr, t } = useStaff();
  const panelId = useId();
  // Worked out on each render in the clinic's time zone, not the device's. The first render after
  // the clinic's midnight therefore moves the tabs, and a chosen day that was "today" turns from
  // the summary into a list.
  const today = todayKeyInTz(tz);
  const isToday = selectedKey === today;
  // `isKnown` decides first. A day it refuses gets one shared word: "coming" while other days are
  // being read, otherwise "unknown". So a day without bookings can be told from a day that wasn't
  // read.
  const days = useMemo(() => {
    const unread = isComing ? "coming" : "unknown";
    return weekDays(reservations, tz, today, (day) => (isKnown(day) ? "known" : unread));
  }, [reservations, tz, today, isKnown, isComing]);
  // A booking belongs to the day on which it falls in the clinic's zone. One at 22:30 UTC on the
  // 3rd is listed under the 4th in a clinic at UTC+3, where it is 01:30.
  const bookings = useMemo(
    () => byStart(reservations.filter((booking) => dayKeyOf(booking, tz) === selectedKey)),
    [reservations, tz, selectedKey],
  );

  return (
    <section className={styles.card} data-role="home-calendar-preview">
      <DayTabs days={days} selectedKey={selectedKey} onSelectDay={onSelectDay} panelId={panelId} />
      <header className={styles.head} data-role="home-day-rows-head">
        <h2 className={styles.title}>{dayLabel(selectedKey, isAr)}</h2>
        {/* today's number stands in the summary */}
        {bookings.length > 0 && !isToday && <span style={countPill}>{bookings.length}</span>}
      </header>
      <div
        role="tabpanel"
        id={panelId}
        aria-labelledby={dayTabId(panelId, selectedKey)}
        className={styles.panel}
        data-role="home-day-rows"
      >
        {bookings.length === 0 && ofDay === "known" && <p style={emptyLine}>{t.noBookings}</p>}
        {ofDay !== "known" && (
          <ListReadState
            compact
            scope="home-day"
            verdict={listReadVerdict({ loaded: ofDay !== "coming", failure: dayFailure ?? true, count: 0 })}
            isAr={isAr}
            loadingText={t.skLoading}
            onRetry={onRetry}
          />
        )}
        {bookings.length > 0 && isToday && <TodaySummary bookings={bookings} tz={tz} />}
        {bookings.length > 0 && !isToday && (
          <ul className={styles.list}>
            {bookings.map((booking) => (
              <DayRow key={booking.id} {...{ booking, staff, tz, onOpenProfile }} />
            ))}
          </ul>
        )}
      </div>
    </section>
  );
}

/**
 * Gets only a list that isn't empty, already narrowed to today and put through `byStart`. The
 * total counts each booking, whatever its status.
 */
function TodaySummary({ bookings, tz }: { bookings: Reservation[]; tz: string }) {
  const { lang, isAr, t } = useStaff();
  // The clock is read once per render, and nothing here sets a timer, so the next booking changes
  // only when something else causes a render.
  const now = Date.now();
  const arrived = bookings.filter(({ status }) => isArrivedStatus(status)).length;
  // `find` stops at the first match, so the order of the list matters. With "booked" slots at
  // 10:00 and 11:00, the 10:00 one is next at 09:30 and at 10:00 sharp, the 11:00 one a minute
  // later. Without a match the line and the other-file mark are both left out.
  const next = bookings.find(({ status, slotStart }) => status === "booked" && Date.parse(slotStart) >= now);
  return (
    <div className={styles.summary} data-role="home-day-summary">
      <p className={styles.counts}>
        <strong>{t.homeDayTotal(bookings.length)}</strong>
        {arrived > 0 && (
          <span className={styles.arrived} data-role="home-day-summary-arrived">
            {t.homeDayArrived(arrived)}
          </span>
        )}
      </p>
      {next && (
        <p className={styles.next} data-role="home-day-summary-next">
          <span>{t.homeNextUp}</span>
          <bdi className={styles.time}>{fmtClock(lang, next.slotStart, tz)}</bdi>
          <strong {...AUTO_DIR}>{inLanguage(next.name, next.nameAr, isAr)}</strong>
        </p>
      )}
      {next && <OtherFile booking={next} />}
      <p className={styles.elsewhere}>{t.homeDetailInBoard}</p>
    </div>
  );
}

/**
 * Tied to the strip's own props, so a change of type there reaches the rows too.
 */
type DayRowProps = Pick<HomeWeekStripProps, "staff" | "tz" | "onOpenProfile"> & { booking: Reservation };

/** A booking of another day than today. */
function DayRow({ booking, tz, ...rest }: DayRowProps) {
  // `isToday` can be a fixed false below because the strip draws these rows only when the chosen
  // day is not today. `staff` and `onOpenProfile` pass through in `rest`.
  const { lang } = useStaff();
  return (
    <HomeRow
      {...rest}
      booking={booking}
      data-role="home-day-row"
      kind={boardException(booking, { isToday: false, now: Date.now() })}
      time={fmtClock(lang, booking.slotStart, tz)}
      chip={<StatusChip status={booking.status} />}
      secondarySize={11.5}
    />
  );
}
