// When a message or an alert was sent, by the clinic's clocks.
import type { Iso } from "../data/records/session.ts";
import { portalLocale } from "./portal-dates.ts";

// Formats are slow to make, and a conversation has many messages.
const formats = new Map<string, Intl.DateTimeFormat[]>();

function formatsOf(isAr: boolean, zone: string): Intl.DateTimeFormat[] {
  const key = `${isAr} ${zone}`;
  const found = formats.get(key);
  if (found) return found;
  const made = [
    { day: "numeric", month: "short" } as const,
    { hour: "2-digit", minute: "2-digit" } as const,
  ].map((options) => new Intl.DateTimeFormat(portalLocale(isAr), { timeZone: zone, ...options }));
  formats.set(key, made);
  return made;
}

/** "9 Mar · 14:05". Empty for a time that can't be read. */
export function formatSentAt(time: Iso, isAr: boolean, zone: string): string {
  try {
    const date = new Date(time);
    return formatsOf(isAr, zone)
      .map((format) => format.format(date))
      .join(" · ");
  } catch {
    return "";
  }
}
