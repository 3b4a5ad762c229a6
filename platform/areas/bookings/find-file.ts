// Whose file a booking belongs to. A family shares a phone, so the name has to agree too. In doubt it is nobody's, and staff
// choose: a visit in somebody else's file can harm both patients.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient } from "../../../src/data/records/patients.ts";
import { namesAgree } from "../../../src/data/tables/names-agree.ts";
import { foldName } from "../../../src/data/tables/search-text.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";

/** The patient's file, by its id, or else the one with this phone and name. */
export function findFile({ platform, who }: Call<Staff>, booking: Reservation): Patient | undefined {
  const { clinicId } = who;
  const byId = patientRecords.find(platform, clinicId, booking.patientId);
  if (byId) return byId;
  const found = patientsWithPhone(platform, clinicId, booking.mobilePhone)
    .flatMap((id) => patientRecords.find(platform, clinicId, id) ?? [])
    .filter((file) => mayBeOf(booking, file));
  const [oldest] = found;
  // Two files with one name are of one patient. Where names only begin alike, a girl may be called like her grandmother.
  return oldest && found.every((file) => haveOneName(oldest, file)) ? oldest : undefined;
}

/** Whether the booking's name is the one on the file. */
export const mayBeOf = ({ name, nameAr }: Pick<Reservation, "name" | "nameAr">, file: Patient): boolean =>
  namesAgree([name, nameAr], namesOf(file));

const namesOf = ({ fullName, fullNameAr }: Patient) => [fullName, fullNameAr];

const haveOneName = (one: Patient, other: Patient): boolean =>
  namesOf(one).some((name) => foldName(name) !== "" && namesOf(other).map(foldName).includes(foldName(name)));
