// The months that somebody may choose: this one and the 23 before it, by the device's calendar.
import { ARABIC_DATES } from "../../data/tables/date-formats.ts";
import type { Lang } from "../../shell/boot/language.ts";

const COUNT = 24;

/** `key` is like "2025-03", `label` like "March 2025". */
export type MonthChoice = { key: string; label: string };

/** The newest first. */
export function monthChoices(lang: Lang, now = new Date()): MonthChoice[] {
  const format = new Intl.DateTimeFormat(lang === "ar" ? ARABIC_DATES : lang, {
    month: "long",
    year: "numeric",
  });
  return Array.from({ length: COUNT }, (_, back) => {
    const month = new Date(now.getFullYear(), now.getMonth() - back, 1);
    const key = `${month.getFullYear()}-${String(month.getMonth() + 1).padStart(2, "0")}`;
    return { key, label: format.format(month) };
  });
}
