// The patient of a booking that still stands above the days is here. Asks first if the booking is for another day.
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { dayKeyOf } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import type { BookingCardProps } from "./BookingCard.tsx";

type ArrivedButtonProps = Pick<BookingCardProps, "booking" | "isPastDue"> & { disabled?: boolean };

export function ArrivedButton({ booking, isPastDue, disabled }: ArrivedButtonProps) {
  const { t } = useStaff();
  const { open, zone } = useBoard();
  const { recordArrival } = useBookingWrites();
  const arrive = () => {
    if (dayKeyOf(booking, zone) === todayKeyInTz(zone)) void recordArrival(booking.id);
    else open({ what: "arriveOtherDay", id: booking.id });
  };
  return (
    <button
      type="button"
      data-btn={isPastDue ? "solid" : "back"}
      data-res-arrive=""
      disabled={disabled}
      onClick={arrive}
    >
      <Icon name="tick" /> {t.resArrived}
    </button>
  );
}
