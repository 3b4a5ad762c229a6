// Under the name on a booking's row: which doctor sees the patient, and for what, also in the patient's own words.
import type { Reservation } from "../../../data/records/bookings.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { type NamedStaff, rowSecondary } from "./booking-state.ts";
import styles from "./DoctorAndService.module.css";
import { PatientWords } from "./PatientWords.tsx";

type DoctorAndServiceProps = {
  booking: Reservation;
  staff: NamedStaff[];
  /** Begins the `data-role` of its parts. */
  scope: "home" | "res";
  /**
   * React takes a bare number as pixels. It applies to the line of doctor and service, and isn't
   * passed on to `PatientWords`.
   */
  fontSize: number;
};

export function DoctorAndService({ booking, staff, scope, fontSize }: DoctorAndServiceProps) {
  const { isAr, t } = useStaff();
  // Today at the clinic, not on the device. It decides whether an arrived patient is still here
  // and so needs a doctor who hasn't left.
  const today = todayKeyInTz(useClinicZone());
  // `doctor` is empty while the staff aren't known, and then neither a name nor the dot is drawn.
  // That nobody is assigned can be told only by comparing the text with `t.resUnassigned`, so both
  // must come from the same `t`.
  const { doctor, service } = rowSecondary(booking, staff, isAr, t, today);
  return (
    <>
      <span
        className={styles.line}
        style={{ fontSize }}
        data-role={`${scope}-row-secondary`}
        data-doctor={doctor}
        data-service={service || undefined}
      >
        {doctor && (
          <span
            className={doctor === t.resUnassigned ? styles.nobody : styles.doctor}
            data-role={`${scope}-row-doctor`}
            {...AUTO_DIR}
          >
            {doctor}
          </span>
        )}
        {doctor && service && <span aria-hidden="true">·</span>}
        {service && (
          <span className={styles.service} data-role={`${scope}-row-service`} {...AUTO_DIR}>
            {service}
          </span>
        )}
      </span>
      <PatientWords booking={booking} />
    </>
  );
}
