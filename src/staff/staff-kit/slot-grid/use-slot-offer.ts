// What a form for a booking offers, and the time that is picked. Only what it shows can be booked.
import type { DayKey, Id, Iso, StaffMember } from "../../../data/records/session.ts";
import { SLOT_HORIZON_DAYS, slotISOFromQuarter } from "../../../data/tables/booking-slots.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { daysFromToday } from "../../../data/tables/dates.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { instantOf } from "../date-picker/days-as-instants.ts";
import { type SlotChoice, timeInSchedule } from "./slot-offer.ts";
import { isTaken, timeByHand } from "./slot-rules.ts";
import { useClinicians } from "./use-clinicians.ts";
import { type SlotRead, useIsTodayOver, useSlotGrid } from "./use-slot-grid.ts";

export type SlotOffer = ReturnType<typeof useSlotOffer>;

/**
 * Empty for the shared pool, where no dentist hears of a booking. So it goes there only when somebody has chosen the pool,
 * or when the clinic has no dentist. Null while nobody is chosen and the dentists aren't known.
 */
function clinicianOf(
  chosen: Id | null,
  clinicians: StaffMember[],
  me: Id,
  read: StaffMember[] | undefined,
): Id | "" | null {
  const isThere = (wanted: Id) => clinicians.some(({ id }) => id === wanted);
  // Who was chosen before the staff are read, such as the dentist of a missed visit, stays.
  if (chosen !== null && (chosen === "" || !read?.length || isThere(chosen))) return chosen;
  return isThere(me) ? me : (clinicians[0]?.id ?? (read ? "" : null));
}

export function useSlotOffer({ day, slot }: { day: DayKey; slot: SlotChoice }) {
  const me = useStaff().session.clinician;
  const zone = useClinicZone();
  const { minutes, picked, byHand } = slot;

  const known = useClinicians(true);
  const staff = known.clinicians ?? [];
  const clinicians = staff.length === 0 && me.role === "clinician" ? [me] : staff;
  const clinicianId = clinicianOf(slot.clinicianId, clinicians, me.id, known.clinicians);
  // Nobody picks a time before it is known whose it is: that dentist may have somebody then.
  const isWaiting = clinicianId === null;
  const isComing = isWaiting && known.team.isLoading;
  const orWaiting = (slots: SlotRead) => ({ ...slots, isLoading: slots.isLoading || isComing });

  const dayOffset = daysFromToday(instantOf(day, zone), zone) ?? 0;
  const isPast = dayOffset < 0;
  const isBeyond = dayOffset >= SLOT_HORIZON_DAYS;
  const wish = isPast || isBeyond || isWaiting ? null : { dayOffset, minutes, clinicianId };
  const schedule = orWaiting(useSlotGrid(wish));
  const isTodayOver = useIsTodayOver(wish, schedule);
  const isManual = !isPast && (byHand !== null || isBeyond || (schedule.hasFailed && !schedule.grid));
  // A time that was picked after hours is still checked when those times are folded again.
  const isOutsideRead = isManual || slot.isOutsideOpen || picked.isOutside;
  const outside = orWaiting(useSlotGrid(wish && isOutsideRead ? { ...wish, outside: true } : null));
  /** All that is known about the chosen day. */
  const grids = [schedule, ...(isOutsideRead ? [outside] : [])].map((slots) =>
    wish && !slots.isLoading ? slots.grid : null,
  );

  const name = `${day} ${minutes} ${clinicianId}`;
  const isLoading = schedule.isLoading || (picked.isOutside === true && outside.isLoading);
  function timeShown(): string {
    if (isWaiting) return "";
    if (isManual) return timeByHand(byHand);
    // Picked before midnight, it would be a day late. `from` begins with the day.
    if (picked.from !== "" && picked.from < todayKeyInTz(zone)) return "";
    return !wish || isLoading ? "" : timeInSchedule(schedule.grid, grids[1] ?? null, name, picked);
  }
  const time = timeShown();
  const isLost = !isManual && !isLoading && time === "" && picked.from === name;
  const isKept = picked.from === name && (isLoading || grids.some((grid) => isTaken(grid, picked.time)));
  const wantedTime = !isManual && isKept ? picked.time : time;
  const startOf = (start: string): Iso | "" => start && slotISOFromQuarter(dayOffset, start, zone);

  return {
    ...{ known, clinicians, clinicianId, dayOffset, isPast, isBeyond, isManual, isTodayOver },
    ...{ schedule, outside, grids, time, start: startOf(time) },
    /** Somebody else has the time that was picked. */
    isTimeTaken: isLost || grids.some((grid) => isTaken(grid, time)),
    /** For staff who may book over others: what was picked stays, also when somebody else has got it since. */
    wanted: { time: wantedTime, start: startOf(wantedTime) },
    /** Takes this time from the schedule that is shown. */
    pick: (time: string, isOutside?: boolean) => ({
      picked: { time, from: name, ...(isOutside && { isOutside }) },
    }),
  };
}
