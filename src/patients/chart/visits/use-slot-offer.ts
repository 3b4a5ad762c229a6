// What the form of a follow-up offers, and the time that is picked. Only what it shows can be booked.
import type { Iso } from "../../../data/records/session.ts";
import { SLOT_HORIZON_DAYS, slotISOFromQuarter } from "../../../data/tables/booking-slots.ts";
import { daysFromToday } from "../../../data/tables/dates.ts";
import { instantOf } from "../../../staff-kit/date-picker/days-as-instants.ts";
import { isTaken, timeByHand } from "../../../staff-kit/slot-grid/slot-rules.ts";
import { useClinicians } from "../../../staff-kit/slot-grid/use-clinicians.ts";
import { useSlotGrid } from "../../../staff-kit/slot-grid/use-slot-grid.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { timeInSchedule } from "./slot-offer.ts";
import type { NewVisitDraft } from "./use-new-visit.ts";

export type SlotOffer = ReturnType<typeof useSlotOffer>;

export function useSlotOffer({ day, slot }: NewVisitDraft) {
  const me = useStaff().session.clinician;
  const zone = useClinicZone();
  const { minutes, picked, byHand } = slot;

  const staff = useClinicians(true);
  const clinicians = staff.length === 0 && me.role === "clinician" ? [me] : staff;
  const wanted = slot.clinicianId ?? me.id;
  const clinicianId = clinicians.some(({ id }) => id === wanted) ? wanted : "";

  const dayOffset = daysFromToday(instantOf(day, zone), zone) ?? 0;
  const isPast = dayOffset < 0;
  const isBeyond = dayOffset >= SLOT_HORIZON_DAYS;
  const wish = isPast || isBeyond ? null : { dayOffset, minutes, clinicianId };
  const schedule = useSlotGrid(wish);
  const isManual = !isPast && (byHand !== null || isBeyond || schedule.hasFailed);
  const outside = useSlotGrid(wish && isManual ? { ...wish, outside: true } : null);
  /** All that is known about the chosen day. */
  const grids = [schedule, ...(isManual ? [outside] : [])].map((slots) =>
    wish && !slots.isLoading ? slots.grid : null,
  );

  const name = `${day} ${minutes} ${clinicianId}`;
  function timeShown(): string {
    if (isManual) return timeByHand(byHand);
    return !wish || schedule.isLoading ? "" : timeInSchedule(schedule.grid, name, picked);
  }
  const time = timeShown();
  const isLost = !isManual && !schedule.isLoading && time === "" && picked.from === name;
  const start: Iso | "" = time && slotISOFromQuarter(dayOffset, time, zone);

  return {
    ...{ clinicians, clinicianId, isPast, isBeyond, isManual, schedule, grids, time, start },
    /** Somebody else has the time that was picked. */
    isTimeTaken: isLost || grids.some((grid) => isTaken(grid, time)),
    /** Takes this time from the schedule that is shown. */
    pick: (time: string) => ({ picked: { time, from: name } }),
    /** The schedule that the time is from; null where the clinic has none yet. */
    source: wish && { ...wish, outside: isManual },
  };
}
