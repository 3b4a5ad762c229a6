// A time that is picked by hand, where the clinic's schedule offers none or not the right one.
import type { StaffSlotGrid } from "../../../data/records/bookings.ts";
import { hourOptions } from "../../../data/tables/booking-slots.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./ManualTime.module.css";
import { firstHour, type HandTime, isHourFull, isTaken, timeByHand } from "./slot-rules.ts";

const COPY = {
  en: { hour: "Hour", pickHour: "Pick the hour", full: " — full" },
  ar: { hour: "الساعة", pickHour: "اختر الساعة", full: " — محجوز" },
};

const MINUTES = [0, 15, 30, 45];

type ManualTimeProps = Marks & {
  value: HandTime;
  onChange: (time: HandTime) => void;
  /** The day for which it is picked. */
  isToday: boolean;
  /** The times that these schedules call taken can't be picked. */
  grids?: (StaffSlotGrid | null)[];
  hourMark: Marks;
  /** The attribute that carries a button's minute. */
  minuteMark: `data-${string}`;
};

export function ManualTime(props: ManualTimeProps) {
  const { value, onChange, isToday, grids = [], hourMark, minuteMark, ...marks } = props;
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { hour } = value;
  const first = firstHour(isToday, useClinicZone());
  const isMinuteTaken = (minute: number) => grids.some((grid) => isTaken(grid, timeByHand({ hour, minute })));
  return (
    <div className={styles.time} {...marks}>
      <select
        data-field=""
        {...hourMark}
        aria-label={copy.hour}
        value={hour ?? ""}
        onChange={(event) => onChange({ ...value, hour: Number(event.target.value) })}
      >
        <option value="" disabled>
          {copy.pickHour}
        </option>
        {/* An earlier one is offered only while it is the chosen one. */}
        {hourOptions(isAr, Math.min(first, hour ?? first)).map(({ v, label }) => {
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
      <div role="group" aria-label={t.resQuarter} className={styles.minutes} dir="ltr">
        {MINUTES.map((minute) => {
          const taken = isMinuteTaken(minute);
          return (
            <button
              key={minute}
              type="button"
              disabled={taken}
              aria-pressed={minute === value.minute}
              {...{ [minuteMark]: minute }}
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
