import type { Reservation } from "../../../data/records/bookings.ts";
import { FileOffer } from "../../staff-kit/booking-file/FileOffer.tsx";
import { NewFile } from "../../staff-kit/booking-file/NewFile.tsx";
import type { FileChoice } from "../../staff-kit/booking-file/use-link-file.ts";
import { useBoard } from "../board.ts";
import { useBookingFile } from "../use-booking-file.ts";
import { bringNextHere } from "./next-in-view.ts";

type RowFileProps = { booking: Reservation; isArriving: boolean };

/** Offers a file in the row of somebody who is here. With it their arrival is done, and the list moves on. */
export function RowFile({ booking, isArriving }: RowFileProps) {
  const { open } = useBoard();
  const linkFile = useBookingFile();
  const pick = (file: FileChoice, button: HTMLElement) => {
    bringNextHere(button);
    // This button goes, and whoever works by keyboard stays in the row.
    button.closest("article")?.querySelector<HTMLElement>("[data-res-edit]")?.focus({ preventScroll: true });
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
