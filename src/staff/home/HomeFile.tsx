/*
 * Gives a booking without a file the means to get one. While `perhapsOf` is set, the question
 * whose booking it is comes first; otherwise the offer of a file shows at once. A picked file goes
 * through `linkFile`, and its promise is returned to the offer.
 */
import type { Reservation } from "../../data/records/bookings.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { linkToBooking } from "../staff-kit/board/days.ts";
import { FileOffer } from "../staff-kit/booking-file/FileOffer.tsx";
import { type Bookings, useLinkFile } from "../staff-kit/booking-file/use-link-file.ts";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { HomeQuestion } from "./HomeQuestion.tsx";
import { stayInRow } from "./stay-in-row.ts";

export type HomeFileProps = { booking: Reservation; bookings: Bookings };

/** Offers a file for a patient who is here without one. The appointment book has the whole choice. */
export function HomeFile({ booking, bookings }: HomeFileProps) {
  const router = useShellRouter();
  const zone = useClinicZone();
  const linkFile = useLinkFile(bookings);
  // Stands below the hooks because `perhapsOf` can be cleared between two renders, and React needs
  // the same hooks in each.
  if (booking.perhapsOf) return <HomeQuestion {...{ booking, bookings }} />;
  return (
    <FileOffer
      booking={booking}
      onPick={(file, button) => {
        stayInRow(button);
        return linkFile(booking, file, null);
      }}
      onOther={() => router.push(linkToBooking(booking, zone))}
    />
  );
}
