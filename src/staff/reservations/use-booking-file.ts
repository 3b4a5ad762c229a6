import type { Reservation } from "../../data/records/bookings.ts";
import type { Id } from "../../data/records/session.ts";
import { type FileChoice, useLinkFile } from "../staff-kit/booking-file/use-link-file.ts";
import { useBoard } from "./board.ts";
import { isSavedByNow } from "./use-booking-writes.ts";

/** `useLinkFile` for the appointment book, where the booking may have got another name a moment before. */
export function useBookingFile() {
  const { write, relist } = useBoard();
  const linkFile = useLinkFile({ show: (id, saved) => write(id, saved, async () => saved), reload: relist });
  return async (booking: Reservation, choice: FileChoice, instead: Id | null) =>
    (await isSavedByNow(booking.id)) ? linkFile(booking, choice, instead) : null;
}
