// Whose booking a row is about, with chips beside the name and lines under it.
import type { ReactNode } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./BookingWho.module.css";
import { OtherFile } from "./OtherFile.tsx";

type BookingWhoProps = { booking: Reservation; chips?: ReactNode; children?: ReactNode };

/**
 * The name follows the reader's language, with `t.rbUnnamed` where `inLanguage` gives an empty
 * one. `AUTO_DIR` is on the name alone, not on the chips. `OtherFile` comes before the children,
 * so its notice stays right under the name that it qualifies.
 */
export function BookingWho({ booking, chips, children }: BookingWhoProps) {
  const { isAr, t } = useStaff();
  return (
    <span className={styles.who}>
      <span className={styles.first}>
        <span className={styles.name} {...AUTO_DIR}>
          {inLanguage(booking.name, booking.nameAr, isAr) || t.rbUnnamed}
        </span>
        {chips}
      </span>
      <OtherFile booking={booking} />
      {children}
    </span>
  );
}
