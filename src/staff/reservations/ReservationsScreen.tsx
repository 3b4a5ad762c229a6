// The reception's appointment book: requests and bookings from the web site, a calendar, and the list of the chosen day.
import { useMemo, useRef, useState } from "react";
import { deviceStorage } from "../../data/device-storage.ts";
import { restMovedRows } from "../../kit/moved-rows.ts";
import { SkeletonBlock } from "../../kit/skeletons/Skeletons.tsx";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useNamedStaff } from "../staff-kit/board/use-named-staff.ts";
import { ReadFailure } from "../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { useSame } from "../workspace/reads/use-same.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { type Board, BoardProvider, type Opened } from "./board.ts";
import { bookingsOfDay, countByDay } from "./book-lists.ts";
import { BookingCalendar } from "./calendar/BookingCalendar.tsx";
import { DayList } from "./day/DayList.tsx";
import { HeadButtons } from "./HeadButtons.tsx";
import { BookingRequests } from "./lanes/BookingRequests.tsx";
import { WebsiteReviews } from "./lanes/WebsiteReviews.tsx";
import { BookingMode } from "./mode/BookingMode.tsx";
import { CodeSearch } from "./mode/CodeSearch.tsx";
import { OpenedOverBook } from "./OpenedOverBook.tsx";
import styles from "./ReservationsScreen.module.css";
import { useBook } from "./use-book.ts";
import { useBookLinks } from "./use-book-links.ts";
import { ViewBar } from "./ViewBar.tsx";

/**
 * Holds "1" or "0". Only "0" puts the calendar above the day, so a device with nothing stored
 * starts with the two side by side.
 */
const SPLIT_KEY = "dc_res_compress";
/**
 * One list for all renders. A `[]` written in the component would be a new array each time, and
 * the memos below compare by reference.
 */
const NOBODY: never[] = [];

const COPY = {
  en: {
    requests: "The requests that wait for an answer couldn’t be read.",
    staff: "The dentists couldn’t be read, so bookings show without their names.",
  },
  ar: {
    requests: "تعذّرت قراءة الطلبات التي تنتظر الرد.",
    staff: "تعذّرت قراءة قائمة الأطباء، لذلك لا تظهر أسماؤهم في الحجوزات.",
  },
};

/**
 * `useBook` supplies the rows, and the calendar's counts, the day's list and both lanes are worked
 * out from them here. `board` carries the actions to the parts inside the provider: one of them
 * calls `open`, which sets `opened`, and `OpenedOverBook` is given that value. The check that
 * closes what was open sets state during render, and it ends because null fails its own condition.
 * It concerns only kinds with an `id`: a prescription carries its whole booking and stays open
 * when the row goes.
 */
export function ReservationsScreen() {
  const { t, lang } = useStaff();
  const { isWide } = usePhoneTier();
  const [opened, setOpened] = useState<Opened | null>(null);
  // `opened` has to be declared before this, as the book is told whether the booking sheet is
  // open.
  const book = useBook(opened?.what === "sheet");
  const { rows, zone, day, today, now, write, relist, reveal } = book;
  useBookLinks(book, setOpened);
  // A booking that has left the book closes what was open for it.
  if (opened && "id" in opened && !rows.some(({ id }) => id === opened.id)) setOpened(null);
  // The page doesn't wait for this read: `isFirstRead` asks only about the book. Until the staff
  // are known the list is empty and the bookings are shown all the same.
  const ofStaff = useClinicRead("getStaff");
  const present = useSame(ofStaff.value ?? NOBODY);
  const staff = useNamedStaff(present, rows);
  // Everything that calls `useBoard` renders again when this object changes, so a value that
  // changes often, such as `now` or `opened`, doesn't belong in it. `setOpened` is missing from
  // the dependencies because React keeps a state setter the same.
  const board = useMemo((): Board => {
    // Taken from `present` and not from `staff`, which is made with the rows as well and serves
    // for names.
    const clinicians = present.filter(({ role }) => role === "clinician");
    return { zone, staff, clinicians, write, relist, open: setOpened, close: () => setOpened(null), reveal };
  }, [zone, present, staff, write, relist, reveal]);

  // The days wait for the requests, which stand above them and would push them down under a finger.
  const isFirstRead = book.read.last === undefined && book.read.isLoading;
  // Counts all rows that were read, not those of the chosen day, so choosing another day doesn't
  // count again.
  const counts = useMemo(() => countByDay(rows, zone), [rows, zone]);
  const ofDay = useMemo(() => bookingsOfDay(rows, day, zone), [rows, day, zone]);
  // Both lanes get all rows, because what waits for an answer or a look may be for another day
  // than the chosen one.
  const lane = { rows, now, revealedId: book.revealedId, onRevealed: book.noteRevealed };

  // Given as a function, so that the storage is read on the first render only.
  const [isSplit, setSplit] = useState(() => deviceStorage.read(SPLIT_KEY) !== "0");
  // A narrow window stacks the page without touching the choice: `isSplit` stays true, and the
  // calendar is beside the day again once the window is wide.
  const isBeside = isSplit && isWide;
  const keepSplit = (next: boolean) => {
    setSplit(next);
    deviceStorage.write(SPLIT_KEY, next ? "1" : "0");
  };

  // When the last request is answered, or a booking leaves the day, the focus goes to the day that is shown.
  const dayHeading = useRef<HTMLHeadingElement>(null);
  // The ref goes to `DayList` as its `heading`, so there is nothing to focus while the first read
  // still shows the skeleton. The result is spread on the whole section, which takes in the lanes
  // as well as the day.
  const lostFocus = useLostFocus(dayHeading);

  // Drawn in one of two places, depending on `isBeside`. A change of place mounts it anew, so the
  // view and the month are kept in `book` and not inside it. The button for today is offered when
  // either the day or the month differs: with today chosen and `monthOffset` 1 it is there.
  const calendar = (
    <>
      <ViewBar
        view={book.view}
        onView={book.setView}
        isSplit={isSplit}
        onSplit={keepSplit}
        showToday={day === today && book.monthOffset === 0 ? null : () => book.showDay(today)}
      />
      <BookingCalendar
        {...{ counts, day, today }}
        isKnown={book.isKnown}
        isLoading={book.read.isLoading}
        onRetry={book.read.retry}
        view={book.view}
        monthOffset={book.monthOffset}
        onMonth={book.showMonth}
        onDay={book.chooseDay}
      />
    </>
  );

  const mode = (
    <BookingMode>
      <CodeSearch rows={rows} />
    </BookingMode>
  );

  // `OpenedOverBook` stands outside the choice between skeleton and book, so something can be open
  // over the page during the first read. The failure of the staff is told only while there is no
  // list at all; when a later read fails and the former value is still there, the names stay and
  // nothing is said.
  return (
    <BoardProvider value={board}>
      <section ref={restMovedRows} className={styles.screen} data-screen-label="Reservations" {...lostFocus}>
        <header className={styles.head}>
          <h2 className={styles.title}>{t.reservations}</h2>
          {isWide && <p>{t.resLede}</p>}
          <HeadButtons arrived={ofDay.filter(({ status }) => status === "arrived").length} />
        </header>
        {isFirstRead ? (
          <div role="status" aria-label={t.skLoading}>
            <SkeletonBlock h={320} r={20} />
          </div>
        ) : (
          <div className={styles.book} data-res-layout={isBeside ? "split" : "stacked"}>
            <div className={styles.lanes}>
              {isBeside && calendar}
              <ReadFailure reads={[book.waiting]} mark="data-res-requests">
                {COPY[lang].requests}
              </ReadFailure>
              {!ofStaff.value && (
                <ReadFailure reads={[ofStaff]} mark="data-res-staff">
                  {COPY[lang].staff}
                </ReadFailure>
              )}
              <BookingRequests {...lane} />
              <WebsiteReviews {...lane} />
              {isWide && mode}
            </div>
            <div className={styles.day}>
              {!isBeside && calendar}
              <DayList
                {...{ day, today, now }}
                bookings={ofDay}
                changing={book.changing}
                read={book.ofDay}
                revealedId={book.revealedId}
                onRevealed={book.noteRevealed}
                heading={dayHeading}
              />
            </div>
            {!isWide && mode}
          </div>
        )}
        <OpenedOverBook
          {...{ opened, rows, day, today }}
          read={book.ofDay}
          bookings={ofDay}
          onBooked={book.addBooked}
        />
      </section>
    </BoardProvider>
  );
}
