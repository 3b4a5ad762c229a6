// Whose a booking is: the one rule for new bookings, corrected names and arrivals. A visit in somebody else's file can harm
// both patients, so by itself the platform only links a file that is certain. A booking is in one of three states:
//
// - It has a file, `patientId`. `fileFoundBy` says how it got that, and is null if its patient booked it in their portal.
// - Staff are asked whether it is for whoever booked it, `perhapsOf`, who may have written about somebody else.
// - Staff choose: it has neither. The file that is certain may still be found, when its name or phone is corrected or its patient
//   arrives. The arrival may also find whom to ask about.
//
// In each state it also remembers:
//
// - `formerPatientId`: whose file it had before it got another one, or another person's name.
// - `refusedPatientId`: for whom it isn't, as staff have said.
// - `bookedInPortalOf`: in whose portal it was booked, or under whose name at the desk, once it has had another file or none. They
//   have it in their portal.
//
// Whoever stores a `patientId` may read null afterwards, because `askWhose` takes it off where staff have to be asked.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient } from "../../../src/data/records/patients.ts";
import { mayBeForSomebodyElse, mayBeForTheirChild } from "../../../src/data/tables/for-somebody-else.ts";
import { countNames, haveSameName, isNamedIn, namesAgree } from "../../../src/data/tables/names-agree.ts";
import { dayAndTime } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { addToSql, type Store, type Stored } from "../../core/store.ts";
import { dayOfVisit, visitsOfPatient } from "../chart/visits.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";

/** How a booking got its file: staff chose it, or the platform found it by itself. */
export type FoundBy = "staff" | "booking" | "correction" | "arrival";

type Named = Pick<Reservation, "name" | "nameAr">;

type NamedFile = Pick<Patient, "fullName" | "fullNameAr">;

const namesOf = ({ fullName, fullNameAr }: NamedFile) => [fullName, fullNameAr];

/** The booking has the file's own name, however it is written. */
export const isNamedLike = ({ name, nameAr }: Named, file: NamedFile): boolean =>
  haveSameName([name, nameAr], namesOf(file));

/** One name may be the beginning of the other. */
export const mayBeOf = ({ name, nameAr }: Named, file: NamedFile): boolean =>
  namesAgree([name, nameAr], namesOf(file));

/** The booking's own file, or else the one that is certain. None as long as staff have to say whose it is. */
export function findFile(platform: Platform, clinicId: string, booking: Reservation): Patient | undefined {
  const file = likelyFile(platform, clinicId, booking);
  return file?.id === booking.patientId || !isInDoubt(platform, booking) ? file : undefined;
}

/**
 * The booking's own file, or else whose it may be, also if their own words name somebody else. Until staff say whose it is, it is
 * their miss if nobody comes.
 */
export const likelyFile = (platform: Platform, clinicId: string, booking: Reservation): Patient | undefined =>
  patientRecords.find(platform, clinicId, booking.patientId) ??
  patientRecords.find(platform, clinicId, booking.perhapsOf) ??
  certainFile(platform, clinicId, booking, readFileTraces(platform, booking).refusedPatientId);

/** The patient's own words or the complaint may name somebody else, and staff haven't said yet whose the booking is. */
export const isInDoubt = (platform: Platform, booking: Reservation): boolean =>
  Boolean(booking.perhapsOf) ||
  ((mayBeForSomebodyElse(booking.note ?? "") || mayBeForTheirChild(booking.chiefComplaint)) &&
    !readFileTraces(platform, booking).refusedPatientId);

/**
 * The only file that has this phone and this whole name of two names or more. A family shares a phone, a girl may be called
 * like her grandmother, and a patient may have two files. `refused`: staff have said that this file is a namesake's.
 */
export function certainFile(
  platform: Platform,
  clinicId: string,
  booking: Named & Pick<Reservation, "mobilePhone">,
  refused: string | null = null,
): Patient | undefined {
  const [file, ...others] = patientsWithPhone(platform, clinicId, booking.mobilePhone)
    .flatMap((id) => patientRecords.find(platform, clinicId, id) ?? [])
    .filter((file) => mayBeOf(booking, file));
  if (!file || others.length > 0 || file.id === refused) return undefined;
  const [name, nameAr] = [booking.name, booking.nameAr].map((name) => (countNames(name) > 1 ? name : ""));
  return isNamedLike({ name: name ?? "", nameAr: nameAr ?? "" }, file) ? file : undefined;
}

/** What the store knows of a booking's files besides the present one. */
type FileTraces = {
  fileFoundBy: FoundBy | null;
  formerPatientId: string | null;
  refusedPatientId: string | null;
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
       formerPatientId, refusedPatientId, bookedInPortalOf, createdBy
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
  const { fileFoundBy, refusedPatientId, ...traces } = readFileTraces(platform, booking);
  // A file that somebody chose is remembered rather than one that the platform found: that one it finds again.
  const isFound = fileFoundBy !== null && fileFoundBy !== "staff";
  const formerPatientId =
    isFound || booking.patientId === patientId
      ? (traces.formerPatientId ?? booking.patientId)
      : (booking.patientId ?? traces.formerPatientId);
  return {
    patientId,
    fileFoundBy: foundBy,
    formerPatientId: formerPatientId === patientId ? null : formerPatientId,
    refusedPatientId: refusedPatientId === patientId ? null : refusedPatientId,
    perhapsOf: null,
    bookedInPortalOf: bookerOf(platform, booking),
  };
}

/**
 * The kind of visit, for a booking that gets this file. Until then it was that of whoever has the phone number, or as the form had
 * it. A visit of the same day may be this one: some dentists write before reception records the arrival.
 */
export function intentIn(
  platform: Platform,
  clinicId: string,
  { patientId, slotStart, visitIntent, channel }: Planned,
  file: Patient,
): Reservation["visitIntent"] {
  if (patientId === file.id) return visitIntent;
  const day = dayAndTime(platform, clinicId, slotStart).dateKey;
  const wasHere = visitsOfPatient(platform, file.id).some(
    (visit) => dayOfVisit(platform, clinicId, visit) < day,
  );
  if (wasHere) return visitIntent === "new_patient" ? "follow_up" : visitIntent;
  return visitIntent === "follow_up" && channel === "website" ? "new_patient" : visitIntent;
}

type Planned = Pick<Reservation, "patientId" | "slotStart" | "visitIntent" | "channel">;

/**
 * The columns of a booking that staff make. In place of a missed one it is as certain as it was there whose it is: what the patient
 * wrote goes along, and the question with it.
 */
export function fileOfNew(
  platform: Platform,
  clinicId: string,
  wanted: Named & Planned & Pick<Reservation, "mobilePhone">,
  missed: Reservation | undefined,
): { patientId: string | null } & Record<string, Stored> {
  const { patientId } = wanted;
  const traces = missed && readFileTraces(platform, missed);
  const bookedInPortalOf = missed ? bookerOf(platform, missed) : null;
  const perhaps = patientRecords.find(platform, clinicId, missed?.perhapsOf);
  if (perhaps && (patientId ? patientId === perhaps.id : mayBeOf(wanted, perhaps))) {
    // Their words go along too, but staff may write another complaint.
    return { patientId: null, perhapsOf: perhaps.id, bookedInPortalOf: bookedInPortalOf ?? perhaps.id };
  }
  if (patientId) {
    const isAsBefore = patientId === missed?.patientId;
    return {
      patientId,
      fileFoundBy: isAsBefore ? traces?.fileFoundBy : "staff",
      refusedPatientId: isAsBefore ? traces?.refusedPatientId : null,
      bookedInPortalOf,
    };
  }
  // Staff have written another name than that of whoever missed it.
  const first = patientRecords.find(platform, clinicId, missed?.patientId) ?? perhaps;
  const refusedPatientId = first && !mayBeOf(wanted, first) ? first.id : (traces?.refusedPatientId ?? null);
  const found = certainFile(platform, clinicId, wanted, refusedPatientId);
  return {
    patientId: found?.id ?? null,
    fileFoundBy: found ? "booking" : null,
    visitIntent: found ? intentIn(platform, clinicId, wanted, found) : wanted.visitIntent,
    refusedPatientId,
    bookedInPortalOf,
  };
}

/** Who booked it in their portal. It stays there, whoever comes. */
export function bookerOf(platform: Platform, booking: Reservation): string | null {
  const { bookedInPortalOf, fileFoundBy, createdBy } = readFileTraces(platform, booking);
  const isFromPortal = booking.channel === "website" && !createdBy && !fileFoundBy;
  return bookedInPortalOf ?? (isFromPortal ? booking.patientId : null);
}

addToSql("mayBeForSomebodyElse", (note = "") => (mayBeForSomebodyElse(note) ? "yes" : "no"));
addToSql("mayBeForTheirChild", (complaint = "") => (mayBeForTheirChild(complaint) ? "yes" : "no"));

/**
 * Takes the file off bookings whose patients may have written about somebody else, and off those that staff have typed under a
 * father's name for his child. Such a booking comes from the portal, from the desk, in place of a missed one, from an earlier
 * version or out of an older archive, so triggers see to it, and every start. A file that staff have chosen stays, also one that
 * they chose for the missed booking, and so does that of whoever has come.
 */
export function askWhose(store: Store): void {
  const ask = (which: string) => `
    update reservations set perhapsOf = patientId, bookedInPortalOf = coalesce(bookedInPortalOf, patientId),
      patientId = null, fileFoundBy = null
    where ${which} and status in ('requested', 'booked') and patientId is not null and refusedPatientId is null
      and (fileFoundBy = 'booking' or fileFoundBy is null and not isFileAdded)
      and not exists (
        select 1 from reservations as missed where missed.id = reservations.rebookedFromId and missed.fileFoundBy = 'staff')
      and (note is not null and mayBeForSomebodyElse(note) = 'yes'
        or fileFoundBy = 'booking' and mayBeForTheirChild(chiefComplaint) = 'yes')`;
  const mayAsk = "new.note is not null or new.fileFoundBy = 'booking'";
  store.exec(`
    create temp trigger bookingAdded after insert on reservations when ${mayAsk} begin
      ${ask("id = new.id")};
    end;
    create temp trigger bookingExpected after update of status on reservations when ${mayAsk} begin
      ${ask("id = new.id")};
    end;
  `);
  if (store.isReadOnly) return;
  takeBackQuestions(store);
  store.run(ask("true"));
}

/**
 * A clinic may have gone back, for some days, to a version that doesn't know `perhapsOf`. If staff wrote a daughter's name there
 * in place of her father's, the booking still asks whether it is his, and she would get into his file.
 */
function takeBackQuestions(store: Store): void {
  const asked = store.all<Named & NamedFile & { id: string }>(
    `select reservations.id, name, nameAr, fullName, fullNameAr
     from reservations join patients on patients.id = perhapsOf`,
  );
  for (const { id, name, nameAr, ...file } of asked) {
    if (mayBeOf({ name, nameAr }, file)) continue;
    store.run(
      `update reservations set perhapsOf = null,
         refusedPatientId = iif(patientId is perhapsOf, refusedPatientId, perhapsOf)
       where id = ?`,
      id,
    );
  }
}

/** SQL: they have the booking's phone number, or it may be theirs. */
const ARE_BOOKERS = "(patients.id = reservations.perhapsOf or patients.phoneKey = reservations.phoneKey)";

/** SQL: the booking stands in the portal of `:patientId`. Whoever booked it there for somebody else has its phone number. */
export const IS_IN_PORTAL = `(reservations.patientId = :patientId or reservations.bookedInPortalOf = :patientId
  and exists (select 1 from patients where id = :patientId and ${ARE_BOOKERS}))`;

/** SQL: somebody who uses the portal has the booking there. */
export const HAS_PORTAL_CARD = `exists (
  select 1 from patients join portalUsers on portalUsers.patientId = patients.id
  where patients.id in (reservations.patientId, reservations.bookedInPortalOf)
    and (patients.id = reservations.patientId or ${ARE_BOOKERS})
    and portalUsers.status = 'active' and portalUsers.archivedAt is null and patients.archivedAt is null)`;

addToSql("mayBeNamed", (name = "", nameAr = "", ...others) =>
  namesAgree([name, nameAr], others) ? "yes" : "no",
);
addToSql("isNamedIn", (text = "", ...names) => (isNamedIn(text, names) ? "yes" : "no"));

/** SQL: what the other booking's patient is called, there and in their file. */
const THEIR_NAMES = "other.name, other.nameAr, coalesce(file.fullName, ''), coalesce(file.fullNameAr, '')";

/** SQL: the other booking is for whoever booked this one for somebody else. */
const IS_BOOKERS_OWN = `other.patientId = reservations.perhapsOf
  and (other.fileFoundBy = 'staff' or reservations.note is null)`;

/**
 * SQL: two bookings for one time, at least one of them without a file, are for the same person. The desk may have typed the other
 * one after a call, so it needs no note, and callers give more or fewer of their names than online. A note may name the child. But
 * a mother's own visit isn't her child's.
 */
const IS_FOR_SAME_PERSON = `other.phoneKey = reservations.phoneKey and (
  isNamedIn(reservations.note, ${THEIR_NAMES}) = 'yes'
  or (other.note is reservations.note or other.note is null and other.createdAt > reservations.createdAt)
    and mayBeNamed(reservations.name, reservations.nameAr, ${THEIR_NAMES}) = 'yes'
    and not coalesce(${IS_BOOKERS_OWN}, false))`;

/**
 * SQL: its patient has another visit at the same time, or it was booked again for that. Nobody needs to hear when one of the two is
 * tidied up, or when the first of two requests is declined.
 */
export const IS_DOUBLE = `exists (
  select 1 from reservations as other left join patients as file on file.id = other.patientId
  where other.clinicId = reservations.clinicId and other.slotStart = reservations.slotStart
    and other.id <> reservations.id and other.archivedAt is null
    and (other.status in ('booked', 'arrived', 'completed')
      or other.status = 'requested' and reservations.status = 'requested')
    and (other.patientId = reservations.patientId or other.rebookedFromId = reservations.id
      or (reservations.patientId is null or other.patientId is null and other.perhapsOf is null)
        and ${IS_FOR_SAME_PERSON}))`;

/** SQL: who booked it in their portal, whoever comes. */
const BOOKER = "coalesce(reservations.bookedInPortalOf, reservations.patientId)";

/**
 * SQL: since it was made, the clinic has given its patient another booking. Where nobody has said who that is, the same words of
 * whoever booked both mean the same child.
 */
export const IS_BOOKED_ANEW = `exists (
  select 1 from reservations as other
  where (other.patientId = reservations.patientId
      or other.note = reservations.note and (other.bookedInPortalOf = ${BOOKER} or other.patientId = ${BOOKER}))
    and other.createdAt > reservations.createdAt and other.status not in ('requested', 'canceled')
    and other.archivedAt is null)`;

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
     where reservations.id = ? and ${ARE_BOOKERS} and patients.archivedAt is null`,
    id,
  );
  return [...new Set([patientId, booker?.bookedInPortalOf])].filter((id) => typeof id === "string");
};
