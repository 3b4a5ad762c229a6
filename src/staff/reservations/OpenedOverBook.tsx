// The one sheet or dialog that is open over the appointment book.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import { AvailabilityDialog } from "../staff-kit/booking-hours/AvailabilityDialog.tsx";
import { LatePaper } from "../staff-kit/papers/LatePaper.tsx";
import type { AnyRead } from "../workspace/reads/use-read.ts";
import { type Opened, useBoard } from "./board.ts";
import { QuickAddSheet, type QuickAddSheetProps } from "./booking-sheet/QuickAddSheet.tsx";
import { OtherDayArrivalDialog, RevertArrivalDialog } from "./edit/ArrivalQuestions.tsx";
import { ReservationEditDialog } from "./edit/ReservationEditDialog.tsx";
import { FileChoiceDialog } from "./file-choice/FileChoiceDialog.tsx";
import { NotifyPatientsDialog } from "./notices/NotifyPatientsDialog.tsx";
import { PrescriptionDoor } from "./prescriptions/PrescriptionDoor.tsx";
import { PrescriptionPicker } from "./prescriptions/PrescriptionPicker.tsx";

/**
 * What may be open, and the bookings it can refer to. A sheet or dialog that was opened for an id
 * is looked up in `rows`, while the picker for prescriptions gets `bookings`.
 */
type OpenedOverBookProps = {
  opened: Opened | null;
  rows: Reservation[];
  read: AnyRead;
  day: DayKey;
  today: DayKey;
  /** Of the chosen day. */
  bookings: Reservation[];
  onBooked: QuickAddSheetProps["onBooked"];
};

export function OpenedOverBook(props: OpenedOverBookProps) {
  const { opened, rows, read, day, today, bookings, onBooked } = props;
  const { close } = useBoard();
  if (!opened) return null;
  // Looked up again at each render, so an open dialog shows the booking as it was last read. If
  // its row has gone, this is undefined and the dialogs that need a booking show nothing.
  const booking = "id" in opened ? rows.find(({ id }) => id === opened.id) : undefined;
  switch (opened.what) {
    // The key is the missed booking that is being booked again. Another one mounts a new sheet, so
    // that nothing typed for the first is carried over.
    case "sheet":
      return (
        <QuickAddSheet
          key={opened.prefill?.rebookedFromId}
          prefill={opened.prefill}
          day={day}
          onClose={close}
          onBooked={onBooked}
        />
      );
    // Keyed by the booking, so that steps begun for one don't appear in the dialog of another.
    case "edit":
      return booking ? (
        <ReservationEditDialog
          key={booking.id}
          booking={booking}
          isToMove={opened.isToMove}
          onClose={close}
        />
      ) : null;
    case "unarrive":
      return booking ? <RevertArrivalDialog booking={booking} onClose={close} /> : null;
    case "arriveOtherDay":
      return booking ? <OtherDayArrivalDialog booking={booking} onClose={close} /> : null;
    case "prescriptions":
      return <PrescriptionPicker {...{ day, today, bookings, read }} onClose={close} />;
    // This carries the booking itself instead of an id, so the door stays open even when the row
    // is no longer among `rows`. A booking that had a file when the door was opened is kept as it
    // was.
    case "prescription": {
      const { booking: asked } = opened;
      // The patient's file may come while the door is open: by the answer to the arrival, or with another name for the booking.
      const now = asked.patientId ? asked : (rows.find(({ id }) => id === asked.id) ?? asked);
      return <PrescriptionDoor booking={now} onClose={close} />;
    }
    // The dialog was opened for a certain patientId, and it goes as soon as the row has a
    // different one.
    case "file":
      // A colleague may have chosen one meanwhile. The row shows it.
      return booking?.patientId === opened.patientId ? (
        <FileChoiceDialog booking={booking} onClose={close} onLinked={close} />
      ) : null;
    case "invoice":
      return <LatePaper name="invoice" patientId={opened.patientId} visitId={null} onClose={close} />;
    case "notice":
      return <NotifyPatientsDialog onClose={close} />;
    case "hours":
      return <AvailabilityDialog onClose={close} />;
  }
}
