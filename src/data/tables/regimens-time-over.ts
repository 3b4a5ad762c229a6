// Whether the time that was written for a medicine is over, and how staff read that.
import { dayKeyInTz, type Time } from "./clinic-days.ts";
import { fmtDMY } from "./dates.ts";
import { addDays } from "./day-keys.ts";
import type { Lang } from "./in-language.ts";
import { type Taken, takenSince } from "./regimens-taken-since.ts";
import { foldText } from "./search-text.ts";
import { readTime, type TimeUnit } from "./typed-duration.ts";

const COPY = {
  en: { since: "since", started: "started", over: ", duration over" },
  ar: { since: "منذ", started: "بدأ في", over: " وانتهت مدته" },
};

/** What staff also write as the frequency, in place of the tick for it, as `foldText` leaves it. */
const MEANS_AS_NEEDED = ["as needed", "prn", "عند الحاجه", "عند اللزوم"];

const DAYS: Record<TimeUnit, number> = { hour: 1 / 24, day: 1, week: 7, month: 31 };

/** Null for everything but a time or a range: nobody knows when "5 days, then as needed" is over. */
function daysOf(duration: string): number | null {
  const time = readTime(duration);
  return time && !time.more ? Math.ceil(DAYS[time.unit] * Math.max(time.from ?? 0, time.to)) : null;
}

/**
 * Whether the written time was over on the clinic's day of `at`. Who begins in the evening takes the last dose a day later,
 * so 5 days from the 1st are over on the 7th.
 */
export function isTimeOver(regimen: Taken, zone: string, at: Time = Date.now()): boolean {
  const { duration = "", prn, frequencyText = "" } = regimen;
  const since = Date.parse(takenSince(regimen));
  const days = daysOf(duration);
  const isAsNeeded = prn || MEANS_AS_NEEDED.some((words) => foldText(frequencyText).includes(words));
  if (Number.isNaN(since) || days === null || isAsNeeded) return false;
  return dayKeyInTz(at, zone) > addDays(dayKeyInTz(since, zone), days);
}

/** For staff: "since 03/06/2025", or "started 03/06/2025, duration over". Empty while nobody knows. */
export function sinceText(regimen: Taken, lang: Lang, zone: string, at?: Time): string {
  const day = fmtDMY(takenSince(regimen), zone);
  if (!day) return "";
  const { since, started, over } = COPY[lang];
  if (regimen.status !== "active") return `${started} ${day}`;
  return isTimeOver(regimen, zone, at) ? `${started} ${day}${over}` : `${since} ${day}`;
}
