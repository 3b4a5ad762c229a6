// A titled list of bookings: the title, their number, and the rows or a text that says there are none, once that is known.
import type { ReactNode } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { countPill, emptyLine } from "../staff-kit/board/board-styles.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./home-card.module.css";

type HomeListProps = {
  title: string;
  bookings: Reservation[];
  row: (booking: Reservation) => ReactNode;
  emptyText: string;
  /** Otherwise more may be on its way. */
  isKnown: boolean;
  /** `data-role` of the rows' box. */
  rowsRole: string;
  rowsClass?: string;
  /** Shown between the head and the rows. */
  notice?: ReactNode;
};

export function HomeList(props: HomeListProps) {
  const { title, bookings, row, emptyText, isKnown, rowsRole, rowsClass, notice } = props;
  const { t } = useStaff();
  return (
    <>
      <header
        className={bookings.length > 0 || notice ? styles.head : styles.headOfEmpty}
        data-role="home-board-head"
      >
        <h2 className={styles.title} tabIndex={-1}>
          {title}
        </h2>
        {bookings.length > 0 && <span style={countPill}>{bookings.length}</span>}
      </header>
      {notice}
      <div className={rowsClass} data-role={rowsRole}>
        {bookings.length > 0 ? (
          <ul className={styles.list}>{bookings.map(row)}</ul>
        ) : (
          !notice && <p style={emptyLine}>{isKnown ? emptyText : t.skLoading}</p>
        )}
      </div>
    </>
  );
}
