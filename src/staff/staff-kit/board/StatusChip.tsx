import type { Reservation } from "../../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { exceptionChip } from "./board-styles.ts";
import { statusColor, statusLabel } from "./booking-state.ts";

export function StatusChip({ status }: Pick<Reservation, "status">) {
  const { isAr, t } = useStaff();
  const color = statusColor(status);
  const faint = (percent: number) => `color-mix(in srgb, ${color} ${percent}%, transparent)`;
  return (
    <span
      style={{ ...exceptionChip, border: `1px solid ${faint(35)}`, background: faint(10), color }}
      data-role="res-status-chip"
    >
      {statusLabel(status, isAr, t)}
    </span>
  );
}
