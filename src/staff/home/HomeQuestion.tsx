// In a row of the home: whose booking it is, before a file is offered.
import type { Reservation } from "../../data/records/bookings.ts";
import { touches } from "../../kit/touches.ts";
import { type Bookings, useLinkFile } from "../staff-kit/booking-file/use-link-file.ts";
import { WhoseBooking } from "../staff-kit/booking-file/WhoseBooking.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { stayInRow } from "./stay-in-row.ts";

const NOT_SAVED = { en: "The name wasn’t saved — try again", ar: "لم يُحفظ الاسم — أعد المحاولة" };

type HomeQuestionProps = { booking: Reservation; bookings: Bookings };

export function HomeQuestion({ booking, bookings }: HomeQuestionProps) {
  const { db, lang, showFailure } = useStaff();
  const linkFile = useLinkFile(bookings);
  const { id } = booking;

  // Resolves to true once the name is known to be stored, and to false after a failure was shown.
  async function nameOther(name: string, form: HTMLElement): Promise<boolean> {
    const before = touches();
    // A rejected update may still have been stored, so the booking is read again. It counts as
    // saved if it has the new name and `perhapsOf` is gone; a failed read counts as not saved.
    const saved = await db.updateReservation(id, { name, isSamePatient: false }).catch(async () => {
      // Perhaps only the answer was lost.
      const now = await db.getReservation(id).catch(() => null);
      return now?.name === name && !now.perhapsOf ? now : null;
    });
    if (!saved) {
      showFailure(NOT_SAVED[lang]);
      void bookings.reload();
      return false;
    }
    // Runs before `show`, since a booking without `perhapsOf` makes HomeFile draw the offer in
    // this form's place. It is skipped if `touches()` has changed during the save.
    if (touches() === before) stayInRow(form);
    bookings.show(id, saved);
    return true;
  }

  return (
    <WhoseBooking
      booking={booking}
      onSelf={(file, button) => {
        stayInRow(button);
        return linkFile(booking, file, null);
      }}
      onOther={nameOther}
    />
  );
}
