// Whose a booking is: the one rule for new bookings, corrected names and arrivals. A visit in somebody else's file can harm
// both patients, so the platform only links a file that is certain. In all other cases staff choose.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient } from "../../../src/data/records/patients.ts";
import { countNames, haveSameName, namesAgree } from "../../../src/data/tables/names-agree.ts";
import type { Platform } from "../../core/platform.ts";
import type { Stored } from "../../core/store.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";

/** How a booking got its file: staff chose it, or the platform found it by itself. */
export type FoundBy = "staff" | "booking" | "correction" | "arrival";

type Named = Pick<Reservation, "name" | "nameAr">;

const namesOf = ({ fullName, fullNameAr }: Patient) => [fullName, fullNameAr];

/** The booking has the file's own name, however it is written. */
export const isNamedLike = ({ name, nameAr }: Named, file: Patient): boolean =>
  haveSameName([name, nameAr], namesOf(file));

/** One name may be the beginning of the other. */
export const mayBeOf = ({ name, nameAr }: Named, file: Patient): boolean =>
  namesAgree([name, nameAr], namesOf(file));

/** The booking's own file, or else the one that is certain. */
export const findFile = (platform: Platform, clinicId: string, booking: Reservation): Patient | undefined =>
  patientRecords.find(platform, clinicId, booking.patientId) ?? certainFile(platform, clinicId, booking);

/**
 * The only file that has this phone and this whole name of two names or more. A family shares a phone, a girl may be called
 * like her grandmother, and a patient may have two files.
 */
export function certainFile(
  platform: Platform,
  clinicId: string,
  booking: Named & Pick<Reservation, "mobilePhone">,
): Patient | undefined {
  const [file, ...others] = patientsWithPhone(platform, clinicId, booking.mobilePhone)
    .flatMap((id) => patientRecords.find(platform, clinicId, id) ?? [])
    .filter((file) => mayBeOf(booking, file));
  if (!file || others.length > 0) return undefined;
  const [name, nameAr] = [booking.name, booking.nameAr].map((name) => (countNames(name) > 1 ? name : ""));
  return isNamedLike({ name: name ?? "", nameAr: nameAr ?? "" }, file) ? file : undefined;
}

/** What the store knows of a booking's files besides the present one. */
type FileTraces = {
  fileFoundBy: FoundBy | null;
  formerPatientId: string | null;
  bookedInPortalOf: string | null;
  createdBy: string | null;
};

/**
 * Earlier versions didn't note how they had found a file, and one name that agreed was enough for them. So it counts as found by
 * the arrival, which can be taken back.
 */
export const readFileTraces = ({ store }: Platform, { id }: Pick<Reservation, "id">): FileTraces =>
  store.get<FileTraces>(
    `select coalesce(fileFoundBy, iif(isFileAdded, 'arrival', null)) as fileFoundBy,
       formerPatientId, bookedInPortalOf, createdBy
     from reservations where id = ?`,
    id,
  ) as FileTraces;

/** The columns of a booking that gets this file, or none. */
export function withFile(
  platform: Platform,
  booking: Reservation,
  patientId: string | null,
  foundBy: FoundBy | null,
): { patientId: string | null } & Record<string, Stored> {
  const { fileFoundBy, bookedInPortalOf, createdBy, ...traces } = readFileTraces(platform, booking);
  // A file that somebody chose is remembered rather than one that the platform found: that one it finds again.
  const isFound = fileFoundBy !== null && fileFoundBy !== "staff";
  const formerPatientId = isFound
    ? (traces.formerPatientId ?? booking.patientId)
    : (booking.patientId ?? traces.formerPatientId);
  const isFromPortal = booking.channel === "website" && !createdBy && !fileFoundBy;
  return {
    patientId,
    fileFoundBy: foundBy,
    formerPatientId: formerPatientId === patientId ? null : formerPatientId,
    // It stays in the portal where it was booked, whoever comes.
    bookedInPortalOf: bookedInPortalOf ?? (isFromPortal ? booking.patientId : null),
  };
}

/** SQL: the booking stands in the portal of `:patientId`. Whoever booked it there for somebody else has its phone number. */
export const IS_IN_PORTAL = `(reservations.patientId = :patientId or reservations.bookedInPortalOf = :patientId
  and reservations.phoneKey = (select phoneKey from patients where id = :patientId))`;

/** SQL: somebody who uses the portal has the booking there. */
export const HAS_PORTAL_CARD = `exists (
  select 1 from patients join portalUsers on portalUsers.patientId = patients.id
  where patients.id in (reservations.patientId, reservations.bookedInPortalOf)
    and (patients.id = reservations.patientId or patients.phoneKey = reservations.phoneKey)
    and portalUsers.status = 'active' and portalUsers.archivedAt is null and patients.archivedAt is null)`;

/** SQL: its patient has another visit at the same time. Nobody needs to hear when one of the two is tidied up. */
export const IS_DOUBLE = `exists (
  select 1 from reservations as other
  where other.patientId = reservations.patientId and other.slotStart = reservations.slotStart
    and other.id <> reservations.id and other.status in ('booked', 'arrived', 'completed') and other.archivedAt is null)`;

/** Whether one of these conditions holds for the booking. */
export const holds = ({ store }: Platform, { id }: Pick<Reservation, "id">, condition: string): boolean =>
  store.get(`select 1 from reservations where id = ? and ${condition}`, id) !== undefined;

/** In whose portals the booking stands. */
export const patientsOf = (
  { store }: Platform,
  { id, patientId }: Pick<Reservation, "id" | "patientId">,
): string[] => {
  const booker = store.get<{ bookedInPortalOf: string }>(
    `select bookedInPortalOf from reservations join patients on patients.id = bookedInPortalOf
     where reservations.id = ? and reservations.phoneKey = patients.phoneKey and patients.archivedAt is null`,
    id,
  );
  return [...new Set([patientId, booker?.bookedInPortalOf])].filter((id) => typeof id === "string");
};
