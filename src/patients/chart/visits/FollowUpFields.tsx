// When and with whom a follow-up is booked.
import { durationOptions } from "../../../data/tables/booking-slots.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import { ChoiceField, optionsOf } from "../../../staff-kit/slot-grid/ChoiceField.tsx";
import { ManualTime } from "../../../staff-kit/slot-grid/ManualTime.tsx";
import { SlotGrid } from "../../../staff-kit/slot-grid/SlotGrid.tsx";
import {
  DefaultHoursNote,
  ReadAgain,
  RequestedLegend,
  SCHEDULE_UNREAD,
  ScheduleState,
} from "../../../staff-kit/slot-grid/SlotNotes.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./FollowUpFields.module.css";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";
import type { SlotOffer } from "./use-slot-offer.ts";

const COPY = {
  en: {
    noneFree: "No time of this length is free on this day. Choose another day, or pick a time manually.",
  },
  ar: { noneFree: "لا يوجد وقت متاح بهذه المدة في هذا اليوم. اختر يوماً آخر أو حدّد الوقت يدوياً." },
};

/**
 * The draft holds what has been chosen, newVisit changes it, and offer is what the schedule makes
 * of those choices.
 */
type FollowUpFieldsProps = { draft: NewVisitDraft; newVisit: NewVisit; offer: SlotOffer };

/**
 * Length and dentist of the follow-up. Both fields write to the draft through changeSlot and hold
 * nothing themselves. The dentist shown is offer.clinicianId rather than a value of the slot, and
 * the empty value stands for the shared pool.
 */
export function SlotChoices({ draft: { slot }, newVisit, offer }: FollowUpFieldsProps) {
  const { isAr, t, session } = useStaff();
  const { changeSlot } = newVisit;
  return (
    <>
      <ChoiceField
        label={t.slot}
        value={slot.minutes}
        onChange={(minutes) => changeSlot({ minutes: Number(minutes) })}
        data-visit-slot-minutes={`${slot.minutes}`}
      >
        {optionsOf(durationOptions(isAr))}
      </ChoiceField>
      <ChoiceField
        label={t.fuPickDoctor}
        value={offer.clinicianId}
        onChange={(clinicianId) => changeSlot({ clinicianId })}
        data-visit-clinician=""
      >
        {offer.clinicians.map((clinician) => (
          <option key={clinician.id} value={clinician.id}>
            {clinician.id === session.clinician.id && `${t.fuOnMe} — `}
            {staffLabel(clinician, isAr)}
          </option>
        ))}
        <option value="">{t.sharedPool}</option>
      </ChoiceField>
    </>
  );
}

/**
 * The time of the follow-up, either from the schedule's grid or set by hand. The two never show
 * together, and with a schedule that has no hours neither does. A press in the grid goes through
 * offer.pick before it reaches the draft, while a time set by hand is stored as byHand directly.
 */
export function SlotTime({ draft: { slot }, newVisit, offer }: FollowUpFieldsProps) {
  const { lang, t } = useStaff();
  const { changeSlot } = newVisit;
  // What is drawn follows isManual, but the toggle's label and action follow slot.byHand, the
  // person's own choice. When isBeyond is set, the toggle, the manual hint and the offer to read
  // the schedule again are all left out.
  const { schedule, isBeyond, isManual } = offer;
  // Until something is set by hand there is no hour, and the minute is 0. The same value is stored
  // when the person switches to manual.
  const byHand = slot.byHand ?? { hour: null, minute: 0 };
  // A grid that is null counts as one without hours.
  const isGridShown = !isManual && (schedule.grid?.hours.length ?? 0) > 0;

  // Says why the schedule offers no time. It stays silent while the schedule loads, since an empty
  // time means nothing yet, and in manual mode, where the schedule's offer isn't used.
  function note() {
    if (isManual || schedule.isLoading) return null;
    // Has to come before the check for a free time: a closed day would otherwise be explained as
    // one with no time of this length.
    if (schedule.grid?.source === "closed") return <p data-visit-schedule-closed="">{t.rbClosedDay}</p>;
    // When the time is empty because the picked one was taken, this text would be wrong, so
    // isTimeTaken suppresses it.
    return offer.time === "" && !offer.isTimeTaken && <p>{COPY[lang].noneFree}</p>;
  }

  function switchManual(): void {
    // Going back to the schedule drops the time set by hand. Someone who had 14:30 and presses the
    // button twice starts again with no hour and minute 0.
    changeSlot({ byHand: slot.byHand ? null : byHand });
    // Here slot is still the one from before the change, so a set byHand means that the person is
    // returning to the schedule. If reading it had failed, it is read again now, because there
    // would be no grid to return to.
    if (slot.byHand && schedule.hasFailed) schedule.readAgain();
  }

  return (
    <div className={styles.time} data-visit-schedule-time="">
      <div className={styles.head}>
        <strong>{t.time}</strong>
        {!isManual && <ScheduleState slots={schedule} />}
      </div>
      {isGridShown && (
        <SlotGrid
          hours={schedule.grid?.hours ?? []}
          isOutdated={schedule.isLoading}
          picked={offer.time}
          onPick={(time) => changeSlot(offer.pick(time))}
          quarterMark="data-visit-quarter"
          data-visit-slot-grid=""
        />
      )}
      {isManual && (
        <ManualTime
          value={byHand}
          onChange={(time) => changeSlot({ byHand: time })}
          grids={offer.grids}
          hourMark={{ "data-visit-hour": "" }}
          minuteMark="data-visit-minute"
          data-visit-manual=""
        />
      )}
      <div className={styles.notes}>
        {!isBeyond && schedule.hasFailed && <ReadAgain slots={schedule}>{SCHEDULE_UNREAD[lang]}</ReadAgain>}
        {isManual && !isBeyond && !schedule.hasFailed && <p>{t.rbManualHint}</p>}
        {note()}
        {isGridShown && (
          <>
            <DefaultHoursNote slots={schedule} data-visit-slot-source-default="" />
            <RequestedLegend grids={[schedule.grid]} data-visit-requested-legend="" />
          </>
        )}
      </div>
      <div className={styles.more}>
        {!isBeyond && (slot.byHand || !schedule.hasFailed) && (
          <button type="button" data-visit-manual-toggle="" onClick={switchManual}>
            {slot.byHand ? t.rbUseSchedule : t.rbPickManually}
          </button>
        )}
        {/* Without a dentist it is for all of them anyway. */}
        {offer.clinicianId !== "" && (
          <label title={t.fuSharedHint}>
            <input
              type="checkbox"
              checked={slot.isShared}
              data-visit-shared=""
              onChange={(event) => changeSlot({ isShared: event.target.checked })}
            />
            {t.fuSharedVisit}
          </label>
        )}
      </div>
    </div>
  );
}
