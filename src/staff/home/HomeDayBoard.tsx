// Today's patients in three columns: coming up, arrived, finished. Of another day, whose bookings the week strip lists,
// it shows only the number.
import { type FocusEvent, type MouseEvent, useRef, useState } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, StaffMember } from "../../data/records/session.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { restDimmed, rowAt } from "../../kit/moved-rows.ts";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import { useLatePart } from "../../shell/boot/use-late-part.ts";
import { boardException } from "../staff-kit/board/booking-state.ts";
import { dayLabel } from "../staff-kit/board/days.ts";
import type { Bookings } from "../staff-kit/booking-file/use-link-file.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./HomeDayBoard.module.css";
import type { HomeFileProps } from "./HomeFile.tsx";
import { HomeList } from "./HomeList.tsx";
import { HomeRow } from "./HomeRow.tsx";
import type { HomeBoard, Knowledge } from "./home-board.ts";
import type { OpenProfile } from "./open-profile.ts";

type HomeDayBoardProps = {
  board: HomeBoard;
  ofDay: Knowledge;
  isToday: boolean;
  selectedKey: DayKey;
  staff: StaffMember[];
  /** The clinic's time zone. */
  tz: string;
  onOpenProfile: OpenProfile;
  onFinishVisit: (booking: Reservation) => void;
  /** Ids of the bookings that are being saved as finished. */
  finishing: ReadonlySet<string>;
  bookings: Bookings;
  /** Ids of the bookings whose arrival waits on this device. */
  arriving: ReadonlySet<string>;
};

export function HomeDayBoard(props: HomeDayBoardProps) {
  const { board, isToday, selectedKey, staff, tz, onOpenProfile, onFinishVisit, finishing } = props;
  const { bookings, arriving } = props;
  const isKnown = props.ofDay === "known";
  const { lang, isAr, t } = useStaff();
  const next = useRef<HTMLElement>(null);
  const lostFocus = useLostFocus(next);
  const ofArrived = {
    ...lostFocus,
    onFocus(event: FocusEvent): void {
      next.current = nextOf(event.target);
      lostFocus.onFocus(event);
    },
  };

  const columns = [
    { key: "coming", title: t.homeComingUp, bookings: board.comingUp, emptyText: t.homeNoUpcoming },
    { key: "arrived", title: t.m_arrived, bookings: board.arrived, emptyText: t.homeNoneArrived },
    { key: "completed", title: t.homeCompleted, bookings: board.completed, emptyText: t.homeNoneCompleted },
  ];

  const finishButton = (booking: Reservation) => {
    const isSaving = finishing.has(booking.id);
    return (
      <button
        type="button"
        className={styles.finish}
        title={t.homeFinishVisit}
        aria-label={t.homeFinishVisitOf(inLanguage(booking.name, booking.nameAr, isAr))}
        aria-busy={isSaving}
        disabled={isSaving}
        onClick={(press) => {
          onFinishVisit(booking);
          restNext(press);
        }}
        data-role="home-finish-visit"
        data-res-id={booking.id}
      >
        {t.homeFinishVisit}
      </button>
    );
  };

  const row = (booking: Reservation) => (
    <HomeRow
      key={booking.id}
      booking={booking}
      staff={staff}
      onOpenProfile={onOpenProfile}
      data-role="home-attn-row"
      kind={boardException(booking, { isToday: true, now: Date.now() })}
      time={fmtClock(lang, booking.slotStart, tz)}
      action={
        booking.status === "arrived" && (
          <>
            {finishButton(booking)}
            {!booking.patientId && !arriving.has(booking.id) && (
              <LateFile booking={booking} bookings={bookings} />
            )}
          </>
        )
      }
    />
  );

  return (
    <section className={styles.board} data-role="home-today-board">
      <p className={styles.scope} data-role="home-board-dayscope">
        {isToday ? t.homeTodayWord : dayLabel(selectedKey, isAr)}
      </p>
      {isToday ? (
        <div className={styles.columns} data-role="home-status-grid">
          {columns.map(({ key, ...column }) => (
            <section
              key={key}
              className={styles.column}
              data-role="home-status-col"
              data-col={key}
              {...(key === "arrived" && ofArrived)}
            >
              <HomeList
                {...column}
                isKnown={isKnown}
                row={row}
                rowsRole="home-board-rows"
                rowsClass={styles.rows}
              />
            </section>
          ))}
        </div>
      ) : (
        <div className={styles.summary} data-role="home-board-daysummary">
          <strong>{isKnown ? t.homeDayTotal(board.dayTotal) : t.skLoading}</strong>
          <span>{t.homeDetailInDayList}</span>
        </div>
      )}
    </section>
  );
}

/** Where somebody who works by keyboard goes on when this row has left its column. */
function nextOf(focused: Element): HTMLElement | null {
  const row = focused.closest("li");
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  return (neighbour as HTMLElement) ?? focused.closest("section")?.querySelector("h2") ?? null;
}

/** The row leaves its column. A slow second press must neither finish the next patient's visit nor take this one back. */
function restNext({ currentTarget, detail, clientX, clientY }: MouseEvent): void {
  const finished = currentTarget.closest("li");
  const column = currentTarget.closest("[data-role=home-board-rows]");
  const board = currentTarget.closest("[data-role=home-today-board]");
  requestAnimationFrame(() => {
    const rows = [...(board?.querySelectorAll("li") ?? [])].filter((row) => row !== finished);
    const next = rowAt({ detail, clientX, clientY }, rows);
    if (next) restDimmed(next);
    // The message with "Undo" must not come to lie there.
    for (const part of [column, ...rows]) part?.toggleAttribute("data-kept-clear", part === (next ?? column));
  });
}

const loadFile = async () => (await import("./HomeFile.tsx")).HomeFile;

/** Few patients are here without a file, so this code comes after the home's. */
function LateFile(props: HomeFileProps) {
  const [isMissing, noteMissing] = useState(false);
  // Once it can't be loaded at once, it is tried again by itself.
  const HomeFile = useLatePart(loadFile, !isMissing, () => noteMissing(true));
  return HomeFile && <HomeFile {...props} />;
}
