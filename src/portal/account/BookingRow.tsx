// One booking with the reference by which the clinic finds it.
import type { PortalVisit } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { asWritten } from "../../kit/text-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppInset, ppType } from "../look/style-tokens.ts";
import { visitMetaLine } from "../portal-dates.ts";
import { notConfirmed, visitState } from "../visits/visit-state.ts";
import styles from "./AccountTab.module.css";

type BookingRowProps = {
  isAr: boolean;
  t: PortalTexts;
  /**
   * May be requested or canceled as well as booked; its state is worked out from the visit, the
   * time of reading and the zone together.
   */
  visit: PortalVisit;
  /** When the clinic was asked for it, in milliseconds. */
  readAt: number;
  /** The clinic's. */
  timezone: string;
};

/**
 * Shows the title with the reference, then the day and time, and last a warning if there is one. A
 * request for 9:00 that was read after its time says that the clinic didn't answer, whereas one
 * for 09:30 is still shown as requested.
 */
export function BookingRow({ isAr, t, visit, readAt, timezone }: BookingRowProps) {
  const title = inLanguage(visit.titleEn, visit.titleAr, isAr);
  // Nobody should come for a visit that isn't confirmed.
  const open = notConfirmed({ kind: visit.kind, state: visitState(visit, readAt, timezone) }, isAr, t);
  // The dash for a missing reference is hidden from screen readers, as it would tell them nothing.
  // The reference stays left-to-right on an Arabic page.
  return (
    <li style={ppInset()} data-portal-account-booking="">
      <p className={`${styles.row} ${styles.booking}`} style={ppType.body}>
        <b {...asWritten(title)}>{title}</b>
        {visit.ref ? (
          <b className={styles.reference} dir="ltr" data-portal-account-ref="">
            {visit.ref}
          </b>
        ) : (
          <span className={styles.soft} aria-hidden="true">
            —
          </span>
        )}
      </p>
      <p className={styles.soft} style={ppType.small}>
        {visitMetaLine(visit, isAr)}
      </p>
      {open && (
        <p style={ppType.small}>
          <b>{open}</b>
        </p>
      )}
    </li>
  );
}
