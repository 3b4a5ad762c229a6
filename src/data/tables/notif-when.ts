// When an alert came, as its row shows it: "Today" and "9:05 AM".
import { daysFromToday, fmtClock, fmtDMY, relLabel } from "./dates.ts";

export function notifWhen(lang: string, iso: string): { day: string; isRecent: boolean; time: string } {
  const days = daysFromToday(iso);
  const isRecent = days === 0 || days === -1;
  return {
    day: isRecent ? relLabel(lang, iso) : fmtDMY(iso),
    isRecent,
    time: fmtClock(lang, iso),
  };
}
