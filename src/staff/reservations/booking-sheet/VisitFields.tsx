// Which day, how long, with whom and at which time.
import { useId } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import {
  dayOptions,
  fmtSlotDuration,
  providerRefusesService,
  SLOT_HORIZON_DAYS,
} from "../../../data/tables/booking-slots.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { AfterHoursPanel } from "../../staff-kit/slot-grid/AfterHoursPanel.tsx";
import { ChoiceField, optionsOf } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { SlotChoices } from "../../staff-kit/slot-grid/SlotChoices.tsx";
import { SlotTime, type SlotTimePart } from "../../staff-kit/slot-grid/SlotTime.tsx";
import { freeByHour } from "../../staff-kit/slot-grid/slot-rules.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./QuickAddSheet.module.css";
import type { QuickAdd } from "./use-quick-add.ts";

const COPY = {
  en: {
    intents: { new_patient: "New patient", follow_up: "Follow-up", new_category: "New category" },
    // `asked` is the length of the earlier booking and `now` the label of the length that is set.
    // With 50 asked and 45 set, the sentence names 50 and then whatever `fmtSlotDuration` makes of
    // 45.
    snapped: (asked: number, now: string) =>
      `A ${asked} min duration is not on the list — adjusted to ${now}.`,
    nextDay: "Show the next day",
    laterDay:
      "Only the next two weeks can be chosen here. For a later day, press “Follow-up” in the patient’s file.",
  },
  ar: {
    intents: { new_patient: "مريض جديد", follow_up: "متابعة", new_category: "فئة جديدة" },
    snapped: (asked: number, now: string) => `المدة المطلوبة ${asked} دقيقة غير متاحة — عُدِّلت إلى ${now}.`,
    nextDay: "عرض اليوم التالي",
    laterDay: "يمكنك هنا اختيار يوم خلال الأسبوعين القادمين فقط. ليوم أبعد اضغط «متابعة» في ملف المريض.",
  },
};

/**
 * `satisfies` keeps this complete: a new `SlotTimePart` without an entry here doesn't compile. The
 * value `quick-time` is also what `useQuickAdd` searches for when it moves the focus to a missing
 * time, so it has to stay equal to the one in `Fault`.
 */
const ROLES = {
  time: "quick-time",
  grid: "quick-slot-grid",
  closed: "quick-slot-closed",
  default: "quick-slot-source-default",
  legend: "quick-requested-legend",
  manual: "quick-manual",
  hour: "quick-hour",
  "manual-toggle": "quick-manual-toggle",
} satisfies Record<SlotTimePart, string>;

/**
 * The service isn't part of the form. Here it only narrows the list of dentists.
 */
type VisitFieldsProps = { quickAdd: QuickAdd; serviceId: Id | null | undefined };

/**
 * Keeps no state of its own: what is shown comes from `useQuickAdd`, and each edit goes back
 * there. `change` replaces fields of the form, while `changeSlot` merges into `slot` and forgets
 * `minutesAsked` once a length is chosen, which takes the hint about the adjusted length away.
 */
export function VisitFields({ quickAdd, serviceId }: VisitFieldsProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { form, change, changeSlot, offer, zone, today } = quickAdd;
  const { slot } = form;
  // Ties the notice about a later day to the day field for screen readers. The field refers to it
  // only while the notice is rendered.
  const laterDayId = useId();
  // The day field works with offsets from today, but the form keeps a day key. The select hands
  // back text, hence `Number`: choosing "3" on 2026-03-09 stores 2026-03-12.
  const { dayOffset, schedule, outside } = offer;

  // Empty as long as there is no grid, so the filter below has no provider to look up.
  const providers = schedule.grid?.providers ?? [];
  // The dentist already chosen stays in the list even when they refuse the service. Otherwise the
  // field would hold a value that none of its options has. As soon as anybody is left out, the
  // hint about the service appears.
  const clinicians = offer.clinicians.filter(
    ({ id }) => id === offer.clinicianId || !providerRefusesService(providers, id, serviceId),
  );

  // A schedule that is loading or has no grid doesn't count as full, as nothing is known about its
  // hours. A full day offers the next one, but only inside the horizon: were that 14 days, offset
  // 12 would still have the button and offset 13 would not.
  const isFull =
    !schedule.isLoading && schedule.grid !== null && freeByHour(schedule.grid.hours).length === 0;
  // A time from the after-hours panel goes through `offer.pick` with true, which marks it as
  // outside the usual hours. `book` passes the same mark on when it fixes a proposed time.
  return (
    <section className={styles.part}>
      {quickAdd.isDayTooFar && (
        <p id={laterDayId} className={styles.notice}>
          {copy.laterDay}
        </p>
      )}
      <div className={styles.choices}>
        <ChoiceField
          label={t.day}
          value={dayOffset}
          onChange={(days) => change({ day: addDays(today, Number(days)) })}
          aria-describedby={quickAdd.isDayTooFar ? laterDayId : undefined}
          data-role="quick-day"
        >
          {optionsOf(dayOptions(isAr, zone))}
        </ChoiceField>
        <SlotChoices
          {...{ slot, offer, clinicians }}
          onChange={changeSlot}
          mark={(part) => ({ "data-role": `quick-${part}` })}
        />
        <ChoiceField
          label={t.intent}
          value={form.visitIntent}
          onChange={(intent) => change({ visitIntent: intent as Reservation["visitIntent"] })}
          data-role="quick-intent"
        >
          {Object.entries(copy.intents).map(([intent, name]) => (
            <option key={intent} value={intent}>
              {name}
            </option>
          ))}
        </ChoiceField>
      </div>
      {form.minutesAsked !== null && (
        <p className={styles.hint} data-role="quick-duration-clamped">
          {copy.snapped(form.minutesAsked, fmtSlotDuration(slot.minutes, isAr))}
        </p>
      )}
      {clinicians.length < offer.clinicians.length && (
        <p className={styles.hint} data-role="quick-service-narrowed">
          {t.rbServiceNarrowed}
        </p>
      )}
      <SlotTime
        {...{ slot, offer }}
        onChange={changeSlot}
        mayOverbook
        mark={(part) => ({
          "data-role": ROLES[part],
          ...(part === "grid" && { "data-slot-source": schedule.grid?.source ?? undefined }),
        })}
        quarterMark="data-quarter"
        minuteMark="data-quarter-manual"
      >
        {isFull && dayOffset + 1 < SLOT_HORIZON_DAYS && (
          <button
            type="button"
            data-btn="back"
            className={styles.nextDay}
            onClick={() => change({ day: addDays(form.day, 1) })}
          >
            {copy.nextDay}
          </button>
        )}
        <AfterHoursPanel
          isOpen={slot.isOutsideOpen ?? false}
          onToggle={() => changeSlot({ isOutsideOpen: !slot.isOutsideOpen })}
          slots={outside}
          picked={offer.wanted.time}
          onPick={(time) => changeSlot(offer.pick(time, true))}
          quarterMark="data-outside-quarter"
          mark={(part) => ({ "data-role": `quick-outside-${part}` })}
        />
      </SlotTime>
    </section>
  );
}
