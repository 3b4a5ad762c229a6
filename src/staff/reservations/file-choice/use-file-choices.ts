import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { likeliestFirst } from "../../../data/tables/likeliest-first.ts";
import { useFilesWithName } from "../../staff-kit/booking-file/use-files-with-name.ts";
import { useFilesWithPhone } from "../../workspace/reads/use-files-with-phone.ts";

/** Of people with a common name the newest. The search finds the others. */
const MOST_NAMESAKES = 10;

type FileChoices = {
  withPhone: Patient[];
  /** Files under other phone numbers. */
  withName: Patient[];
};

/** Whose a booking may be, apart from the file that it has. `files` is null until the clinic has answered all of it. */
export function useFileChoices(booking: Reservation, isNeeded: boolean) {
  const ofPhone = useFilesWithPhone(booking.mobilePhone, isNeeded);
  const ofName = useFilesWithName(booking, isNeeded);
  const others = (files: Patient[]) => files.filter(({ id }) => id !== booking.patientId);
  const hasPhone = new Set(ofPhone.files?.map(({ id }) => id));
  const withName = ofName.files?.filter(({ id }) => !hasPhone.has(id)).slice(0, MOST_NAMESAKES);
  const files: FileChoices | null =
    isNeeded && ofPhone.files && withName
      ? { withPhone: likeliestFirst(booking, others(ofPhone.files)), withName: others(withName) }
      : null;
  return {
    files,
    hasFailed: ofPhone.hasFailed || ofName.hasFailed,
    retry() {
      ofPhone.retry();
      ofName.retry();
    },
  };
}
