// The first visit of a new patient: whether one is wanted, for when, and its booking.
import { useEffect, useState } from "react";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Id, Iso } from "../../../../data/records/session.ts";
import { DEFAULT_VISIT_MINUTES, slotISO } from "../../../../data/tables/booking-slots.ts";
import { formatsIn } from "../../../../data/tables/date-formats.ts";
import { daysFromToday } from "../../../../data/tables/dates.ts";
import { isFree, isTaken } from "../../../staff-kit/slot-grid/slot-rules.ts";
import { type Clinicians, useClinicians } from "../../../staff-kit/slot-grid/use-clinicians.ts";
import { type SlotRead, useIsTodayOver, useSlotGrid } from "../../../staff-kit/slot-grid/use-slot-grid.ts";
import { useIsOnline } from "../../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useAsLeft } from "../../../workspace/use-as-left.ts";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import type { Fault } from "../patient-fields.ts";
import { bookFirstVisit, type FirstVisitPatient } from "./book-first-visit.ts";
import { VISIT_FAULTS, type VisitFault } from "./visit-faults.ts";

export type FirstVisit = {
  isWanted: boolean;
  /** Why the visit can't be booked yet. Null when it can, and when none is wanted. */
  fault: Fault | null;
  /** `when` is the date and time in words. Fails when the visit was not booked. */
  book(patient: FirstVisitPatient): Promise<{ booking: Reservation; when: string }>;
  /** Empties the fields for the next patient. */
  reset(): void;
};

type VisitChoice = {
  isWanted: boolean;
  /** Noon of the chosen day. "Tomorrow" would become another day at midnight. */
  day: Iso;
  minutes: number;
  /** Empty for the shared pool. */
  clinicianId: Id | "";
  /** `isOutside`: chosen from the after-hours times, not from the clinic's schedule. */
  picked: { time: string; isOutside: boolean } | null;
  isOutsideOpen: boolean;
};

/** What the section on the screen shows and changes. */
export type VisitForm = {
  choice: VisitChoice;
  change(changes: Partial<VisitChoice>): void;
  zone: string;
  dayOffset: number;
  chooseDay(dayOffset: number): void;
  isOnline: boolean;
  dentists: Clinicians;
  schedule: SlotRead;
  outside: SlotRead;
  /** Today is a working day, but no time is left. */
  isTodayOver: boolean;
  fault: VisitFault | "loading" | null;
};

const DAY_MS = 24 * 60 * 60 * 1000;

const noonToday = (zone: string): Iso => slotISO(0, 12, 0, zone);

const atFirst = (zone: string): VisitChoice => ({
  isWanted: false,
  day: noonToday(zone),
  minutes: DEFAULT_VISIT_MINUTES,
  clinicianId: "",
  picked: null,
  isOutsideOpen: false,
});

export function useFirstVisit(): FirstVisit & { form: VisitForm } {
  const { db, isAr, lang, t } = useStaff();
  const zone = useClinicZone();
  const isOnline = useIsOnline();
  const { left, keep } = useAsLeft<VisitChoice>("add:visit");
  const [choice, setChoice] = useState(() => left ?? atFirst(zone));
  useEffect(() => keep(choice.isWanted ? choice : null), [keep, choice]);
  const { isWanted, day, minutes, clinicianId, picked } = choice;
  const dayOffset = daysFromToday(day, zone) ?? 0;
  if (dayOffset < 0) setChoice({ ...choice, day: noonToday(zone), picked: null });

  const isOn = isWanted && isOnline;
  const dentists = useClinicians(isWanted);
  const wish = { dayOffset, minutes, clinicianId };
  const schedule = useSlotGrid(isWanted ? wish : null);
  // A time that was picked in the panel is still checked after the panel is closed.
  const isOutsideRead = isOn && (choice.isOutsideOpen || picked?.isOutside === true);
  const outside = useSlotGrid(isOutsideRead ? { ...wish, outside: true } : null);
  const isTodayOver = useIsTodayOver(isOn ? wish : null, schedule);

  const offered = picked?.isOutside ? outside : schedule;
  // The picked time is no longer offered.
  if (picked && !offered.isLoading && !isFree(offered.grid, picked.time))
    setChoice({ ...choice, picked: null });

  const grids = [schedule.grid, isOutsideRead ? outside.grid : null];
  function findFault(): VisitForm["fault"] {
    if (!isOn) return null;
    if (schedule.isLoading || outside.isLoading) return "loading";
    if (!grids.some((grid) => grid?.hours.length)) return schedule.hasFailed ? "unread" : "noTimes";
    if (!picked) return "noPick";
    return grids.some((grid) => isTaken(grid, picked.time)) ? "taken" : null;
  }
  const fault = findFault();

  function inWords(): Fault | null {
    if (!fault) return null;
    if (fault === "loading") return { text: t.rbSlotsLoading, at: VISIT_FAULTS.noTimes.at };
    return { text: VISIT_FAULTS[fault][lang], at: VISIT_FAULTS[fault].at };
  }

  const change = (changes: Partial<VisitChoice>) => setChoice((before) => ({ ...before, ...changes }));

  /** Counts from the day that is shown, because after midnight the list of days may still be yesterday's. */
  function chooseDay(offset: number) {
    const chosen = Date.parse(day) + (offset - dayOffset) * DAY_MS;
    change({ day: new Date(chosen).toISOString() });
  }

  async function book(patient: FirstVisitPatient) {
    const wish = { dayOffset: daysFromToday(day, zone) ?? 0, minutes, clinicianId };
    const booking = await bookFirstVisit(db, patient, { ...wish, time: picked?.time ?? "", zone }, isAr);
    const dayAndTime = { day: "numeric", month: "short", hour: "2-digit", minute: "2-digit" } as const;
    const when = formatsIn({ ...dayAndTime, timeZone: zone })[lang].format(new Date(booking.slotStart));
    return { booking, when };
  }

  return {
    isWanted,
    fault: inWords(),
    book,
    reset() {
      keep(null);
      setChoice(atFirst(zone));
    },
    form: {
      ...{ choice, zone, dayOffset, isOnline, dentists, schedule, outside, fault },
      ...{ change, chooseDay },
      isTodayOver,
    },
  };
}
