// The patients of the chosen day, to print a prescription for one of them.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { noonOf } from "../../../data/tables/day-keys.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { prescriptionList } from "../book-lists.ts";
import { DayReadState } from "../day/DayReadState.tsx";
import styles from "./PrescriptionPicker.module.css";
import { PrescriptionPickRow } from "./PrescriptionPickRow.tsx";

/**
 * The bookings and the state of their read come from outside; the picker loads nothing itself.
 */
type PrescriptionPickerProps = {
  day: DayKey;
  /**
   * Compared with `day` to tell each row whether it is about today.
   */
  today: DayKey;
  /** Of the day. */
  bookings: Reservation[];
  /** Of the day, too. */
  read: AnyRead;
  onClose: () => void;
};

/**
 * Lists the day's patients and puts the state of the read below them, so rows that are already
 * there stay visible while it loads or after it fails. Nothing is written here, so the layer needs
 * no busy state and can be closed at once.
 */
export function PrescriptionPicker({ day, today, bookings, read, onClose }: PrescriptionPickerProps) {
  const { t } = useStaff();
  // The list and the count for `DayReadState` both come from this result, not from `bookings`: a
  // day whose bookings are all left out by `prescriptionList` has a count of 0.
  const patients = prescriptionList(bookings);
  return (
    <Layer kind="dialog" onClose={onClose} data-role="res-rx-picker" data-rx-day={day}>
      <LayerFrame
        title={
          <span data-role="res-rx-picker-title">
            {t.rxDoorDayTitle.replace("{date}", fmtDMY(noonOf(day), "UTC"))}
          </span>
        }
        lede={t.rxDoorArrivedSub}
        close={{ "aria-label": t.cancel }}
      >
        <ul ref={restMovedRows} className={styles.list}>
          {patients.map((booking) => (
            <li key={booking.id}>
              <PrescriptionPickRow booking={booking} isToday={day === today} />
            </li>
          ))}
        </ul>
        <DayReadState
          read={read}
          count={patients.length}
          emptyText={<span data-role="res-rx-empty">{t.rxDoorDayNone}</span>}
        />
      </LayerFrame>
    </Layer>
  );
}
