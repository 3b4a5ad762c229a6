import type { Reservation } from "../../../data/records/bookings.ts";
import { touches } from "../../../kit/touches.ts";
import { FileOffer } from "../../staff-kit/booking-file/FileOffer.tsx";
import { NewFile } from "../../staff-kit/booking-file/NewFile.tsx";
import type { FileChoice } from "../../staff-kit/booking-file/use-link-file.ts";
import { WhoseBooking } from "../../staff-kit/booking-file/WhoseBooking.tsx";
import { useBoard } from "../board.ts";
import { useBookingFile } from "../use-booking-file.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import { bringNextHere } from "./next-in-view.ts";

type RowFileProps = { booking: Reservation; isArriving: boolean };

/** Offers a file in the row of somebody who is here. With it their arrival is done, and the list moves on. */
export function RowFile({ booking, isArriving }: RowFileProps) {
  const { open } = useBoard();
  const linkFile = useBookingFile();
  if (booking.perhapsOf) return <RowQuestion booking={booking} />;
  const pick = (file: FileChoice, button: HTMLElement) => {
    bringNextHere(button);
    stayInRow(editOf(button));
    return linkFile(booking, file, null);
  };
  return (
    <FileOffer
      {...{ booking, isArriving, NewFile }}
      onPick={pick}
      onOther={() => open({ what: "file", id: booking.id, patientId: null })}
    />
  );
}

/** What was pressed here goes. Whoever works by keyboard goes on at this button. */
const editOf = (pressed: Element) =>
  pressed.closest("article")?.querySelector<HTMLElement>("[data-res-edit]");
const stayInRow = (edit: HTMLElement | null | undefined) => edit?.focus({ preventScroll: true });

/** Before a file is looked for, people say whose the booking is. */
function RowQuestion({ booking }: { booking: Reservation }) {
  const linkFile = useBookingFile();
  const { editBookingContact } = useBookingWrites();
  return (
    <WhoseBooking
      booking={booking}
      onSelf={async (file, button) => {
        const edit = editOf(button);
        stayInRow(edit);
        const before = touches();
        // The question goes only with the answer, and the rows below it move up.
        if ((await linkFile(booking, file, null)) && edit && touches() === before) bringNextHere(edit);
      }}
      onOther={async (name, form) => {
        const edit = editOf(form);
        const before = touches();
        const isSaved = await editBookingContact(booking, { name }, false);
        if (isSaved && touches() === before) stayInRow(edit);
        return isSaved;
      }}
    />
  );
}
