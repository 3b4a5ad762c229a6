// The one sheet or dialog that is open over the appointment book.
import type { Reservation } from "../data/records/bookings.ts";
import type { DayKey } from "../data/records/session.ts";
import { AvailabilityDialog } from "../staff-kit/booking-hours/AvailabilityDialog.tsx";
import { LatePaper } from "../staff-kit/papers/LatePaper.tsx";
import { type Opened, useBoard } from "./board.ts";
import { QuickAddSheet } from "./booking-sheet/QuickAddSheet.tsx";
import { ReservationEditDialog } from "./edit/ReservationEditDialog.tsx";
import { RevertArrivalDialog } from "./edit/RevertArrivalDialog.tsx";
import { NotifyPatientsDialog } from "./notices/NotifyPatientsDialog.tsx";
import { PrescriptionDoor } from "./prescriptions/PrescriptionDoor.tsx";
import { PrescriptionPicker } from "./prescriptions/PrescriptionPicker.tsx";

/**
 * Turns the board's single `opened` value into the sheet or dialog that it names, or nothing when
 * it is null. As there is one value, two can't be open at once. All of them get the board's own
 * `close`, so closing goes through the board and not through the parent.
 */
type OpenedOverBookProps = {
  opened: Opened | null;
  rows: Reservation[];
  day: DayKey;
  /** Of the chosen day. */
  bookings: Reservation[];
  onBooked: (booking: Reservation) => void;
};

export function OpenedOverBook({ opened, rows, day, bookings, onBooked }: OpenedOverBookProps) {
  const { close } = useBoard();
  if (!opened) return null;
  // Only some of the things to open carry an id. The booking is looked up at each render, so the
  // dialogs get the present row, and show nothing once it has left `rows`.
  const booking = "id" in opened ? rows.find(({ id }) => id === opened.id) : undefined;
  switch (opened.what) {
    // The key starts the sheet afresh when it is to replace another booking, so that nothing typed
    // for the first one is carried over.
    case "sheet":
      return (
        <QuickAddSheet
          key={opened.prefill?.rebookedFromId}
          prefill={opened.prefill}
          onClose={close}
          onBooked={onBooked}
        />
      );
    // Keyed by the booking for the same reason: what was changed for one mustn't appear in
    // another.
    case "edit":
      return booking ? <ReservationEditDialog key={booking.id} booking={booking} onClose={close} /> : null;
    case "unarrive":
      return booking ? <RevertArrivalDialog booking={booking} onClose={close} /> : null;
    case "prescriptions":
      return <PrescriptionPicker day={day} bookings={bookings} onClose={close} />;
    case "prescription":
      return <PrescriptionDoor target={opened.target} onClose={close} />;
    // Opened for a patient and not for one visit, hence the null.
    case "invoice":
      return <LatePaper name="invoice" patientId={opened.patientId} visitId={null} onClose={close} />;
    case "notice":
      return <NotifyPatientsDialog onClose={close} />;
    case "hours":
      return <AvailabilityDialog onClose={close} />;
  }
}
