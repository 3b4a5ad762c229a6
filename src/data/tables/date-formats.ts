// Dates with the names of days and months in them. The digits are Latin in both languages.
import type { Lang } from "./in-language.ts";

/** Names the months يناير, فبراير … on all screens. With "ar-IQ-u-nu-latn" they are كانون الثاني, شباط … */
export const ARABIC_DATES = "ar-u-nu-latn";

/**
 * For days and months, which are given by their noon or midnight in UTC. To be called once: formats are slow to make,
 * and a calendar names 42 days.
 */
export const formatsIn = (options: Intl.DateTimeFormatOptions): Record<Lang, Intl.DateTimeFormat> => ({
  ar: new Intl.DateTimeFormat(ARABIC_DATES, { timeZone: "UTC", ...options }),
  en: new Intl.DateTimeFormat("en-GB", { timeZone: "UTC", ...options }),
});
