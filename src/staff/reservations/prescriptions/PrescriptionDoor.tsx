// Opens the prescription of a booking's patient. Without a file there is nothing to print from, so it has to be chosen
// first.
import { useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { namesOnFile } from "../../../data/tables/name-on-file.ts";
import type { LinkedFile } from "../../staff-kit/booking-file/use-link-file.ts";
import { LatePaper } from "../../staff-kit/papers/LatePaper.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FileChoiceDialog } from "../file-choice/FileChoiceDialog.tsx";

type PrescriptionDoorProps = { booking: Reservation; onClose: () => void };

/**
 * Decides between two dialogs by whether a patient is known. Linking a file sets state here, and
 * the next render shows the prescription in place of the choice, without closing the door.
 */
export function PrescriptionDoor({ booking, onClose }: PrescriptionDoorProps) {
  const { isAr } = useStaff();
  const [linked, setLinked] = useState<LinkedFile | null>(null);
  // The file just linked goes first, as the `booking` passed in may still be without one. The
  // title follows the same order: the linked file's name, then the name on file from the booking.
  const patientId = linked?.id ?? booking.patientId;
  const { fileName, fileNameAr } = namesOnFile(booking);
  if (!patientId) return <FileChoiceDialog booking={booking} onClose={onClose} onLinked={setLinked} />;
  return (
    <LatePaper
      name="prescription"
      initialMode="rx"
      patientId={patientId}
      titleNote={linked?.fullName || inLanguage(fileName, fileNameAr, isAr)}
      sheetDate={booking.slotStart}
      bookedWith={booking.assignedClinicianId}
      onClose={onClose}
    />
  );
}
