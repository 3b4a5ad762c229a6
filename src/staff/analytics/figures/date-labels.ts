// The months and days of the revenue chart as people read them. A key that is no date is shown as it is.
import { ARABIC_DATES } from "../../../data/tables/date-formats.ts";
import type { Lang } from "../../../shell/boot/language.ts";

const formats = (options: Intl.DateTimeFormatOptions) => ({
  ar: new Intl.DateTimeFormat(ARABIC_DATES, options),
  en: new Intl.DateTimeFormat("en", options),
});
const MONTH = formats({ month: "short" });
const DAY = formats({ day: "numeric", month: "short" });

const numbersIn = (key: string) => key.split("-").map(Number);

/** "2025-03" is "Mar". */
export function monthLabel(lang: Lang, key: string): string {
  const [year, month] = numbersIn(key);
  return year && month ? MONTH[lang].format(new Date(year, month - 1, 15)) : key;
}

/** "2025-03-09" is "Mar 9". */
export function dayLabel(lang: Lang, key: string): string {
  const [year, month, day] = numbersIn(key);
  return year && month && day ? DAY[lang].format(new Date(year, month - 1, day)) : key;
}
