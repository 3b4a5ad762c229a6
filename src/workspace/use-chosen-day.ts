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

/**
 * For a screen from which people open a patient's file: on the way back they find the day that they left. The browser's
 * history keeps it with the page, so that the navigation still leads to today.
 */
export function useKeptDay() {
  const zone = useClinicZone();
  const [left] = useState(() => dayLeft(todayKeyInTz(zone)));
  const { today, day, chooseDay } = useChosenDay(left);
  const keepDay = useCallback(
    (day: DayKey) => {
      history.replaceState({ ...history.state, shown: { day, on: todayKeyInTz(zone) } }, "");
      chooseDay(day);
    },
    [chooseDay, zone],
  );
  return { today, day, chooseDay: keepDay };
}

/** Null also for a page that the browser brings back on another day. */
function dayLeft(today: DayKey): DayKey | null {
  const shown: { day: DayKey; on: DayKey } | undefined = history.state?.shown;
  return shown?.on === today && shown.day !== today ? shown.day : null;
}
