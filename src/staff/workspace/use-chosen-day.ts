// Which day a view shows: today until somebody chooses another one. A page that stays open overnight shows the new day.
import { useCallback, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import type { DayKey } from "../../data/records/session.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { onReturn } from "../../kit/on-return.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { useAsLeft } from "./use-as-left.ts";
import { useClinicZone } from "./use-clinic-zone.ts";

const MINUTE_MS = 60_000;

/** `on`: the day on which somebody chose it. */
type Chosen = { day: DayKey; on: DayKey };

/** The clinic's day. What shows it is drawn again after midnight. To be called before what is read for that day. */
export function useToday(): DayKey {
  const zone = useClinicZone();
  const today = todayKeyInTz(zone);
  const [, noteToday] = useState(today);
  useVisibleInterval(() => noteToday(todayKeyInTz(zone)), MINUTE_MS);
  // For whoever comes back, all is read again. The new day must be drawn before that, or yesterday's lists would be read.
  useEffect(() => onReturn(() => flushSync(() => noteToday(todayKeyInTz(zone)))), [zone]);
  return today;
}

/**
 * For a screen from which people open a patient's file: on the way back they find the day that they left. The navigation
 * still leads to today. Views of one screen have a day each.
 */
export function useKeptDay(view = "shown", first: DayKey | null = null) {
  const zone = useClinicZone();
  const today = useToday();
  const { left, keep } = useAsLeft<Chosen>(view, true);
  // The browser may bring a page back on another day.
  const atStart = first ? { day: first, on: today } : left?.on === today ? left : null;
  /** Null is today, also for somebody who came back to it from another day. */
  const [chosen, choose] = useState(atStart?.day === today ? null : atStart);
  // Tomorrow has become today, and goes on as today. The device may have slept for longer than a day.
  if (chosen && chosen.on < chosen.day && chosen.day <= today) choose(null);
  const chooseDay = useCallback(
    (day: DayKey) => {
      const on = todayKeyInTz(zone);
      keep({ day, on });
      choose(day === on ? null : { day, on });
    },
    [zone, keep],
  );
  return { today, day: chosen?.day ?? today, chooseDay };
}
