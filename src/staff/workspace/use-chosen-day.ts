// Which day a view shows: today until somebody chooses another one. A page that stays open overnight shows the new day.
import { useCallback, useState } from "react";
import type { DayKey } from "../../data/records/session.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { keepWithPage, keptWithPage } from "./left-state.ts";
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

/**
 * For a screen from which people open a patient's file: on the way back they find the day that they left. The browser's
 * history keeps it with the page, so that the navigation still leads to today. Views of one screen have a day each.
 */
export function useKeptDay(view = "shown", first: DayKey | null = null) {
  const zone = useClinicZone();
  const today = useToday();
  /** Null is today, also for somebody who came back to it from another day. */
  const [chosen, choose] = useState(() => first ?? dayLeft(view, today));
  const chooseDay = useCallback(
    (day: DayKey) => {
      const on = todayKeyInTz(zone);
      keepWithPage(view, { day, on });
      choose(day === on ? null : day);
    },
    [zone, view],
  );
  return { today, day: chosen ?? today, chooseDay };
}

/** Null also for a page that the browser brings back on another day. */
function dayLeft(view: string, today: DayKey): DayKey | null {
  const shown = keptWithPage<{ day: DayKey; on: DayKey }>(view);
  return shown?.on === today && shown.day !== today ? shown.day : null;
}
