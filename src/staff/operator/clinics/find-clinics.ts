// Which clinics the console lists.
import type { ClinicSummary } from "../../../data/records/operator.ts";

/** More clinics than these can be folded up. */
export const FIRST_CLINICS = 12;

/** Anywhere in the clinic's names and cities, in either language. Without a search they all match. */
export function findClinics(clinics: ClinicSummary[], search: string): ClinicSummary[] {
  const wanted = search.trim().toLowerCase();
  return clinics.filter(({ name, nameAr, city, cityAr }) =>
    [name, nameAr, city, cityAr].join(" ").toLowerCase().includes(wanted),
  );
}
