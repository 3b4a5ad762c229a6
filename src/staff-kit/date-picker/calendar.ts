// The date picker's arithmetic. Days ("2025-03-09") and months ("2025-03") are texts whose order is date order. Noon in
// UTC stands for a day, so that no time zone and no change of the clocks can turn it into another one.
import type { Lang } from "../../shell/boot/language.ts";

const DAY_KEY = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

export const isDayKey = (text: string): boolean => DAY_KEY.test(text);

/** 30 February becomes 2 March. */
function noonOf(day: string): Date {
  const [year = 0, month = 1, date = 1] = day.split("-").map(Number);
  return new Date(Date.UTC(year, month - 1, date, 12));
}

export function addDays(day: string, count: number): string {
  const noon = noonOf(day);
  noon.setUTCDate(noon.getUTCDate() + count);
  return noon.toISOString().slice(0, 10);
}

export function addMonths(month: string, count: number): string {
  const noon = noonOf(`${month}-01`);
  noon.setUTCMonth(noon.getUTCMonth() + count);
  return noon.toISOString().slice(0, 7);
}

/** The day with the same number in another month, or the last day of that month. */
export function sameDayIn(month: string, day: string): string {
  const last = addDays(`${addMonths(month, 1)}-01`, -1);
  const same = `${month}-${day.slice(8)}`;
  return same < last ? same : last;
}

/** The clinic's week starts on Saturday. */
export const daysFromSaturday = (day: string): number => (noonOf(day).getUTCDay() + 1) % 7;

/** Always six weeks, so that the calendar keeps its height. */
export function monthGrid(month: string): string[][] {
  const first = `${month}-01`;
  const start = addDays(first, -daysFromSaturday(first));
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, place) => addDays(start, 7 * week + place)),
  );
}

const LOCALES: Record<Lang, string> = { ar: "ar-IQ-u-nu-latn", en: "en-GB" };

/** To be called once: formats are slow to make, and a calendar names 42 days. */
export const formatsIn = (options: Intl.DateTimeFormatOptions): Record<Lang, Intl.DateTimeFormat> => ({
  ar: new Intl.DateTimeFormat(LOCALES.ar, { ...options, timeZone: "UTC" }),
  en: new Intl.DateTimeFormat(LOCALES.en, { ...options, timeZone: "UTC" }),
});
const DAY_FORMATS = formatsIn({ weekday: "short", day: "numeric", month: "short", year: "numeric" });
const MONTH_FORMATS = formatsIn({ month: "long", year: "numeric" });

/** Empty when the text is no day. */
export const dayLabel = (day: string, lang: Lang): string =>
  isDayKey(day) ? DAY_FORMATS[lang].format(noonOf(day)) : "";

export const monthLabel = (month: string, lang: Lang): string =>
  MONTH_FORMATS[lang].format(noonOf(`${month}-01`));
