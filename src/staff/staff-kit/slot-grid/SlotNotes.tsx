// The notes beside and below the slot grid. They read the same wherever staff book.
import { type ReactNode, useState } from "react";
import type { StaffSlotGrid } from "../../../data/records/bookings.ts";
import type { DayKey, Id, Iso } from "../../../data/records/session.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import type { Marks } from "../../../kit/marks.ts";
import { rest } from "../../../kit/moved-rows.ts";
import { useVisibleInterval } from "../../../kit/use-visible-interval.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./SlotNotes.module.css";
import { hasRequested } from "./slot-rules.ts";
import type { Clinicians } from "./use-clinicians.ts";
import { type SlotRead, useIsWeekdayClosed } from "./use-slot-grid.ts";

const COPY = {
  en: {
    defaultHours:
      "This clinic publishes no booking hours — the times shown come from a default 09:00–21:00 window.",
    todayOver: "No more available times left today",
    closedWeekday: "The booking hours are closed on this weekday.",
    passed: "This time has already passed.",
    requested: "A dot marks a pending website request — the time is still bookable",
    dentistsUnread: "Could not read the list of dentists — try again.",
  },
  ar: {
    defaultHours: "هذه العيادة لم تنشر أوقات حجز — الأوقات المعروضة من نافذة افتراضية ٩:٠٠ حتى ٢١:٠٠.",
    todayOver: "لا توجد أوقات متاحة متبقية اليوم",
    closedWeekday: "هذا اليوم من الأسبوع مغلق في أوقات الحجز.",
    passed: "مضى هذا الوقت.",
    requested: "نقطة = طلب حجز من الموقع بانتظار الموافقة (الوقت ما زال متاحاً)",
    dentistsUnread: "تعذّرت قراءة قائمة الأطباء — أعد المحاولة.",
  },
};

/** What `ReadAgain` says of the schedule itself. */
export const SCHEDULE_UNREAD = {
  en: "Could not read the clinic schedule — try again.",
  ar: "تعذّرت قراءة جدول العيادة — أعد المحاولة.",
};

/** Beside the word "Time": says that the schedule is loading, or that it is one dentist's. */
export function ScheduleState({ slots }: { slots: SlotRead }) {
  const { t } = useStaff();
  const isDoctors = slots.grid?.teamFilter === "doctor";
  return (
    <span role="status" className={styles.note}>
      {slots.isLoading ? t.rbSlotsLoading : isDoctors && t.rbPerDoctor}
    </span>
  );
}

/** For a day on which the clinic offers no times at all. */
export function ClosedNote({ isTodayOver, ...marks }: Marks & { isTodayOver: boolean }) {
  const { lang, t } = useStaff();
  return <p {...marks}>{isTodayOver ? COPY[lang].todayOver : t.rbClosedDay}</p>;
}

type ClosedWeekdayProps = {
  day: DayKey;
  /** Empty or null for any dentist. */
  clinicianId: Id | null;
  className?: string;
};

/** Such a note comes late and pushes away what is below it, where people would now press something else. */
function restBelow(note: HTMLElement | null): void {
  for (let part = note?.nextElementSibling; part; part = part.nextElementSibling) rest(part);
}

/** Where a time is picked by hand, and no schedule shows that the clinic or the dentist is closed on that weekday. */
export function ClosedWeekday({ day, clinicianId, className }: ClosedWeekdayProps) {
  const { lang } = useStaff();
  if (!useIsWeekdayClosed(day, clinicianId)) return null;
  return (
    <p ref={restBelow} role="status" className={className} data-closed-weekday="">
      {COPY[lang].closedWeekday}
    </p>
  );
}

const MINUTE_MS = 60_000;
/** Whoever is here already gets the quarter of an hour that has begun. */
const BEGUN_MS = 15 * MINUTE_MS;

/** For the time that a form would book. It may also pass while the form is open. */
export function PassedTime({ start, className }: { start: Iso; className?: string }) {
  const { lang } = useStaff();
  const [now, setNow] = useState(clinicNow);
  useVisibleInterval(() => setNow(clinicNow()), MINUTE_MS);
  if (now - Date.parse(start) <= BEGUN_MS) return null;
  return (
    <p ref={restBelow} role="status" className={className}>
      {COPY[lang].passed}
    </p>
  );
}

export function DefaultHoursNote({ slots, ...marks }: Marks & { slots: SlotRead }) {
  const { lang } = useStaff();
  if (slots.isLoading || slots.grid?.source !== "default" || !slots.grid.hours.length) return null;
  return (
    <p className={styles.note} {...marks}>
      {COPY[lang].defaultHours}
    </p>
  );
}

export function RequestedLegend({ grids, ...marks }: Marks & { grids: (StaffSlotGrid | null)[] }) {
  const { lang } = useStaff();
  if (!grids.some(hasRequested)) return null;
  return (
    <p className={`${styles.note} ${styles.legend}`} {...marks}>
      {COPY[lang].requested}
    </p>
  );
}

type ReadAgainProps = Marks & { slots: Pick<SlotRead, "readAgain">; children: ReactNode };

/** "Try again", as a sentence that can be pressed. */
export function ReadAgain({ slots, children, ...marks }: ReadAgainProps) {
  return (
    <button type="button" className={styles.again} onClick={slots.readAgain} {...marks}>
      {children}
    </button>
  );
}

/** Under a list of dentists from which some are missing, because they couldn't be read. */
export function DentistsUnread({ clinicians, team }: Clinicians) {
  const { lang } = useStaff();
  if (clinicians || team.failure === undefined) return null;
  return (
    <ReadAgain slots={{ readAgain: team.retry }} data-dentists-unread="">
      {COPY[lang].dentistsUnread}
    </ReadAgain>
  );
}
