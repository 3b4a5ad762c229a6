// The appointment book as it is stored, and the rules for every change in it.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { withNumber } from "../../../src/data/tables/phones.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { addToSql, type Stored } from "../../core/store.ts";
import { HAS_PORTAL_CARD, IS_DOUBLE } from "./whose-booking.ts";

export const bookingTables = `
  create table if not exists reservations (
    id text primary key, clinicId text not null references clinics (id), patientId text references patients (id),
    name text not null, nameAr text not null default '', mobilePhone text not null default '', phoneKey text,
    sex text not null, chiefComplaint text not null default '', serviceNameEn text, note text, duration text not null default '',
    slotStart text not null, slotMinutes integer not null, dayKey text not null,
    assignedClinicianId text, shared boolean not null, serviceId text, visitIntent text not null,
    status text not null, channel text, confirmedAt text, bookingRef text, groupId text, groupSeq integer,
    rebookedFromId text, rebookedFromSlot text, prevSlotStart text, rescheduledAt text,
    canceledAt text, canceledReason text,
    -- whoever canceled it knew that the patient would read the reason; null if an earlier version canceled it
    reasonIsForPatient boolean,
    createdAt text not null, createdBy text,
    canceledByPatient boolean not null default false, movedByPatientAt text,
    -- the clinic had confirmed it before it canceled it
    calledOff boolean not null default false,
    -- the patient had another visit at that time when it was canceled, and wasn't told
    wasDouble boolean not null default false,
    arrivalVisitId text, arrivedAt text, archivedAt text,
    -- its own time and day, while it has those of an arrival on another day (timeBooked)
    bookedFor text, bookedForDay text,
    -- nobody had answered the request before its patient arrived
    acceptedByArrival boolean not null default false,
    -- noted by earlier versions alone: it was booked without a patient's file, which was found or chosen later
    isFileAdded boolean not null default false,
    -- how its file was found (whose-booking.ts); null for one with which its patient booked it
    fileFoundBy text,
    -- whose file it had before another person's name was written on it; once they have arrived it keeps that file
    formerPatientId text,
    -- who booked it, until staff say whether it is for them: they may have written about somebody else
    perhapsOf text,
    -- staff have said that it isn't for this patient, who has the same name or booked it
    refusedPatientId text,
    -- who booked it in their portal, once it has another file or none
    bookedInPortalOf text,
    -- digest of the network from which the patient booked online, until the clinic has looked at the booking
    unseenFrom text,
    -- when the patient got the last reminder of it
    remindedAt text
  );
  create index if not exists reservationsOfClinic on reservations (clinicId, slotStart);
  create index if not exists reservationsOfPatient on reservations (patientId, slotStart);
  create index if not exists reservationsOfBookers on reservations (bookedInPortalOf)
    where bookedInPortalOf is not null;
  create unique index if not exists bookingRefs on reservations (clinicId, bookingRef);
  create index if not exists arrivalVisits on reservations (arrivalVisitId) where arrivalVisitId is not null;
  create index if not exists arrivalTimes on reservations (arrivedAt) where arrivedAt is not null;
  create index if not exists waitingRequests on reservations (clinicId)
    where status = 'requested' and archivedAt is null;
  create index if not exists unseenBookings on reservations (unseenFrom) where unseenFrom is not null;
  -- An arrival on another day is taken back, and nobody has moved the booking since. The trigger is kept in the store, so it also
  -- serves a clinic that goes back for some days to a version without these columns.
  create trigger if not exists otherDayTakenBack after update of arrivedAt on reservations
  when new.arrivedAt is null and new.bookedForDay is not null and new.slotStart = old.arrivedAt begin
    update reservations set slotStart = bookedFor, dayKey = bookedForDay, bookedFor = null, bookedForDay = null
      where id = new.id;
  end;
`;

/** SQL: staff have said that it is somebody else with this name, or have chosen the file of one. */
const IS_OF_NAMESAKE = `refusedPatientId is new.id or exists (
  select 1 from patients as other
  where other.id = reservations.patientId and reservations.name in (other.fullName, other.fullNameAr))`;

/** SQL: the booking has the number of whoever booked it. By that it stands in their portal. */
const HAS_NUMBER_OF_BOOKER = `exists (
  select 1 from patients as booker
  where booker.id = bookedInPortalOf and booker.phoneKey = reservations.phoneKey and booker.archivedAt is null)`;

addToSql("withNumber", withNumber);

/**
 * A name or phone that is corrected in the file is corrected in the bookings that have it from there. A second number that was
 * typed for a booking stays, unless it is the file's now.
 */
export const followFiles = `
  create temp trigger fileCorrected after update of fullName, fullNameAr, phoneKey on patients begin
    update reservations set name = new.fullName, nameAr = new.fullNameAr
      where (patientId = new.id or bookedInPortalOf = new.id and not (${IS_OF_NAMESAKE}))
        and name in (old.fullName, old.fullNameAr);
    update reservations set phoneKey = new.phoneKey, mobilePhone = iif(
        mobilePhone = old.mobilePhone, new.mobilePhone, withNumber(mobilePhone, new.mobilePhone))
      where (bookedInPortalOf = new.id or patientId = new.id and not ${HAS_NUMBER_OF_BOOKER})
        and phoneKey is old.phoneKey and phoneKey is not new.phoneKey;
  end;
`;

/** SQL: a name of the patient's file, unless the booking has the very same names in both languages. */
const nameOnFile = (column: "fullName" | "fullNameAr") => `(
  select ${column} from patients
  where patients.id = reservations.patientId
    and (reservations.name, reservations.nameAr) <> (fullName, fullNameAr))`;

/** SQL: a fact of the patient's file, if the platform found it by itself and nobody has come yet. */
const ofFoundFile = (column: "age" | "createdAt") => `iif(
  reservations.status in ('requested', 'booked')
    and coalesce(fileFoundBy, iif(isFileAdded, 'arrival', 'staff')) <> 'staff',
  (select ${column} from patients where patients.id = reservations.patientId), null)`;

export const bookingRecords = new Records<Reservation>("reservations", {
  id: true,
  patientId: true,
  name: true,
  nameAr: true,
  mobilePhone: true,
  sex: true,
  chiefComplaint: true,
  serviceNameEn: true,
  note: true,
  duration: true,
  slotStart: true,
  slotMinutes: true,
  dayKey: true,
  assignedClinicianId: true,
  shared: true,
  serviceId: true,
  visitIntent: true,
  status: true,
  channel: true,
  confirmedAt: true,
  bookingRef: true,
  groupId: true,
  groupSeq: true,
  rebookedFromId: true,
  rebookedFromSlot: true,
  prevSlotStart: true,
  rescheduledAt: true,
  canceledAt: true,
  canceledReason: true,
  canceledByPatient: true,
  fileName: nameOnFile("fullName"),
  fileNameAr: nameOnFile("fullNameAr"),
  // An archive of some days may have brought the booking back without them.
  perhapsOf: `iif(reservations.patientId is null,
    (select id from patients where patients.id = reservations.perhapsOf and patients.archivedAt is null), null)`,
  // Or whose file it had until another name was written on it.
  refusedPatientId: "coalesce(refusedPatientId, iif(reservations.patientId is null, formerPatientId, null))",
  foundFileAge: ofFoundFile("age"),
  foundFileSince: ofFoundFile("createdAt"),
  reasonGoesTo: `case
    when reservations.status not in ('requested', 'booked', 'arrived') or ${IS_DOUBLE} then null
    when ${HAS_PORTAL_CARD} then 'portal'
    when reservations.channel = 'website' then 'phone' end`,
  visitStaysIn: null,
  visitStaysWith: null,
  archivedVisitId: null,
  clashes: null,
});

/** The patient made this booking online, and the clinic has not looked at it yet. */
export const waitsForAnswer = ({ status, channel, confirmedAt }: Reservation): boolean =>
  status === "requested" || (status === "booked" && channel === "website" && !confirmedAt);

/** Changes the booking. That also counts as having looked at it. */
export const changeByStaff = (
  asker: Parameters<typeof bookingRecords.change>[0],
  booking: Reservation,
  changes: Partial<Reservation> & Record<string, Stored>,
): Reservation =>
  bookingRecords.change(asker, booking.id, {
    confirmedAt: booking.confirmedAt ?? asker.platform.clock.iso(),
    unseenFrom: null,
    ...changes,
  });

/** The columns for a booking's time. Its day must always change with it. */
export const slotAt = (platform: Platform, clinicId: string, slotStart: string) => ({
  slotStart,
  dayKey: dayKeyInTz(slotStart, clinicZone(platform, clinicId)),
});

/**
 * The time that the patient was given. Whoever came on another day has that of their arrival instead, until somebody moves the
 * booking.
 */
const timeBooked = ({ store }: Platform, { id, slotStart }: Reservation): string =>
  store.get<{ bookedFor: string | null }>(
    "select bookedFor from reservations where id = ? and slotStart = arrivedAt",
    id,
  )?.bookedFor ?? slotStart;

/** The changes of a booking that is moved. */
export const movedTo = (platform: Platform, clinicId: string, booking: Reservation, slotStart: string) => ({
  ...slotAt(platform, clinicId, slotStart),
  prevSlotStart: timeBooked(platform, booking),
  rescheduledAt: platform.clock.iso(),
});
