import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { countNames, haveSameName } from "../../../data/tables/names-agree.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";

/**
 * The patients' files with a booking's whole name, under any phone number: known patients call from new ones. Null until the
 * clinic itself has answered. Half the clinic has a name like "Ali" among theirs, so one name alone is not looked for.
 */
export function useFilesWithName({ name, nameAr }: Pick<Reservation, "name" | "nameAr">, isNeeded = true) {
  const [isWhole, isWholeAr] = [countNames(name) > 1, countNames(nameAr) > 1 && nameAr !== name];
  const ofName = useClinicReadWhen(isNeeded && isWhole, "listPatients", name);
  const ofNameAr = useClinicReadWhen(isNeeded && isWholeAr, "listPatients", nameAr);
  const searches = [isWhole ? [ofName] : [], isWholeAr ? [ofNameAr] : []].flat();

  const isKnown = searches.every(({ value, signals }) => value !== undefined && !signals.servedFromCache);
  const named = searches
    .flatMap(({ value }) => value ?? [])
    .filter((file) => haveSameName([name, nameAr], [file.fullName, file.fullNameAr]));
  const files: Patient[] = [...new Map(named.map((file) => [file.id, file])).values()];
  return {
    files: isKnown ? files : null,
    hasFailed: searches.some(({ failure, signals }) => failure || signals.transportFailed),
    retry() {
      for (const search of searches) search.retry();
    },
  };
}
