// Another time for a booking: day, hour and quarter, by the clinic's clocks.
import type { Reservation } from "../../data/records/bookings.ts";
import type { Iso } from "../../data/records/session.ts";
import { dayOptions, SLOT_HORIZON_DAYS, slotISOFromQuarter } from "../../data/tables/booking-slots.ts";
import { dayKeyInTz, todayKeyInTz, wallTime } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { ChoiceField, optionsOf } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { ManualTime } from "../../staff-kit/slot-grid/ManualTime.tsx";
import { type HandTime, timeByHand } from "../../staff-kit/slot-grid/slot-rules.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ChangeForm, type ChangeFormProps } from "./ChangeForm.tsx";

/** `day` counts from the clinic's today. */
export type NewTime = { day: number; time: HandTime };

/** The booking's present time if it can still be chosen; otherwise today, and no hour yet. */
export function timeOf({ slotStart }: Reservation, zone: string): NewTime {
  const today = todayKeyInTz(zone);
  const present = dayKeyInTz(slotStart, zone);
  const day = Array.from({ length: SLOT_HORIZON_DAYS }, (_, count) => addDays(today, count)).indexOf(present);
  if (day < 0 || Date.parse(slotStart) < Date.now()) return { day: 0, time: { hour: null, minute: 0 } };
  const [hour = 0, minute = 0] = wallTime(slotStart, zone).split(":").map(Number);
  return { day, time: { hour, minute: minute - (minute % 15) } };
}

type MoveFormProps = ChangeFormProps<NewTime> & { zone: string; onSubmit: (slotStart: Iso) => void };

export function MoveForm({ value, onChange, onSubmit, zone, ...form }: MoveFormProps) {
  const { isAr, t } = useStaff();
  const time = timeByHand(value.time);
  return (
    <ChangeForm
      {...form}
      change="reschedule"
      isReady={time !== ""}
      onSubmit={() => onSubmit(slotISOFromQuarter(value.day, time, zone))}
    >
      <ChoiceField
        label={t.day}
        value={value.day}
        onChange={(day) => onChange({ ...value, day: Number(day) })}
      >
        {optionsOf(dayOptions(isAr, zone))}
      </ChoiceField>
      <ManualTime
        value={value.time}
        onChange={(next) => onChange({ ...value, time: next })}
        hourMark={{ [`data-${form.scope}-reschedule-hour`]: "" }}
        minuteMark="data-quarter"
      />
    </ChangeForm>
  );
}
