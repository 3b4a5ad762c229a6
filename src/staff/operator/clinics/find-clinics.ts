// Which clinics the console lists.
import type { ClinicSummary } from "../../../data/records/operator.ts";
import { searchNames } from "../../../data/tables/search-text.ts";

/** More clinics than these can be folded up. */
export const FIRST_CLINICS = 12;

/** In the clinic's name and city, in either language. Without a search they all match. */
export function findClinics(clinics: ClinicSummary[], search: string): ClinicSummary[] {
  const isNamed = searchNames(search);
  return clinics.filter(({ name, nameAr, city, cityAr }) =>
    isNamed([name, city].join(" "), [nameAr, cityAr].join(" ")),
  );
}
