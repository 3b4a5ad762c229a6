// Dates and times as people read them, with Latin digits in both languages. Without a zone they are those of the
// device; a booking is shown in the clinic's zone. A missing or unreadable time is an empty text.
import { clockInTz, type Time } from "./clinic-days.ts";
import { counted } from "./counted.ts";
import type { Lang } from "./in-language.ts";

type MaybeTime = Time | null | undefined;

const COPY = {
  en: {
    /** Sunday first, as `Date` counts them. */
    weekdays: ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"],
    am: "AM",
    pm: "PM",
    label: { today: "Today", tomorrow: "Tomorrow", yesterday: "Yesterday" },
    /** Within a sentence. */
    relative: {
      today: "today",
      tomorrow: "tomorrow",
      yesterday: "yesterday",
      ahead: (days: number) => `in ${days} days`,
      ago: (days: number) => `${days} days ago`,
    },
  },
  ar: {
    weekdays: ["الأحد", "الاثنين", "الثلاثاء", "الأربعاء", "الخميس", "الجمعة", "السبت"],
    am: "ص",
    pm: "م",
    label: { today: "اليوم", tomorrow: "غداً", yesterday: "أمس" },
    relative: {
      today: "اليوم",
      tomorrow: "غداً",
      yesterday: "أمس",
      ahead: (days: number) => `بعد ${arabicDays(days)}`,
      ago: (days: number) => `قبل ${arabicDays(days)}`,
    },
  },
};

const arabicDays = counted("ar", {
  one: "يوم",
  two: "يومين",
  few: "{n} أيام",
  many: "{n} يوماً",
  other: "{n} يوم",
});

const copyIn = (lang: string) => COPY[lang === "ar" ? "ar" : "en"];

const DAY_MS = 24 * 60 * 60 * 1000;

const twoDigits = (value: number) => String(value).padStart(2, "0");

/** The wall clock as a `Date` whose UTC fields are what the clock shows. */
function clockOf(time: MaybeTime, zone?: string): Date | null {
  const instant = new Date(time ?? Number.NaN);
  if (Number.isNaN(instant.getTime())) return null;
  if (zone) return clockInTz(instant, zone);
  return new Date(instant.getTime() - instant.getTimezoneOffset() * 60_000);
}

/** "09/03/2025" */
export function fmtDMY(time: MaybeTime, zone?: string): string {
  const clock = clockOf(time, zone);
  if (!clock) return "";
  return `${twoDigits(clock.getUTCDate())}/${twoDigits(clock.getUTCMonth() + 1)}/${clock.getUTCFullYear()}`;
}

/** The value of a date input, "2025-03-09", by the device's calendar; for a clinic's day there is `dayKeyInTz`. */
export function toDateInput(time: MaybeTime): string {
  return fmtDMY(time).split("/").reverse().join("-");
}

/** "Sun · 9:05 AM" */
export function fmtTime(lang: string, time: MaybeTime, zone?: string): string {
  const clock = clockOf(time, zone);
  if (!clock) return "";
  return `${copyIn(lang).weekdays[clock.getUTCDay()]} · ${fmtClock(lang, time, zone)}`;
}

/** "9:05 AM" */
export function fmtClock(lang: string, time: MaybeTime, zone?: string): string {
  const clock = clockOf(time, zone);
  if (!clock) return "";
  const hour = clock.getUTCHours();
  return `${hour % 12 || 12}:${twoDigits(clock.getUTCMinutes())} ${meridiem(lang, hour)}`;
}

export function meridiem(lang: string, hour: number): string {
  const { am, pm } = copyIn(lang);
  return ((hour % 24) + 24) % 24 >= 12 ? pm : am;
}

/** Sunday is 0; any whole number will do. In Arabic without the article. */
export function weekdayShort(lang: Lang, index: number): string {
  return (COPY[lang].weekdays.at(index % 7) ?? "").replace(/^ال/, "");
}

/** Whole calendar days from today, negative in the past. */
export function daysFromToday(time: MaybeTime, zone?: string): number | null {
  const clock = clockOf(time, zone);
  const today = clockOf(Date.now(), zone);
  if (!clock || !today) return null;
  return Math.floor(clock.getTime() / DAY_MS) - Math.floor(today.getTime() / DAY_MS);
}

/** "today", "in 3 days", "2 days ago" */
export function relDayLabel(time: MaybeTime, isAr: boolean, zone?: string): string {
  const days = daysFromToday(time, zone);
  if (days === null) return "";
  const copy = COPY[isAr ? "ar" : "en"].relative;
  if (days === 0) return copy.today;
  if (days === 1) return copy.tomorrow;
  if (days === -1) return copy.yesterday;
  return days > 0 ? copy.ahead(days) : copy.ago(-days);
}

/** "Today", "Tomorrow", "Yesterday", or the weekday */
export function relLabel(lang: string, time: MaybeTime, zone?: string): string {
  const copy = copyIn(lang).label;
  const days = daysFromToday(time, zone);
  if (days === 0) return copy.today;
  if (days === 1) return copy.tomorrow;
  if (days === -1) return copy.yesterday;
  return fmtTime(lang, time, zone).replace(/ · .*/, "");
}
