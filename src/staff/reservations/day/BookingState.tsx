// Beside the name: how a booking stands, and anything out of the ordinary. If nobody used its time, that says it all.
import type { Reservation } from "../../../data/records/bookings.ts";
import { type BoardException, exceptionVoidsSlot } from "../../staff-kit/board/booking-state.ts";
import { ExceptionTag } from "../../staff-kit/board/ExceptionTag.tsx";
import { StatusChip } from "../../staff-kit/board/StatusChip.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";

type BookingStateProps = Pick<Reservation, "status"> & { exception: BoardException | null };

export function BookingState({ status, exception }: BookingStateProps) {
  const { isAr } = useStaff();
  return (
    <>
      {!(exception && exceptionVoidsSlot(exception)) && <StatusChip status={status} />}
      {exception && <ExceptionTag kind={exception} isAr={isAr} />}
    </>
  );
}
