/*
 * Shows a booking's status as a chip. Word and colour are looked up separately, and both fall back
 * to those of a booked one.
 */
import type { Reservation } from "../../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { stateChip } from "./board-styles.ts";
import { statusColor, statusLabel } from "./booking-state.ts";

export function StatusChip({ status }: Pick<Reservation, "status">) {
  const { isAr, t } = useStaff();
  return (
    <span style={stateChip(statusColor(status))} data-role="res-status-chip">
      {statusLabel(status, isAr, t)}
    </span>
  );
}
