// Which day a view shows: today until somebody chooses another one. A page that stays open overnight shows the new day.
import { useCallback, useState } from "react";
import type { DayKey } from "../data/records/session.ts";
import { todayKeyInTz } from "../data/tables/clinic-days.ts";
import { useVisibleInterval } from "../kit/use-visible-interval.ts";
import { useClinicZone } from "./use-clinic-zone.ts";

const MINUTE_MS = 60_000;

/** The clinic's day. What shows it is drawn again after midnight. */
export function useToday(): DayKey {
  const zone = useClinicZone();
  const today = todayKeyInTz(zone);
  const [, noteToday] = useState(today);
  useVisibleInterval(() => noteToday(todayKeyInTz(zone)), MINUTE_MS);
  return today;
}

export function useChosenDay(first: DayKey | null = null) {
  const zone = useClinicZone();
  const today = useToday();
  /** Null is today, also for somebody who came back to it from another day. */
  const [chosen, choose] = useState(first);
  const chooseDay = useCallback((day: DayKey) => choose(day === todayKeyInTz(zone) ? null : day), [zone]);
  return { today, day: chosen ?? today, chooseDay };
}
