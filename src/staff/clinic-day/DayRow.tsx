// One row of a day, like a line of a timetable: when, what, and for whom.
import type { ReactNode } from "react";
import { Link } from "wouter";
import type { Id, Iso } from "../../data/records/session.ts";
import { wallTime } from "../../data/tables/clinic-days.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import styles from "./DayRow.module.css";

type DayRowProps = {
  id: string;
  /** Begins the attributes by which the row is found. */
  mark: `data-${string}`;
  start: Iso;
  end: Iso | null;
  title: string;
  /** Beside the title. */
  chips: (string | null)[];
  units?: number | null;
  patientId: Id | null;
  patientName: string;
  /** Beside the name: what else is to be known of their booking. */
  ofBooking?: ReactNode;
  note: string | null;
  /** Buttons at the end of the row. */
  children?: ReactNode;
};

export function DayRow(props: DayRowProps) {
  const { id, mark, start, end, title, chips, units, patientId, patientName, ofBooking, note, children } =
    props;
  const zone = useClinicZone();
  const times = [start, end].flatMap((time) => (time ? wallTime(time, zone) : []));
  return (
    <li className={styles.row} {...{ [mark]: id }}>
      <bdi dir="ltr" className={styles.time}>
        {times.join("–")}
      </bdi>
      <div className={styles.what}>
        <p className={styles.first}>
          <strong {...AUTO_DIR}>{title || "—"}</strong>
          {units != null && <bdi dir="ltr">× {units}</bdi>}
          {chips.filter(Boolean).map((chip) => (
            <span key={chip} className={styles.chip} {...AUTO_DIR}>
              {chip}
            </span>
          ))}
        </p>
        {(patientName || note) && (
          <p className={styles.second} {...{ [`${mark}-secondary`]: "" }}>
            {patientName &&
              (patientId ? (
                <Link href={`/app/profiles/${encodeURIComponent(patientId)}`} {...AUTO_DIR}>
                  {patientName}
                </Link>
              ) : (
                <bdi>{patientName}</bdi>
              ))}
            {ofBooking}
            {note && (
              <span className={styles.note}>
                {patientName && <span className={styles.dot}>·</span>}
                <span className={styles.text} title={note} {...AUTO_DIR}>
                  {note}
                </span>
              </span>
            )}
          </p>
        )}
      </div>
      {children}
    </li>
  );
}
