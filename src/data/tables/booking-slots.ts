// What booking forms offer: lengths, days and hours. Days and hours are those of the clinic's zone, wherever the
// device is.
import type { DayKey } from "../records/session.ts";
import { clockInTz, instantInTz, todayKeyInTz } from "./clinic-days.ts";
import { meridiem, weekdayShort } from "./dates.ts";
import { addDays, noonOf } from "./day-keys.ts";

export type Choice = { v: number; label: string };

/** The length of a new booking until one is chosen. */
export const DEFAULT_VISIT_MINUTES = 30;
export const DURATION_MINUTES = [15, 30, 45, 60, 75, 90, 105, 120];
/** Of a visit, in minutes. */
export const LONGEST_VISIT = 480;
/** The length assumed for a booking without one. */
export const RESERVATION_NULL_MINUTES = 60;
/** How many days ahead a booking may be placed, today included. */
export const SLOT_HORIZON_DAYS = 14;

const COPY = {
  en: { today: "Today", tomorrow: "Tomorrow", nextDay: " (next day)", hours: "hr", minutes: "min" },
  ar: { today: "اليوم", tomorrow: "غداً", nextDay: " (اليوم التالي)", hours: "س", minutes: "د" },
};

const DURATION_LABELS: Record<number, { ar: string; en: string }> = {
  15: { ar: "١٥ دقيقة", en: "15 min" },
  30: { ar: "٣٠ دقيقة", en: "30 min" },
  45: { ar: "٤٥ دقيقة", en: "45 min" },
  60: { ar: "ساعة", en: "1 hr" },
  75: { ar: "ساعة وربع", en: "1 hr 15 min" },
  90: { ar: "ساعة ونصف", en: "1 hr 30 min" },
  105: { ar: "ساعة وثلاثة أرباع", en: "1 hr 45 min" },
  120: { ar: "ساعتان", en: "2 hr" },
};

// Spelt as on the booking calendar; Sunday first.
const ARABIC_DAYS = ["الأحد", "الاثنين", "الثلاثاء", "الأربعاء", "الخميس", "الجمعة", "السبت"];

/** Rounded up to quarters of an hour; anything but a length becomes one quarter. */
export function bookingSlotMinutes(minutes: unknown): number {
  if (typeof minutes !== "number" || !Number.isFinite(minutes) || minutes <= 0) return 15;
  return Math.ceil(minutes / 15) * 15;
}

export function durationOptions(isAr: boolean): Choice[] {
  return DURATION_MINUTES.map((v) => ({ v, label: DURATION_LABELS[v]?.[isAr ? "ar" : "en"] ?? "" }));
}

/** "1 hr 15 min" */
export function fmtSlotDuration(minutes: number, isAr: boolean): string {
  const hours = Math.floor(minutes / 60);
  const rest = minutes % 60;
  const copy = COPY[isAr ? "ar" : "en"];
  const inHours = `${hours} ${copy.hours}`;
  const inMinutes = `${rest} ${copy.minutes}`;
  if (hours === 0) return inMinutes;
  return rest === 0 ? inHours : `${inHours} ${inMinutes}`;
}

/** `v` is the number of days from the clinic's today. */
export function dayOptions(isAr: boolean, zone: string): Choice[] {
  const copy = COPY[isAr ? "ar" : "en"];
  const today = todayKeyInTz(zone);
  return Array.from({ length: SLOT_HORIZON_DAYS }, (_, v) => {
    if (v === 0) return { v, label: copy.today };
    if (v === 1) return { v, label: copy.tomorrow };
    return { v, label: dayOptionLabel(addDays(today, v), isAr) };
  });
}

/** "Mon 16/6", as `dayOptions` calls a day. */
export function dayOptionLabel(day: DayKey, isAr: boolean): string {
  const date = noonOf(day);
  const name = isAr ? ARABIC_DAYS[date.getUTCDay()] : weekdayShort("en", date.getUTCDay());
  return `${name} ${date.getUTCDate()}/${date.getUTCMonth() + 1}`;
}

/**
 * From noon, or an earlier hour, to midnight; 24 is the midnight at the end of the day. Where the night's hours are offered too,
 * its label says so: somebody in a hurry would take it for the midnight before.
 */
export function hourOptions(isAr: boolean, first = 12): Choice[] {
  const lang = isAr ? "ar" : "en";
  return Array.from({ length: 25 - first }, (_, index) => {
    const v = first + index;
    const whichMidnight = first < 6 && v === 24 ? COPY[lang].nextDay : "";
    return { v, label: `${v % 12 || 12}:00 ${meridiem(lang, v)}${whichMidnight}` };
  });
}

/** The instant at which the clinic's clocks show this hour, `dayOffset` days from the clinic's today. */
export function slotISO(dayOffset: number, hour: number, minute: number | undefined, zone: string): string {
  const clock = clockInTz(Date.now(), zone);
  clock.setUTCDate(clock.getUTCDate() + dayOffset);
  return instantInTz(clock.setUTCHours(hour, minute ?? 0, 0, 0), zone).toISOString();
}

/** The same for a time written "14:45"; throws a `RangeError` for any other text. */
export function slotISOFromQuarter(dayOffset: number, time: string, zone: string): string {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})$/.exec(time) ?? [];
  return slotISO(dayOffset, Number(hour), Number(minute), zone);
}

/** A member of the staff as the free slots list them. */
export type SlotProvider = { staffProfileId: string; serviceIds?: string[] | null };

/** A provider without a list of services offers all of them, and so does one who is not among `providers`. */
export function providerRefusesService(
  providers: SlotProvider[],
  staffProfileId: string | null | undefined,
  serviceId: string | null | undefined,
): boolean {
  if (!staffProfileId || !serviceId) return false;
  const provider = providers.find((listed) => listed.staffProfileId === staffProfileId);
  return Array.isArray(provider?.serviceIds) && !provider.serviceIds.includes(serviceId);
}
