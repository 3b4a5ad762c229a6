// Offers the times outside the booking hours, for walk-ins. It is folded until somebody opens it.

import { useEffect, useRef } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { intoView } from "../../../kit/into-view.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./AfterHoursPanel.module.css";
import { SlotGrid } from "./SlotGrid.tsx";
import { ReadAgain } from "./SlotNotes.tsx";
import type { SlotRead } from "./use-slot-grid.ts";

/**
 * The parent holds the open state: a press on the toggle calls `onToggle`, and `isOpen` comes back
 * as a prop. While open, the panel shows the state of `slots`: loading, a read without a grid, a
 * grid without hours, or the times. What the parent passes for picking goes on unchanged to
 * `SlotGrid`. The press also sets a ref, which the effect uses up once to bring the panel into
 * view.
 */
const COPY = {
  ar: {
    title: "خارج ساعات الدوام",
    note: "أوقات خارج نافذة الحجز — للمراجعين بدون موعد. الأوقات المحجوزة تبقى محجوزة.",
    unread: "تعذّرت قراءة الأوقات خارج الدوام — أعد المحاولة.",
    none: "لا توجد أوقات خارج الدوام تتّسع لهذه المدة في هذا اليوم.",
  },
  en: {
    title: "Outside working hours",
    note: "Times outside the booking window — for walk-ins. Taken times stay taken.",
    unread: "Could not read the after-hours times — try again.",
    none: "No after-hours start fits this duration on this day.",
  },
};

type AfterHoursPanelProps = {
  isOpen: boolean;
  onToggle: () => void;
  /** Read with `outside: true`, and only while the panel is open. */
  slots: SlotRead;
  /** "21:15", or empty. */
  picked: string;
  onPick: (time: string) => void;
  quarterMark: `data-${string}`;
  /** Gives the attributes of each part. */
  mark: (part: "toggle" | "panel" | "unreachable" | "empty" | "grid") => Marks;
};

export function AfterHoursPanel({ isOpen, onToggle, slots, mark, ...pick }: AfterHoursPanelProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const frame = useRef<HTMLDivElement>(null);
  // Set by the press alone, so a panel that is already open when it is first shown doesn't move
  // the page.
  const isJustOpened = useRef(false);

  // On a phone the times would open below the screen.
  useEffect(() => {
    // While the times load, the flag stays set and the effect runs again when `isLoading` changes.
    // It is cleared before the scroll, so a later read of other times leaves the page where it is.
    if (!isOpen || slots.isLoading || !isJustOpened.current) return;
    isJustOpened.current = false;
    intoView(frame.current);
  }, [isOpen, slots.isLoading]);

  function content() {
    // Asked before the grid: a read that is still under way and has no grid yet would otherwise
    // show as failed.
    if (slots.isLoading) return <p role="status">{t.rbSlotsLoading}</p>;
    if (!slots.grid)
      return (
        <ReadAgain slots={slots} {...mark("unreachable")}>
          {copy.unread}
        </ReadAgain>
      );
    if (!slots.grid.hours.length) return <p {...mark("empty")}>{copy.none}</p>;
    return <SlotGrid hours={slots.grid.hours} {...pick} {...mark("grid")} />;
  }

  return (
    <div ref={frame} className={styles.afterHours}>
      <button
        type="button"
        className={styles.toggle}
        data-btn="disclosure"
        aria-expanded={isOpen}
        onClick={() => {
          // `isOpen` is still the value from before the press. A press that closes the panel
          // therefore sets false, which also drops a scroll that was waiting for the times.
          isJustOpened.current = !isOpen;
          onToggle();
        }}
        {...mark("toggle")}
      >
        {copy.title}
        <Icon name="fold" />
      </button>
      {isOpen && (
        <div className={styles.panel} {...mark("panel")}>
          <p>{copy.note}</p>
          {content()}
        </div>
      )}
    </div>
  );
}
