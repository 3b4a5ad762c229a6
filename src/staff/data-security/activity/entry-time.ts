// When something was done, by the clinic's clock.
import { clockInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import type { Lang } from "../../../shell/boot/language.ts";

const TIME = formatsIn({ hour: "2-digit", minute: "2-digit" });
const DATE = formatsIn({ day: "numeric", month: "short", year: "numeric" });

/** Date and time, from left to right. Nothing if the time can't be read. */
export function entryTime(at: string, lang: Lang, zone: string): string[] {
  if (Number.isNaN(Date.parse(at))) return [];
  const clock = clockInTz(at, zone);
  const [time, date] = [TIME[lang].format(clock), DATE[lang].format(clock)];
  return lang === "ar" ? [date, time] : [time, date];
}
