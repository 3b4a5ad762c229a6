// A time that is picked by hand, where the clinic's schedule offers none or not the right one.
import { hourOptions } from "../../../data/tables/booking-slots.ts";
import { isTaken } from "../../../staff-kit/slot-grid/slot-rules.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { VISIT_MINUTES } from "../constants.ts";
import styles from "./ManualTime.module.css";
import { isHourFull, timeByHand } from "./slot-offer.ts";
import type { SlotChoice } from "./use-new-visit.ts";
import type { SlotOffer } from "./use-slot-offer.ts";

const COPY = {
  en: { hour: "Hour", pickHour: "Pick the hour", full: " — full" },
  ar: { hour: "الساعة", pickHour: "اختر الساعة", full: " — محجوز" },
};

const FIRST_HOUR = 6;

/**
 * The time without the null that stands for "not set by hand". Its hour may still be null, until
 * one is picked.
 */
type Time = NonNullable<SlotChoice["byHand"]>;

type ManualTimeProps = { value: Time; onChange: (time: Time) => void; grids: SlotOffer["grids"] };

/**
 * Keeps no state: each change hands over the whole time with one part replaced, so picking an hour
 * leaves the minute as it was. While the hour is null the select shows its placeholder. That
 * option is disabled because Number would turn its empty value into hour 0.
 */
export function ManualTime({ value, onChange, grids }: ManualTimeProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { hour } = value;
  // Depends on the picked hour, so the disabled minutes change with it. One grid is enough: with
  // hour 9 and two grids, minute 30 is taken as soon as either has that time taken.
  const isMinuteTaken = (minute: number) => grids.some((grid) => isTaken(grid, timeByHand({ hour, minute })));
  return (
    <div className={styles.time} data-visit-manual="">
      <select
        data-field=""
        data-visit-hour=""
        aria-label={copy.hour}
        value={hour ?? ""}
        onChange={(event) => onChange({ ...value, hour: Number(event.target.value) })}
      >
        <option value="" disabled>
          {copy.pickHour}
        </option>
        {hourOptions(isAr, FIRST_HOUR).map(({ v, label }) => {
          // A full hour stays in the list, disabled and marked, so that people see why they can't
          // pick it.
          const isFull = isHourFull(grids, v);
          return (
            <option key={v} value={v} disabled={isFull}>
              {label}
              {isFull && copy.full}
            </option>
          );
        })}
      </select>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out in columns */}
      <div role="group" aria-label={t.time} className={styles.minutes} dir="ltr">
        {VISIT_MINUTES.map((minute) => {
          // Disabling only prevents a new press. A minute that was chosen earlier stays pressed
          // even if it is taken in the hour picked afterwards.
          const taken = isMinuteTaken(minute);
          return (
            <button
              key={minute}
              type="button"
              disabled={taken}
              aria-pressed={minute === value.minute}
              data-visit-minute={minute}
              data-taken={taken ? "1" : undefined}
              onClick={() => onChange({ ...value, minute })}
            >
              :{`${minute}`.padStart(2, "0")}
            </button>
          );
        })}
      </div>
    </div>
  );
}
