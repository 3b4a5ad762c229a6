// Reads the free times of the next 14 days and keeps which of them the patient has chosen.
import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import type { DayKey, Id } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { onReturn } from "../../kit/on-return.ts";
import { type BookingDay, hasFreeTime, readBookingDays, type Slot, whyNoDays } from "./free-times.ts";

/** Several choices that follow each other quickly are one question. */
const PAUSE_MS = 300;

/** Whoever comes back later than this finds the free times read anew. */
const GOOD_FOR_MS = 60_000;

type Search = {
  getSlotsQ: PatientPortalData["getBookingSlotsQ"];
  minutes: number;
  teamId?: Id | null;
  /** The booking that is being moved. */
  excludeId?: Id;
  serviceId?: Id;
  timezone: string;
};

export function useFreeTimes(search: Search) {
  const { getSlotsQ, minutes, teamId = null, excludeId, serviceId, timezone } = search;
  const wish = `${minutes}|${teamId ?? ""}|${serviceId ?? ""}`;
  const [found, setFound] = useState<{ wish: string; days: BookingDay[] } | null>(null);
  const [choice, setChoice] = useState<{ wish: string; dateKey: DayKey; time?: string } | null>(null);
  /** A chosen time has gone because the patient has chosen another service or dentist since. */
  const [isDropped, setDropped] = useState(false);
  /** After the first retry, what was read earlier isn't used any more. */
  const [retryCount, setRetryCount] = useState(0);
  const [restCount, setRestCount] = useState(0);
  /** Keys of the times that the clinic may be holding for this patient already. */
  const [ownKeys, setOwnKeys] = useState<readonly string[]>([]);
  const slotCache = useRef(new Map<string, Slot[]>());
  const lastLoad = useRef("");
  const readAt = useRef(0);

  const readDays = useEffectEvent(() => {
    const load = `${wish}|${retryCount}`;
    // The rest is read alone: on a bad line, days that have come would fail in their turn.
    const isRest = load === lastLoad.current;
    lastLoad.current = load;
    readAt.current = clinicNow();
    // A new one, because answers that are still on their way fill the old one.
    if (retryCount > 0 && !isRest) slotCache.current = new Map();
    if (choice && choice.wish !== wish) {
      setChoice(null);
      if (choice.time) setDropped(true);
    }
    const read = (offset: number) => getSlotsQ(offset, teamId, minutes, excludeId, serviceId);
    return readBookingDays(read, timezone, wish, slotCache.current);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each count reads again
  useEffect(() => {
    let isNewest = true;
    const load = async () => {
      const days = await readDays();
      if (isNewest) setFound({ wish, days });
    };
    const isOtherWish = lastLoad.current && !lastLoad.current.startsWith(`${wish}|`);
    const timer = setTimeout(load, isOtherWish ? PAUSE_MS : 0);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [wish, retryCount, restCount]);

  const slotDays = found?.wish === wish ? found.days.map((day) => withOwnTimes(day, ownKeys)) : null;
  const chosen = choice?.wish === wish ? choice : null;
  const isChosen = (day: BookingDay) => day.dateKey === chosen?.dateKey && (day.failure || hasFreeTime(day));
  const chosenDay = slotDays?.find(isChosen);
  /** The first one with a free time, until the patient chooses another. */
  const selectedDay = chosenDay ?? slotDays?.find(hasFreeTime);
  const changeDays = (change: (day: BookingDay) => BookingDay) =>
    setFound((now) => now && { ...now, days: now.days.map(change) });

  const readAnew = useCallback(() => setRetryCount((count) => count + 1), []);
  useEffect(() => onReturn(() => clinicNow() - readAt.current > GOOD_FOR_MS && readAnew()), [readAnew]);

  return {
    /** Null while they are being read. */
    slotDays,
    /** Why there is no day to choose. */
    slotNotice: slotDays && whyNoDays(slotDays, Boolean(excludeId)),
    selectedDay,
    chosenSlot: chosenDay?.slots.find(({ time, taken }) => !taken && time === chosen?.time),
    chooseDay: ({ dateKey }: BookingDay) => setChoice({ wish, dateKey }),
    chooseSlot: ({ dateKey }: BookingDay, { time }: Slot) => {
      setDropped(false);
      setChoice({ wish, dateKey, time });
    },
    /** There is a time to choose again. */
    hasToChooseAgain: isDropped && selectedDay !== undefined,
    retry: () => {
      setFound(null);
      readAnew();
    },
    /** Reads the days again that couldn't be read. The others can be used meanwhile. */
    readRest: () => {
      changeDays((day) => (day.failure ? { ...day, isReading: true } : day));
      setRestCount((count) => count + 1);
    },
    /** What is shown can be used meanwhile. */
    readAnew,
    /** Somebody else was faster, or the time has passed. The patient can choose again at once, while all days are read anew. */
    noteTaken: ({ key }: Slot) => {
      const mark = (slot: Slot) => (slot.key === key ? { ...slot, taken: true } : slot);
      changeDays((day) => ({ ...day, slots: day.slots.map(mark) }));
      setChoice((made) => made && { ...made, time: undefined });
      setOwnKeys((keys) => keys.filter((other) => other !== key));
      readAnew();
    },
    /** The answer to a request for this time was lost. If the clinic has it, the time is taken, but by the patient. */
    noteUnclear: ({ key }: Slot) => setOwnKeys((keys) => [...keys, key]),
  };
}

const withOwnTimes = (day: BookingDay, ownKeys: readonly string[]): BookingDay => ({
  ...day,
  slots: day.slots.map((slot) => (ownKeys.includes(slot.key) ? { ...slot, taken: false } : slot)),
});

export type FreeTimes = ReturnType<typeof useFreeTimes>;
