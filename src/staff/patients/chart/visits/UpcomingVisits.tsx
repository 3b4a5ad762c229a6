// The patient's booked visits, the next one first.

import type { Reservation } from "../../../../data/records/bookings.ts";
import { bookingReason } from "../../../../data/tables/booking-reason.ts";
import { fmtSlotDuration } from "../../../../data/tables/booking-slots.ts";
import { fmtClock, fmtDMY, relDayLabel } from "../../../../data/tables/dates.ts";
import { staffLabel } from "../../../../data/tables/staff-label.ts";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { PatientWords } from "../../../staff-kit/board/PatientWords.tsx";
import { useClinicians } from "../../../staff-kit/slot-grid/use-clinicians.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import styles from "./UpcomingVisits.module.css";

/**
 * Draws the bookings in the order they are given and doesn't sort them, so the caller has to pass
 * the next one first.
 */
export function UpcomingVisits({ bookings }: { bookings: Reservation[] }) {
  const { lang, isAr, t, session } = useStaff();
  const zone = useClinicZone();
  // The empty default means "not read yet" to withWhom below.
  const { clinicians = [] } = useClinicians(true);

  // Goes from what is surely known to what has to be looked up. Nobody assigned is settled by the
  // booking alone, and one's own name comes from the session, so both show before the staff are
  // read. An id that isn't in the list once it is there reads as unassigned.
  function withWhom({ shared, assignedClinicianId: wanted }: Reservation): string {
    const me = session.clinician;
    if (wanted === null) return shared ? t.sharedPool : t.resUnassigned;
    if (wanted === me.id) return `${t.fuOnMe} (${staffLabel(me, isAr)})`;
    // Until the staff are read, nobody knows who it is.
    if (clinicians.length === 0) return "";
    const assigned = clinicians.find(({ id }) => id === wanted);
    return assigned ? staffLabel(assigned, isAr) : t.resUnassigned;
  }

  return (
    <section className={styles.upcoming} data-role="visits-upcoming">
      <h4>{t.vdUpcoming}</h4>
      <ul>
        {bookings.map((booking) => {
          const { id, slotStart, slotMinutes } = booking;
          // The mark for shared visits needs an assigned clinician, because withWhom already says
          // so for the others. Shared with nobody assigned gives the pool's label alone; shared
          // and assigned to me gives my name and the mark.
          return (
            <li key={id} data-upcoming-id={id}>
              <span className={styles.chip}>{relDayLabel(slotStart, isAr, zone)}</span>
              <strong>{joinParts([fmtDMY(slotStart, zone), fmtClock(lang, slotStart, zone)])}</strong>
              <span className={styles.rest}>
                {joinParts([
                  fmtSlotDuration(slotMinutes, isAr),
                  withWhom(booking),
                  booking.shared && booking.assignedClinicianId ? t.fuSharedVisit : "",
                  bookingReason(booking, isAr),
                ])}
              </span>
              <PatientWords booking={booking} />
            </li>
          );
        })}
      </ul>
    </section>
  );
}
