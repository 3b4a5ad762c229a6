// The times of one day, of which one is chosen.
import { Spinner } from "../../kit/Spinner.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { formatClockTime, formatDayLong } from "../portal-dates.ts";
import { choiceLook } from "./choice-look.ts";
import type { BookingDay, Slot } from "./free-times.ts";
import styles from "./TimeGrid.module.css";

const PICK = { en: "Pick", ar: "اختيار" };

type TimeGridProps = {
  isAr: boolean;
  t: PortalTexts;
  day: BookingDay;
  /**
   * Compared by identity, not by key or time: it has to be the very object that is in `day.slots`,
   * or no button shows as pressed.
   */
  chosen: Slot | undefined;
  /**
   * The day is handed back along with the slot, because chooseSlot in useFreeTimes takes the date
   * from the day and only the time from the slot.
   */
  onChoose: (day: BookingDay, slot: Slot) => void;
};

export function TimeGrid({ isAr, t, day, chosen, onChoose }: TimeGridProps) {
  // While a day is read again its old entry has no times, so the grid would be an empty group
  // without this.
  if (day.isReading) return <Spinner isAr={isAr} size={26} />;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.grid} role="group" aria-label={formatDayLong(day.dateKey, isAr)}>
      {day.slots.map((slot) => {
        const time = formatClockTime(slot.time, isAr);
        // Taken times stay in the grid, disabled and with the reason in their label, so a time
        // that is lost while the patient looks on doesn't make the others move up.
        return slot.taken ? (
          <button
            key={slot.key}
            type="button"
            disabled
            aria-disabled="true"
            aria-label={`${time} — ${t.slotTaken}`}
            className={styles.taken}
            style={choiceLook("free")}
          >
            {time}
          </button>
        ) : (
          <button
            key={slot.key}
            type="button"
            data-btn="ghost"
            aria-pressed={slot === chosen}
            aria-label={`${PICK[isAr ? "ar" : "en"]} ${time}`}
            style={choiceLook(slot === chosen ? "chosen" : "free")}
            onClick={() => onChoose(day, slot)}
          >
            {time}
          </button>
        );
      })}
    </div>
  );
}
