import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { countNames, haveSameName } from "../../../data/tables/names-agree.ts";
import { likeliestFirst } from "../../staff-kit/booking-file/likeliest-first.ts";
import { useFilesWithPhone } from "../../staff-kit/booking-file/use-files-with-phone.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";

/** Of people with a common name the newest. The search finds the others. */
const MOST_NAMESAKES = 10;

type FileChoices = {
  withPhone: Patient[];
  /** Files under other phone numbers: known patients call from new ones. */
  withName: Patient[];
};

/** Whose a booking may be, apart from the file that it has. `files` is null until the clinic has answered all of it. */
export function useFileChoices(booking: Reservation) {
  const { name, nameAr, mobilePhone, patientId } = booking;
  const ofPhone = useFilesWithPhone(mobilePhone);
  // Half the clinic has a name like "Ali" among theirs, and it tells nobody apart.
  const [isWhole, isWholeAr] = [countNames(name) > 1, countNames(nameAr) > 1 && nameAr !== name];
  const ofName = useClinicReadWhen(isWhole, "listPatients", name);
  const ofNameAr = useClinicReadWhen(isWholeAr, "listPatients", nameAr);
  const searches = [isWhole ? [ofName] : [], isWholeAr ? [ofNameAr] : []].flat();

  const isKnown = searches.every(({ value, signals }) => value !== undefined && !signals.servedFromCache);
  const others = (files: Patient[]) => files.filter(({ id }) => id !== patientId);
  const hasPhone = new Set(ofPhone.files?.map(({ id }) => id));
  const named = searches
    .flatMap(({ value }) => value ?? [])
    .filter((file) => haveSameName([name, nameAr], [file.fullName, file.fullNameAr]));
  const withName = [...new Map(named.map((file) => [file.id, file])).values()]
    .filter(({ id }) => !hasPhone.has(id))
    .slice(0, MOST_NAMESAKES);
  const files: FileChoices | null =
    ofPhone.files && isKnown
      ? { withPhone: likeliestFirst(booking, others(ofPhone.files)), withName: others(withName) }
      : null;
  return {
    files,
    hasFailed:
      ofPhone.hasFailed || searches.some(({ failure, signals }) => failure || signals.transportFailed),
    retry() {
      ofPhone.retry();
      for (const search of searches) search.retry();
    },
  };
}
