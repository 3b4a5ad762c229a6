// How the date picker names days and months.
import { isDayKey, noonOf } from "../../data/tables/day-keys.ts";
import type { Lang } from "../../shell/boot/language.ts";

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
