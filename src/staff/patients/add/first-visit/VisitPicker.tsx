// Day, length, time and dentist of a first visit.
import { dayOptions, durationOptions } from "../../../../data/tables/booking-slots.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { AfterHoursPanel } from "../../../staff-kit/slot-grid/AfterHoursPanel.tsx";
import { ChoiceField, optionsOf } from "../../../staff-kit/slot-grid/ChoiceField.tsx";
import { SlotGrid } from "../../../staff-kit/slot-grid/SlotGrid.tsx";
import {
  ClosedNote,
  DefaultHoursNote,
  DentistsUnread,
  ReadAgain,
  RequestedLegend,
  ScheduleState,
} from "../../../staff-kit/slot-grid/SlotNotes.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { HoursDoor } from "./HoursDoor.tsx";
import type { VisitForm } from "./use-first-visit.ts";
import styles from "./VisitPicker.module.css";
import { VISIT_FAULTS } from "./visit-faults.ts";

const COPY = {
  ar: {
    pickedOutside: "وقت خارج ساعات الدوام: ",
  },
  en: {
    pickedOutside: "After-hours time: ",
  },
};

/**
 * Holds no state of its own: each choice goes to the form through `change` or `chooseDay`, and
 * comes back as `choice`, the two schedules and `fault`. As `fault` is one value at a time, at
 * most one of the messages for "noPick", "noTimes" and "taken" is on the screen.
 */
export function VisitPicker({ form }: { form: VisitForm }) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { choice, change, zone, schedule, outside, fault } = form;
  const { picked, clinicianId } = choice;
  // Undefined while the dentists are unread. The empty list only spares the code below a check;
  // the select still looks at `form.dentists.clinicians` itself, to show a disabled "…" for an
  // unread list but not for one that was read and is empty.
  const { clinicians = [] } = form.dentists;
  // Two grids share one pick, so each is given the time only if the pick is its own. With 21:00
  // picked after hours, `pickedTime(true)` gives "21:00" and `pickedTime(false)` no time, so a
  // 21:00 in the clinic's schedule would not look picked.
  const pickedTime = (isOutside: boolean) => (picked?.isOutside === isOutside ? picked.time : "");
  // New booking hours can move a time from one list to the other, so both are read again, even
  // while the after-hours panel is closed.
  const readBoth = () => {
    schedule.readAgain();
    outside.readAgain();
  };

  // A grid that is there while its schedule loads is marked as outdated, but the note for a closed
  // day waits for the answer, or it could speak of the day chosen before. The legend counts the
  // after-hours grid only while its panel is open. A chosen dentist who isn't in the list gets an
  // option of their own: without it the select would have no entry for `clinicianId` and would
  // show another one, though the form still held that dentist. Select values are strings, hence
  // `Number` around day and minutes.
  return (
    <div className={styles.picker} data-add-visit-picker="">
      <div className={styles.fields}>
        <ChoiceField
          label={t.day}
          value={form.dayOffset}
          onChange={(day) => form.chooseDay(Number(day))}
          data-add-visit-day=""
        >
          {optionsOf(dayOptions(isAr, zone))}
        </ChoiceField>
        <ChoiceField
          label={t.slot}
          value={choice.minutes}
          onChange={(minutes) => change({ minutes: Number(minutes) })}
          data-testid="ap-duration"
          data-add-visit-duration=""
        >
          {optionsOf(durationOptions(isAr))}
        </ChoiceField>
      </div>

      <div className={styles.time} data-add-visit-time="">
        <strong>{t.time}</strong>
        <ScheduleState slots={schedule} />
        <HoursDoor onNewHours={readBoth} />
      </div>
      {fault === "noPick" && (
        <p className={styles.noPick} data-add-visit-no-pick="">
          {VISIT_FAULTS.noPick[lang]}
        </p>
      )}
      {schedule.grid && schedule.grid.hours.length > 0 && (
        <SlotGrid
          hours={schedule.grid.hours}
          isOutdated={schedule.isLoading}
          picked={pickedTime(false)}
          onPick={(time) => change({ picked: { time, isOutside: false } })}
          quarterMark="data-add-visit-quarter"
          data-testid="ap-slot-grid"
          data-add-visit-slot-grid=""
        />
      )}
      <div className={styles.notes}>
        {!schedule.isLoading && schedule.grid?.source === "closed" && (
          <ClosedNote isTodayOver={form.isTodayOver} data-add-visit-closed="" />
        )}
        <DefaultHoursNote slots={schedule} data-testid="ap-slot-source-default" />
        <RequestedLegend
          grids={[schedule.grid, choice.isOutsideOpen ? outside.grid : null]}
          data-testid="ap-requested-legend"
        />
        {schedule.hasFailed && (
          <ReadAgain slots={schedule} data-add-visit-unreachable="">
            {VISIT_FAULTS.unread[lang]}
          </ReadAgain>
        )}
        {fault === "noTimes" && <p data-add-visit-no-times="">{VISIT_FAULTS.noTimes[lang]}</p>}
      </div>

      <AfterHoursPanel
        isOpen={choice.isOutsideOpen}
        onToggle={() => change({ isOutsideOpen: !choice.isOutsideOpen })}
        slots={outside}
        picked={pickedTime(true)}
        onPick={(time) => change({ picked: { time, isOutside: true } })}
        quarterMark="data-add-visit-outside-quarter"
        mark={(part) => ({ "data-testid": `ap-outside-${part}` })}
      />
      {picked?.isOutside && (
        <p className={styles.pickedOutside} data-testid="ap-outside-picked">
          {copy.pickedOutside}
          <bdi>{picked.time}</bdi>
        </p>
      )}
      {fault === "taken" && (
        <p role="alert" className={styles.taken} data-add-visit-picked-taken="">
          {VISIT_FAULTS.taken[lang]}
        </p>
      )}
      <ChoiceField
        label={t.assignTo}
        isOptional
        value={clinicianId}
        onChange={(clinicianId) => change({ clinicianId })}
        below={<DentistsUnread {...form.dentists} />}
        data-add-visit-clinician=""
      >
        <option value="">{t.sharedPool}</option>
        {/* Who was chosen before stays, and an unread list isn't a short one. */}
        {clinicianId && !clinicians.some(({ id }) => id === clinicianId) ? (
          <option value={clinicianId}>…</option>
        ) : (
          !form.dentists.clinicians && <option disabled>…</option>
        )}
        {clinicians.map((clinician) => (
          <option key={clinician.id} value={clinician.id}>
            {inLanguage(clinician.fullName, clinician.fullNameAr, isAr)}
          </option>
        ))}
      </ChoiceField>
    </div>
  );
}
