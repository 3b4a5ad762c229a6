import type { ReactNode } from "react";
import type { Iso } from "../../../data/records/session.ts";
import { daysFromToday, fmtClock, fmtDMY, fmtTime } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";

/** "09/03/2025 · 9:05 AM" */
export const dateAndClock = (lang: string, time: Iso, zone: string): ReactNode =>
  joinParts([fmtDMY(time, zone), fmtClock(lang, time, zone)]);

/** "Sun · 9:05 AM", or the date when there was another Sunday since. */
export const dayAndClock = (lang: string, time: Iso, zone: string): ReactNode =>
  (daysFromToday(time, zone) ?? 0) > -7 ? fmtTime(lang, time, zone) : dateAndClock(lang, time, zone);
