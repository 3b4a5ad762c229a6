// A booking may lead to the file of somebody else: a father books for his son, or a name was corrected after the arrival.
// Wherever it does, the screen says whose file it is.
import type { Reservation } from "../records/bookings.ts";
import { inLanguage } from "./in-language.ts";
import { haveSameName } from "./names-agree.ts";

type Booking = Pick<Reservation, "patientId" | "name" | "nameAr" | "fileName" | "fileNameAr">;

/** The name on the booking's file; null where the booking has the same name, or no file. */
export function nameOfOtherFile(booking: Booking, isAr: boolean): string | null {
  const [fileName, fileNameAr] = [booking.fileName ?? "", booking.fileNameAr ?? ""];
  if (!booking.patientId || haveSameName([booking.name, booking.nameAr], [fileName, fileNameAr])) return null;
  return inLanguage(fileName, fileNameAr, isAr) || null;
}

/** The changes of a booking that gets another name. Its file keeps its own. */
export const withNewName = (booking: Booking, name: string) => ({
  name,
  nameAr: "",
  fileName: booking.fileName ?? booking.name,
  fileNameAr: booking.fileNameAr ?? booking.nameAr,
});
