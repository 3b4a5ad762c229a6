// Another time for a booking: day, hour and quarter, by the clinic's clocks. It shows first the one that the booking has now.
import type { ReactNode } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, Iso } from "../../../data/records/session.ts";
import { dayOptionLabel, dayOptions } from "../../../data/tables/booking-slots.ts";
import { localInputToISO, toDateTimeInputInTz, todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { ChoiceField } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { ManualTime } from "../../staff-kit/slot-grid/ManualTime.tsx";
import { ClosedWeekday, PassedTime } from "../../staff-kit/slot-grid/SlotNotes.tsx";
import { type HandTime, timeByHand } from "../../staff-kit/slot-grid/slot-rules.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useToday } from "../../workspace/use-chosen-day.ts";
import styles from "./ChangeForm.module.css";
import { ChangeForm, type ChangeFormProps } from "./ChangeForm.tsx";

const MINUTE_MS = 60_000;

export type NewTime = { day: DayKey; time: HandTime };

export function timeOf({ slotStart }: Reservation, zone: string): NewTime {
  const [day = "", clock = ""] = toDateTimeInputInTz(slotStart, zone).split("T");
  const [hour = 0, minute = 0] = clock.split(":").map(Number);
  // Whoever came on another day has the very time of their arrival, at which nobody is booked again.
  const isOfArrival = Date.parse(slotStart) % MINUTE_MS !== 0;
  return { day, time: { hour, minute: isOfArrival ? minute - (minute % 15) : minute } };
}

/** Null until an hour is chosen. */
export const startOf = ({ day, time }: NewTime, zone: string): Iso | null =>
  localInputToISO(`${day}T${timeByHand(time)}`, zone);

export type MoveFormProps = ChangeFormProps<NewTime> & {
  booking: Reservation;
  zone: string;
  /** `known`: others at that time, of whom people have been warned. */
  onSubmit: (slotStart: Iso, known?: Reservation[]) => void;
  /** What there is to say about the chosen time. */
  children?: ReactNode;
};

export function MoveForm({ booking, value, onChange, onSubmit, zone, children, ...form }: MoveFormProps) {
  const { isAr, t } = useStaff();
  const today = useToday();
  const slotStart = startOf(value, zone);
  const present = timeOf(booking, zone);
  const isMoved = slotStart !== null && !isSame(value, present);
  return (
    <ChangeForm
      {...form}
      change="reschedule"
      isReady={isMoved}
      onSubmit={() => slotStart && onSubmit(slotStart)}
    >
      <ChoiceField label={t.day} value={value.day} onChange={(day) => onChange({ ...value, day })}>
        {daysToChoose(present.day, value.day, isAr, zone).map(([day, label]) => (
          <option key={day} value={day}>
            {label}
          </option>
        ))}
      </ChoiceField>
      <ManualTime
        value={value.time}
        onChange={(next) => onChange({ ...value, time: next })}
        isToday={value.day === today}
        hourMark={{ [`data-${form.scope}-reschedule-hour`]: "" }}
        minuteMark="data-quarter"
      />
      <div className={styles.lateNote}>
        {isMoved && <PassedTime start={slotStart} />}
        {isMoved && <ClosedWeekday day={value.day} clinicianId={booking.assignedClinicianId} />}
      </div>
      {children}
    </ChangeForm>
  );
}

/**
 * The next two weeks and the booking's own day. If that is later, also a week before it and two weeks after it. A chosen day
 * stays after midnight: the list must show what would be saved.
 */
function daysToChoose(own: DayKey, chosen: DayKey, isAr: boolean, zone: string): [DayKey, label: string][] {
  const today = todayKeyInTz(zone);
  const days = new Map(dayOptions(isAr, zone).map(({ v, label }) => [addDays(today, v), label]));
  const isLater = own > today && !days.has(own);
  const around = isLater ? Array.from({ length: 7 + 1 + 14 }, (_, place) => addDays(own, place - 7)) : [own];
  for (const day of [...around, chosen]) {
    // The list of a visit in a year has the same dates twice.
    const year = day.slice(0, 4) === today.slice(0, 4) ? "" : `/${day.slice(0, 4)}`;
    if (!days.has(day)) days.set(day, dayOptionLabel(day, isAr) + year);
  }
  return [...days].sort(([one], [other]) => (one < other ? -1 : 1));
}
