import type { DayKey } from "../../../data/records/session.ts";
import { addDays, addMonths, sameDayIn, weekdayIndex } from "../../../data/tables/day-keys.ts";

/** Where a key leads from this day in a calendar whose weeks are rows; undefined for keys that don't move. */
export function dayAfterKey(key: string, day: DayKey, isAr: boolean): DayKey | undefined {
  const onward = isAr ? -1 : 1;
  const place = weekdayIndex(day);
  const month = day.slice(0, 7);
  const steps: Record<string, () => DayKey> = {
    ArrowRight: () => addDays(day, onward),
    ArrowLeft: () => addDays(day, -onward),
    ArrowDown: () => addDays(day, 7),
    ArrowUp: () => addDays(day, -7),
    PageDown: () => sameDayIn(addMonths(month, 1), day),
    PageUp: () => sameDayIn(addMonths(month, -1), day),
    Home: () => addDays(day, -place),
    End: () => addDays(day, 6 - place),
  };
  return steps[key]?.();
}
