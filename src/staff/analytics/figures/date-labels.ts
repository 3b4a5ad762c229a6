// The months and days of the revenue chart as people read them. A key that is no date is shown as it is.
import { ARABIC_DATES } from "../../../data/tables/date-formats.ts";
import type { Lang } from "../../../shell/boot/language.ts";

const formats = (options: Intl.DateTimeFormatOptions) => ({
  ar: new Intl.DateTimeFormat(ARABIC_DATES, options),
  en: new Intl.DateTimeFormat("en", options),
});
const MONTH = formats({ month: "short" });
const DAY = formats({ day: "numeric", month: "short" });
const DAY_OF_YEAR = formats({ day: "numeric", month: "short", year: "numeric" });

const numbersIn = (key: string) => key.split("-").map(Number);

/** "2025-03" is "Mar". */
export function monthLabel(lang: Lang, key: string): string {
  const [year, month] = numbersIn(key);
  return year && month ? MONTH[lang].format(new Date(year, month - 1, 15)) : key;
}

/** "2025-03-09" is "Mar 9", or "Mar 9, 2025". */
export function dayLabel(lang: Lang, key: string, withYear = false): string {
  const [year, month, day] = numbersIn(key);
  const format = withYear ? DAY_OF_YEAR : DAY;
  return year && month && day ? format[lang].format(new Date(year, month - 1, day)) : key;
}

/** Whether a month, or the month of a day, has its name from another year in the same chart. */
export const needsYear = (key: string, shown: { key: string }[]): boolean =>
  shown.some(
    (other) => other.key.slice(5, 7) === key.slice(5, 7) && other.key.slice(0, 4) !== key.slice(0, 4),
  );
