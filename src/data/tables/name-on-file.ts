// A booking may lead to the file of somebody else: a father books for his son, or a name was corrected after the arrival.
// Wherever it does, the screen says whose file it is.
import type { Reservation } from "../records/bookings.ts";
import { inLanguage } from "./in-language.ts";
import { haveSameName } from "./names-agree.ts";

type Booking = Pick<Reservation, "patientId" | "name" | "nameAr" | "fileName" | "fileNameAr">;

/** The name on the booking's file; null where the booking has the same name, or no file. */
export function nameOfOtherFile(booking: Booking, isAr: boolean): string | null {
  const [fileName, fileNameAr] = [booking.fileName ?? "", booking.fileNameAr ?? ""];
  const shown = inLanguage(fileName, fileNameAr, isAr);
  if (!booking.patientId || !shown) return null;
  return haveSameName([booking.name, booking.nameAr], [fileName, fileNameAr]) ? null : shown;
}

/** The names on the booking's file. The platform only sends them where the booking has others. */
export const namesOnFile = ({ name, nameAr, fileName, fileNameAr }: Booking) => ({
  fileName: fileName ?? name,
  fileNameAr: fileNameAr ?? nameAr,
});

/** The changes of a booking that gets another name. Its file keeps its own, unless the clinic corrects that too. */
export const withNewName = (booking: Booking, name: string) => ({
  name,
  nameAr: "",
  ...namesOnFile(booking),
});
