// What staff do with a booking: say whether the patient is here, print a prescription, edit. A double click counts as one
// press, because the first one brings new buttons under the finger.

import { type MouseEvent, useRef } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { unfoldedIntoView } from "../../../kit/into-view.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { touches } from "../../../kit/touches.ts";
import { dayKeyOf } from "../../staff-kit/board/days.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isBeingChanged, useBookingWrites } from "../use-booking-writes.ts";
import { bringNextHere, hasJustRested, useFasterColleague } from "./next-in-view.ts";
import styles from "./RowActions.module.css";

const once = (act: (event: MouseEvent) => void) => (event: MouseEvent) => {
  if (!isSecondPress(event) || hasJustRested(event.currentTarget)) act(event);
};

export function RowActions({ booking }: { booking: Reservation }) {
  const { t } = useStaff();
  const { open } = useBoard();
  const { expectAgain } = useBookingWrites();
  const { id, status } = booking;
  const isHere = isArrivedStatus(status);
  const edit = useRef<HTMLButtonElement>(null);
  return (
    // What an arrival adds stands first, so that the button that was pressed doesn't move.
    <div className={styles.actions}>
      {isHere && (
        <button
          type="button"
          className={styles.rx}
          aria-label={t.rxDoor}
          title={t.rxDoor}
          onClick={once(() => open({ what: "prescription", booking }))}
          data-res-rx=""
        >
          <Icon name="prescription" /> <span>{t.rxDoor}</span>
        </button>
      )}
      {status === "booked" && <span className={styles.room} />}
      {(status === "booked" || isHere) && <ArrivalToggle booking={booking} />}
      {status === "no_show" && (
        <button
          type="button"
          onClick={once(() => {
            // This button goes, and whoever works by keyboard stays in the row.
            edit.current?.focus({ preventScroll: true });
            void expectAgain(id);
          })}
          data-res-expect-again=""
        >
          {t.resNoShowTakeBack}
        </button>
      )}
      <button
        ref={edit}
        type="button"
        className={styles.edit}
        aria-label={t.resEdit}
        title={t.resEdit}
        onClick={once(() => open({ what: "edit", id }))}
        data-res-edit=""
      >
        <Icon name="pencil" /> <span>{t.resEdit}</span>
      </button>
    </div>
  );
}

/** Shows where the patient is, and only the other side can be pressed. */
function ArrivalToggle({ booking }: { booking: Reservation }) {
  const { t } = useStaff();
  const { open, zone } = useBoard();
  const { id, status } = booking;
  const { recordArrival } = useBookingWrites();
  const isOnline = useIsOnline();
  const isHere = isArrivedStatus(status);
  const colleague = useFasterColleague(isHere);
  /** Also again, when the clinic doesn't know yet that this arrival was taken back. */
  const mayArrive = () => status === "booked" || (status === "arrived" && isBeingChanged(id));
  const arrive = ({ currentTarget }: MouseEvent) => {
    const isWaiting = mayArrive();
    if (dayKeyOf(booking, zone) !== todayKeyInTz(zone)) {
      if (isWaiting) open({ what: "arriveOtherDay", id });
      return;
    }
    const mayNeedFile = !booking.patientId && isOnline;
    // Whoever presses “Arrived” where it has been lit for longer doesn't expect the next patient there.
    if (!mayNeedFile && (isWaiting || colleague.wasFaster())) bringNextHere(currentTarget);
    if (!isWaiting) return;
    colleague.noteOwn();
    const before = touches();
    void recordArrival(id).then((isDone) => {
      if (!mayNeedFile || touches() !== before) return;
      if (isDone) bringNextHere(currentTarget);
      // It moves on when staff have chosen the file. What they are asked may have come with the answer.
      else unfoldedIntoView(currentTarget.closest("article"));
    });
  };
  const side = (isPressed: boolean, act: ((event: MouseEvent) => void) | false) => ({
    type: "button" as const,
    "aria-pressed": isPressed,
    "aria-disabled": !act,
    tabIndex: act ? 0 : -1,
    onClick: act ? once(act) : undefined,
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
    <div
      role="group"
      aria-label={`${t.resArrived} / ${t.resNotArrived}`}
      className={styles.toggle}
      data-role="res-arrive-toggle"
    >
      <button
        {...side(!isHere, status === "arrived" && (() => open({ what: "unarrive", id })))}
        data-res-notarrived=""
      >
        {t.resNotArrived}
      </button>
      <button {...side(isHere, mayArrive() && arrive)} onClick={once(arrive)} data-res-arrive="">
        <Icon name="tick" /> {t.resArrived}
      </button>
    </div>
  );
}
