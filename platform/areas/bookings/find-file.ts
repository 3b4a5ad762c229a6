// Whose file a booking belongs to. A family shares a phone, so a child who is booked with it must not get the mother's file.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient } from "../../../src/data/records/patients.ts";
import { foldText } from "../../../src/data/tables/search-text.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";

/** The patient's file, by its id, or else the oldest with this phone that bears their first name. */
export function findFile({ platform, who }: Call<Staff>, booking: Reservation): Patient | undefined {
  const { clinicId } = who;
  const byId = patientRecords.find(platform, clinicId, booking.patientId);
  if (byId) return byId;
  const files = patientsWithPhone(platform, clinicId, booking.mobilePhone).flatMap(
    (id) => patientRecords.find(platform, clinicId, id) ?? [],
  );
  const booked = firstNames(booking.name, booking.nameAr);
  const namesOf = ({ fullName, fullNameAr }: Patient) => firstNames(fullName, fullNameAr);
  return (
    files.find((file) => namesOf(file).some((name) => booked.includes(name))) ??
    // Written in the other script, it can be the same name.
    files.find(
      (file) => !namesOf(file).some((name) => booked.some((other) => isArabic(name) === isArabic(other))),
    )
  );
}

/** "عبد الله" is also written "عبدالله". */
const firstNames = (...names: string[]): string[] =>
  names.flatMap((name) => /^(عبد )?\S+/.exec(foldText(name).trim())?.[0].replace(" ", "") ?? []);

const isArabic = (name: string): boolean => /\p{Script=Arabic}/u.test(name);
