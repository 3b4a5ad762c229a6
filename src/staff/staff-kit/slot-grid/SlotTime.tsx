// The time of a booking: picked from the clinic's schedule, or by hand.
import type { ReactNode } from "react";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ManualTime } from "./ManualTime.tsx";
import { SlotGrid, SlotGridSkeleton } from "./SlotGrid.tsx";
import {
  ClosedNote,
  DefaultHoursNote,
  ReadAgain,
  RequestedLegend,
  SCHEDULE_UNREAD,
  ScheduleState,
} from "./SlotNotes.tsx";
import styles from "./SlotTime.module.css";
import type { SlotChoice } from "./slot-offer.ts";
import type { SlotOffer } from "./use-slot-offer.ts";

/**
 * Both languages need the same keys, since the notes are read as COPY[lang].whoseTime and
 * COPY[lang].noneFree.
 */
const COPY = {
  en: {
    noneFree: "No time of this length is free on this day. Choose another day, or pick a time manually.",
    whoseTime: "Choose the dentist first.",
  },
  ar: {
    noneFree: "لا يوجد وقت متاح بهذه المدة في هذا اليوم. اختر يوماً آخر أو حدّد الوقت يدوياً.",
    whoseTime: "اختر الطبيب أولاً.",
  },
};

/**
 * Each name is handed to `mark`, which answers with the attributes for that part. Of these parts
 * only "time" is always drawn; the others depend on the mode and on what the schedule holds.
 */
export type SlotTimePart =
  "time" | "grid" | "closed" | "default" | "legend" | "manual" | "hour" | "manual-toggle";

type SlotTimeProps = {
  slot: SlotChoice;
  /**
   * Gets only the fields that change, so the caller has to merge them into the choice it holds.
   */
  onChange: (changes: Partial<SlotChoice>) => void;
  offer: SlotOffer;
  /** Also times that others have can be picked by hand. */
  mayOverbook?: boolean;
  /** Gives the attributes of each part. */
  mark: (part: SlotTimePart) => Marks;
  /** The attributes that carry a button's time, and its minute where the time is picked by hand. */
  quarterMark: `data-${string}`;
  minuteMark: `data-${string}`;
  /** Below the schedule. */
  children?: ReactNode;
  /** Beside the switch between schedule and hand. */
  beside?: ReactNode;
};

/**
 * Draws either the schedule's grid or the picker by hand, and keeps no state: what is shown comes
 * from `slot` and `offer`, and what is pressed goes out through `onChange`. With `mayOverbook` the
 * grid marks the wanted time even when it isn't the offered one, and the picker by hand gets no
 * schedules to compare with.
 */
export function SlotTime(props: SlotTimeProps) {
  const { slot, onChange, offer, mayOverbook = false, mark, children, beside } = props;
  const { lang, t } = useStaff();
  // `isManual` can be true while `slot.byHand` is null. Then the picker by hand is shown without
  // the switch, as there is no schedule to go back to.
  const { schedule, isBeyond, isManual } = offer;
  // The hour starts as null, for which `timeByHand` gives an empty time, so switching to the
  // picker doesn't choose a time yet.
  const byHand = slot.byHand ?? { hour: null, minute: 0 };
  // A grid that is being read again still counts, and is drawn as outdated. One without hours
  // doesn't, which leaves the place to the notes.
  const isGridShown = !isManual && (schedule.grid?.hours.length ?? 0) > 0;

  // Gives one note at most, so the order matters: a missing dentist comes before all else, also by
  // hand, and a closed day comes before a day with nothing free.
  function note() {
    if (offer.clinicianId === null && !schedule.isLoading) return <p>{COPY[lang].whoseTime}</p>;
    if (isManual || schedule.isLoading) return null;
    if (schedule.grid?.source === "closed")
      return <ClosedNote isTodayOver={offer.isTodayOver} {...mark("closed")} />;
    return offer.time === "" && !offer.isTimeTaken && <p>{COPY[lang].noneFree}</p>;
  }

  function switchManual(): void {
    // Null leads back to the schedule; the empty time by hand leads away from it.
    onChange({ byHand: slot.byHand ? null : byHand });
    // `slot` is still the one from before the change, so this is the way back to the schedule. If
    // that couldn't be read, it is asked for again.
    if (slot.byHand && schedule.hasFailed) schedule.readAgain();
  }

  return (
    <div className={styles.time} {...mark("time")}>
      <div className={styles.head}>
        <strong>{t.time}</strong>
        {!isManual && <ScheduleState slots={schedule} />}
      </div>
      {!isManual && schedule.isLoading && !schedule.grid && <SlotGridSkeleton />}
      {isGridShown && (
        <SlotGrid
          hours={schedule.grid?.hours ?? []}
          isOutdated={schedule.isLoading}
          picked={mayOverbook ? offer.wanted.time : offer.time}
          onPick={(time) => onChange(offer.pick(time))}
          quarterMark={props.quarterMark}
          {...mark("grid")}
        />
      )}
      {isManual && (
        <ManualTime
          value={byHand}
          onChange={(time) => onChange({ byHand: time })}
          isToday={offer.dayOffset === 0}
          grids={mayOverbook ? [] : offer.grids}
          hourMark={mark("hour")}
          minuteMark={props.minuteMark}
          {...mark("manual")}
        />
      )}
      <div className={styles.notes}>
        {!isBeyond && schedule.hasFailed && <ReadAgain slots={schedule}>{SCHEDULE_UNREAD[lang]}</ReadAgain>}
        {isManual && !isBeyond && !schedule.hasFailed && <p>{t.rbManualHint}</p>}
        {note()}
        {isGridShown && <DefaultHoursNote slots={schedule} {...mark("default")} />}
        {!isManual && <RequestedLegend grids={offer.grids} {...mark("legend")} />}
      </div>
      {!isManual && children}
      <div className={styles.more}>
        {!isBeyond && (slot.byHand || !isManual) && (
          <button type="button" onClick={switchManual} {...mark("manual-toggle")}>
            {slot.byHand ? t.rbUseSchedule : t.rbPickManually}
          </button>
        )}
        {beside}
      </div>
    </div>
  );
}
