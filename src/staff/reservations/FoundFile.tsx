// Says whose file the clinic has found for a booking by name and phone, and lets go of it.
import type { Reservation } from "../../data/records/bookings.ts";
import { namesOnFile } from "../../data/tables/name-on-file.ts";
import { Icon } from "../../kit/Icon.tsx";
import { ANOTHER_PERSON, useFoundFile } from "../staff-kit/booking-file/use-found-file.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./line-with-button.module.css";
import { useBookingFile } from "./use-booking-file.ts";
import { useBookingWrites } from "./use-booking-writes.ts";

/**
 * The hook gives back a function, which is asked about this one booking. Found is mounted only
 * when there is an answer, so its own hooks run only then.
 */
export function FoundFile({ booking }: { booking: Reservation }) {
  const found = useFoundFile()(booking);
  return found && <Found booking={booking} whose={found} />;
}

function Found({ booking, whose }: { booking: Reservation; whose: string }) {
  const { lang } = useStaff();
  const { editBookingContact } = useBookingWrites();
  const linkFile = useBookingFile();
  // Handed to the edit below as its way back. It uses the booking as it was at this render, so the
  // patientId is still the one from before the edit. A booking without one has nothing to link
  // again.
  const putBack = () => {
    const { fileName, fileNameAr } = namesOnFile(booking);
    const file = booking.patientId && { id: booking.patientId, fullName: fileName, fullNameAr: fileNameAr };
    if (file) void linkFile(booking, file, null);
  };
  const letGo = (button: Element) => {
    // This button goes, and whoever works by keyboard stays with the booking.
    const edit = "[data-res-edit], [data-res-edit-open], [data-res-edit-contact-open]";
    // The focus moves before the write begins, while the button still stands inside its article
    // and can find it.
    button.closest("article")?.querySelector<HTMLElement>(edit)?.focus({ preventScroll: true });
    void editBookingContact(booking, { name: booking.name }, false, putBack);
  };
  return (
    <p className={styles.line} data-role="res-found-file">
      <span>
        <Icon name="file" /> {whose}
      </span>
      <button type="button" onClick={({ currentTarget }) => letGo(currentTarget)}>
        {ANOTHER_PERSON[lang]}
      </button>
    </p>
  );
}
