// Days and times as the portal writes them. They are those of the clinic, wherever the phone is.
import type { ClinicBrand, PortalVisit } from "../data/records/portal.ts";
import type { DayKey, Iso } from "../data/records/session.ts";
import { clinicNow } from "../data/requests/clinic-clock.ts";
import { DEFAULT_CLINIC_TZ } from "../data/tables/clinic-days.ts";
import { noonOf } from "../data/tables/day-keys.ts";

/** Today and the next 13 days: how far ahead patients can book. */
export const BOOKING_DAY_OFFSETS: readonly number[] = Array.from({ length: 14 }, (_, offset) => offset);

export const clinicZone = (brand: ClinicBrand | null | undefined): string =>
  brand?.timezone || DEFAULT_CLINIC_TZ;

export const portalLocale = (isAr: boolean): string => (isAr ? "ar-IQ" : "en-GB");

// Formats are slow to make, and some screens show many times.
const formats = new Map<string, Intl.DateTimeFormat>();

function formatted(date: Date, isAr: boolean, options: Intl.DateTimeFormatOptions): string {
  const key = `${isAr} ${JSON.stringify(options)}`;
  const format =
    formats.get(key) ?? new Intl.DateTimeFormat(portalLocale(isAr), { timeZone: "UTC", ...options });
  formats.set(key, format);
  return format.format(date);
}

function formatDay(day: DayKey, isAr: boolean, options: Intl.DateTimeFormatOptions): string {
  try {
    return formatted(noonOf(day), isAr, options);
  } catch {
    return day;
  }
}

/** "Sunday 9 March" */
export const formatDayLong = (day: DayKey, isAr: boolean): string =>
  formatDay(day, isAr, { weekday: "long", day: "numeric", month: "long" });

/** "9 March 2025" */
export const formatDayFull = (day: DayKey, isAr: boolean): string =>
  formatDay(day, isAr, { day: "numeric", month: "long", year: "numeric" });

/** Of a day's `noonOf`. */
export const dayChipParts = (date: Date, isAr: boolean): { dow: string; day: string; mon: string } => ({
  dow: formatted(date, isAr, { weekday: "short" }),
  day: formatted(date, isAr, { day: "numeric" }),
  mon: formatted(date, isAr, { month: "short" }),
});

const CLOCK = { hour: "2-digit", minute: "2-digit", hourCycle: "h23" } as const;

/** "9:30" becomes "09:30", with the language's own digits. Any other text stays as it is. */
export function formatClockTime(time: string, isAr: boolean): string {
  const text = time.trim();
  if (!/^\d{1,2}:\d{2}$/.test(text)) return text;
  try {
    const onSomeDay = new Date(`2025-01-01T${text.padStart(5, "0")}:00Z`);
    return formatted(onSomeDay, isAr, CLOCK);
  } catch {
    return text;
  }
}

/** "Sunday 9 March · 09:30" */
export const formatVisitTime = (
  { dateKey, time }: Pick<PortalVisit, "dateKey" | "time">,
  isAr: boolean,
): string => `${formatDayLong(dateKey, isAr)} · ${formatClockTime(time, isAr)}`;

/** "Sunday 9 March · 09:30 · Dr Sara" */
export function visitMetaLine(
  visit: Pick<PortalVisit, "dateKey" | "time" | "withAr" | "withEn">,
  isAr: boolean,
): string {
  const clinician = isAr ? visit.withAr : visit.withEn;
  const when = formatVisitTime(visit, isAr);
  return clinician ? `${when} · ${clinician}` : when;
}

/**
 * "9 Mar · 14:05", such as when a message was sent. In another year than this one "9 Mar 2025 · 14:05": the clinic may have
 * written "closed on Wednesday". Empty for a time that can't be read.
 */
export function formatSentAt(time: Iso | number, isAr: boolean, timeZone: string): string {
  const write = (date: Date, options: Intl.DateTimeFormatOptions) =>
    formatted(date, isAr, { ...options, timeZone });
  try {
    const date = new Date(time);
    const [year, thisYear] = [date, new Date(clinicNow())].map((one) => write(one, { year: "numeric" }));
    const hasYear = year !== thisYear;
    const day = { day: "numeric", month: "short", year: hasYear ? "numeric" : undefined } as const;
    // In Arabic a zero is a dot: one between two numbers would be read as part of them.
    return [write(date, day), write(date, CLOCK)].join(hasYear && isAr ? "، " : " · ");
  } catch {
    return "";
  }
}
