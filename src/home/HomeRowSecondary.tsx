// The second line of a booking: the doctor and the service.
import type { Reservation } from "../data/records/bookings.ts";
import type { StaffMember } from "../data/records/session.ts";
import { AUTO_DIR } from "../shell/boot/language.ts";
import { rowSecondary } from "../staff-kit/board/booking-state.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./HomeRowSecondary.module.css";

type HomeRowSecondaryProps = { r: Reservation; staff: StaffMember[]; fontSize: number };

/**
 * Shows the doctor always and the service only when there is one: without it the dot and the
 * `data-service` attribute go too, so no separator is left dangling.
 */
export function HomeRowSecondary({ r, staff, fontSize }: HomeRowSecondaryProps) {
  const { isAr, t } = useStaff();
  // `doctor` is a text ready to be shown, not an id. Below it is compared with `t.resUnassigned`
  // to pick the style for nobody, so both must come from the same `t`.
  const { doctor, service } = rowSecondary(r, staff, isAr, t);
  return (
    <span
      className={styles.line}
      style={{ fontSize }}
      data-role="home-row-secondary"
      data-doctor={doctor}
      data-service={service || undefined}
    >
      <span
        className={doctor === t.resUnassigned ? styles.nobody : styles.doctor}
        data-role="home-row-doctor"
        {...AUTO_DIR}
      >
        {doctor}
      </span>
      {service && (
        <>
          <span aria-hidden="true">·</span>
          <span className={styles.service} data-role="home-row-service" {...AUTO_DIR}>
            {service}
          </span>
        </>
      )}
    </span>
  );
}
