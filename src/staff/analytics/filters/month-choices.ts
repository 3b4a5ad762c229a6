// The months that somebody may choose: this one and the 23 before it, by the device's calendar.
import type { Lang } from "../../../shell/boot/language.ts";
import { monthLabel } from "../../staff-kit/date-picker/calendar.ts";

const COUNT = 24;

/** `key` is like "2025-03", `label` like "March 2025". */
export type MonthChoice = { key: string; label: string };

/** The newest first. */
export const monthChoices = (lang: Lang, now = new Date()): MonthChoice[] =>
  Array.from({ length: COUNT }, (_, back) => {
    const month = new Date(Date.UTC(now.getFullYear(), now.getMonth() - back));
    const key = month.toISOString().slice(0, 7);
    return { key, label: monthLabel(key, lang) };
  });
