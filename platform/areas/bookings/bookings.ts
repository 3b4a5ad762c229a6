// The appointment book: what staff read, write and change in it.
import {
  LONGEST_REASON,
  type Reservation,
  STATUS_CHANGES,
  VISIT_INTENTS,
} from "../../../src/data/records/bookings.ts";
import { type Patient, SEXES } from "../../../src/data/records/patients.ts";
import { bookingRefIn } from "../../../src/data/tables/booking-ref.ts";
import { LONGEST_VISIT } from "../../../src/data/tables/booking-slots.ts";
import { whereCancelIsRead } from "../../../src/data/tables/cancel-news.ts";
import { countNames, namesAgree } from "../../../src/data/tables/names-agree.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { isArrivedStatus, MOVABLE } from "../../../src/data/tables/reservation-status.ts";
import { isLongSpan } from "../../../src/data/tables/reservations-window.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import {
  filledText,
  flag,
  instant,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  readGiven,
  text,
  textOrNull,
  trimmedText,
  wholeNumber,
} from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Answer, Call } from "../../core/route.ts";
import { hasSeen } from "../../core/seen-texts.ts";
import { patientRecords } from "../patients/patients.ts";
import { renewPhoneKeys } from "../patients/phone-keys.ts";
import { changesOf, journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { handOverVisit, visitGoneLast, visitLeftWith, watchVisit } from "./arrival-visits.ts";
import { linkFile, takeBackArrival, unlinkFile, withVisitLeft } from "./arrivals.ts";
import {
  alertStaff,
  correctArrival,
  journalBooking,
  noteUnanswered,
  tellOfBooking,
  timeOf,
} from "./booking-news.ts";
import {
  bookingRecords,
  bookingTables,
  changeByStaff,
  followFiles,
  movedTo,
  slotAt,
} from "./booking-records.ts";
import { whoHasTime, withClashes, withItsClashes } from "./clashes.ts";
import { bookingsOver, cliniciansOf } from "./free-times.ts";
import { handOverMiss, takeBackNoShow } from "./no-shows.ts";
import {
  askWhose,
  certainFile,
  fileOfNew,
  holds,
  IS_DOUBLE,
  isInDoubt,
  isNamedLike,
  likelyFile,
  mayBeOf,
  readFileTraces,
} from "./whose-booking.ts";

export const bookings: Area = {
  name: "bookings",
  tables: bookingTables,
  routes(app, platform) {
    renewPhoneKeys(platform.store, "reservations");
    platform.store.exec(followFiles);
    askWhose(platform.store);
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/reservations", readBook, { isLong: isLongRange });
    staff.create("/api/staff/reservations", {
      kind: "reservation",
      make: book,
      read: (call, id) => withItsClashes(call, bookingRecords.made(call, id)),
    });
    staff.patch("/api/staff/reservations/:id", (call) => withItsClashes(call, changeBooking(call)));
  },
};

/** A day's bookings are few, and so is what the other questions find. */
const isLongRange = (query: URLSearchParams): boolean =>
  !["patientId", "count", "status", "overlapStart", "ref", "id"].some((name) => query.has(name)) &&
  isLongSpan(Object.fromEntries(query));

function readBook({ platform, who, query }: Call<Staff>): Answer {
  const { clinicId } = who;
  const { patientId, ...asked } = Object.fromEntries(query);
  const ofPatient = patientId === undefined ? "" : "and patientId = :patientId";
  const book = `where clinicId = :clinicId and archivedAt is null ${ofPatient}`;
  const whose: Record<string, string> = patientId === undefined ? { clinicId } : { clinicId, patientId };
  const requests = `${book} and status = 'requested'`;
  if (asked.count === "requested") {
    const counted = `select count(*) as count from reservations ${requests}`;
    return platform.store.get<{ count: number }>(counted, whose) ?? null;
  }
  if (asked.status !== undefined) {
    readFields(asked, { status: oneOf("requested") });
    // The plus keeps SQLite from reading the whole book in its order, to find the few that wait.
    return bookingRecords.list(platform, `${requests} order by +slotStart, id`, whose);
  }
  if (asked.overlapStart !== undefined) {
    const { overlapStart, overlapMinutes, taken, clinician, exclude } = readFields(asked, {
      overlapStart: instant,
      overlapMinutes: (value) => wholeNumber(1, 24 * 60)(Number(value)),
      /** Only those because of whom a booking for this clinician, or for any, has no room. */
      taken: optional(oneOf("1"), null),
      ...{ clinician: textOrNull(), exclude: textOrNull() },
    });
    const from = Date.parse(overlapStart);
    const moved = exclude ? bookingRecords.find(platform, clinicId, exclude) : null;
    const found = taken
      ? whoHasTime(platform, clinicId, overlapStart, {
          ...{ minutes: overlapMinutes, clinicianId: clinician, serviceId: moved?.serviceId },
          excluded: exclude,
        })
      : bookingsOver(platform, clinicId, from, from + overlapMinutes * 60_000);
    return found
      .flatMap(({ id }) => bookingRecords.find(platform, clinicId, id) ?? [])
      .filter((booking) => patientId === undefined || booking.patientId === patientId);
  }
  if (asked.ref !== undefined) {
    const ref = bookingRefIn(asked.ref);
    return bookingRecords.list(platform, `${book} and bookingRef = :ref`, { ...whose, ref });
  }
  if (asked.id !== undefined) return bookingRecords.own({ platform, who }, asked.id);
  const range = readFields(asked, { from: optional(instant, ""), to: optional(instant, "~") });
  const inRange = `${book} and slotStart >= :from and slotStart < :to order by slotStart, id`;
  const found = bookingRecords.list(platform, inRange, { ...whose, ...range });
  // Whoever asks for all bookings ever looks for those of one patient.
  return asked.from || asked.to ? withClashes(platform, clinicId, found) : found;
}

const contact = { name: filledText(200), mobilePhone: text(100) };
/** May be missing or blank. */
export const reasonText: Reader<string | null> = (value) =>
  optional(text(LONGEST_REASON), "")(value).trim() || null;

/** Staff may book over other bookings and in the past. The app has warned them. */
function book(call: Call<Staff>): string {
  const { platform, who, body } = call;
  const { clinicId, seatId } = who;
  const fields = readFields(body, {
    ...contact,
    patientId: textOrNull(),
    nameAr: optional(trimmedText(200), ""),
    sex: oneOf(...SEXES),
    chiefComplaint: optional(text(), ""),
    duration: optional(text(100), ""),
    slotStart: instant,
    slotMinutes: wholeNumber(1, LONGEST_VISIT),
    visitIntent: oneOf(...VISIT_INTENTS),
    rebookedFromId: textOrNull(),
  });
  if (fields.patientId && !patientRecords.find(platform, clinicId, fields.patientId)) {
    throw badRequest("patientId");
  }
  const missed = bookingRecords.find(platform, clinicId, fields.rebookedFromId);
  if (fields.rebookedFromId && !missed) throw badRequest("rebookedFromId");
  const file = fileOfNew(platform, clinicId, fields, missed);
  const patient = patientRecords.find(platform, clinicId, file.patientId);
  const now = platform.clock.iso();
  const id = bookingRecords.add(call, {
    ...fields,
    ...readClinician(call),
    ...slotAt(platform, clinicId, fields.slotStart),
    ...file,
    // The booking form doesn't ask for the sex of a patient who has a file.
    sex: patient ? patient.sex : fields.sex,
    phoneKey: phoneKey(fields.mobilePhone),
    rebookedFromSlot: missed ? missed.slotStart : null,
    // What the patient wrote when they booked the missed visit is about this one too.
    note: missed ? missed.note : null,
    status: "booked",
    confirmedAt: now,
    createdAt: now,
    createdBy: seatId,
  });
  const booking = bookingRecords.own(call, id);
  if (booking.assignedClinicianId && booking.assignedClinicianId !== seatId) {
    alertStaff(platform, clinicId, seatId, "booked", booking);
  }
  return id;
}

/** Without a clinician, the booking is shared by all. */
export function readClinician({ platform, who, body }: Call<Staff>) {
  const { assignedClinicianId, shared } = readFields(body, {
    assignedClinicianId: textOrNull(),
    shared: optional(flag, false),
  });
  if (assignedClinicianId && !cliniciansOf(platform, who.clinicId).includes(assignedClinicianId)) {
    throw badRequest("assignedClinicianId");
  }
  return { assignedClinicianId, shared: shared || !assignedClinicianId };
}

/** Each request makes one kind of change. Its fields tell which. */
function changeBooking(call: Call<Staff, "/api/staff/reservations/:id">): Reservation {
  const { body } = call;
  const booking = bookingRecords.own(call, call.path.id);
  if (call.isRepeated) {
    const gone = visitGoneLast(call.platform, booking);
    return { ...withVisitLeft(call, booking), ...visitLeftWith(call, booking), ...gone };
  }
  if (body.status !== undefined) {
    const { status } = readFields(body, { status: oneOf(...STATUS_CHANGES) });
    const changes = { completed: complete, arrived: reopen, canceled: cancel, booked: expectAgain };
    return changes[status](call, booking);
  }
  if (body.slotStart !== undefined) return move(call, booking);
  if (body.assignedClinicianId !== undefined) return refer(call, booking);
  if (body.name !== undefined || body.mobilePhone !== undefined) return editContact(call, booking);
  if (body.canceledReason !== undefined) return explain(call, booking);
  throw badRequest("no change");
}

/** Refuses a change that is not possible in the booking's present state. */
export function mustBe(booking: Reservation, ...states: Reservation["status"][]): void {
  if (!states.includes(booking.status)) throw new Refusal(409, `booking_is_${booking.status}`);
}

function complete(call: Call<Staff>, booking: Reservation): Reservation {
  if (booking.status === "completed") return booking;
  mustBe(booking, "arrived");
  return changeByStaff(call, booking, { status: "completed" });
}

/** Takes "Finish visit" back. An arrival has a route of its own, because it opens the visit. */
function reopen(call: Call<Staff>, booking: Reservation): Reservation {
  if (booking.status === "arrived") return booking;
  mustBe(booking, "completed");
  return changeByStaff(call, booking, { status: "arrived" });
}

/** Takes a no-show back that was pressed by mistake. */
function expectAgain(call: Call<Staff>, booking: Reservation): Reservation {
  if (booking.status === "booked") return booking;
  mustBe(booking, "no_show");
  return takeBackNoShow(call, booking);
}

function cancel(call: Call<Staff>, booking: Reservation): Reservation {
  const { canceledReason, reasonIsForPatient } = readFields(call.body, {
    canceledReason: reasonText,
    reasonIsForPatient: orNull(flag),
  });
  if (booking.status === "canceled") return canceledReason ? explain(call, booking) : booking;
  // The patient was not here after all, so the visit is removed too. If it holds anything, this refuses to cancel.
  const goneVisit = watchVisit(call, booking);
  if (isArrivedStatus(booking.status)) takeBackArrival(call, { ...booking, status: "arrived" });
  // Whoever came a day early hears that tomorrow's visit is canceled.
  const expected = bookingRecords.own(call, booking.id);
  const canceled = cancelBooking(call, expected, canceledReason, reasonIsForPatient);
  return { ...canceled, ...goneVisit() };
}

/**
 * The patient is told "declined" of a request, and "canceled" of a booking, also if nobody at the clinic has looked at it yet.
 * `saidForPatient` is what the form said about the reason: whether the patient reads it. That counts
 * also if they have got the portal since. Null if the page didn't send it.
 */
export function cancelBooking(
  call: Call<Staff>,
  booking: Reservation,
  canceledReason: string | null,
  saidForPatient: boolean | null = null,
): Reservation {
  const { platform, who } = call;
  const calledOff = booking.status !== "requested";
  const wasDouble = holds(platform, booking, IS_DOUBLE);
  const zone = clinicZone(platform, who.clinicId);
  const isTold = whereCancelIsRead(booking, zone, platform.clock.now()) !== null;
  const reasonIsForPatient = saidForPatient ?? isTold;
  const canceled = changeByStaff(call, booking, {
    status: "canceled",
    canceledAt: platform.clock.iso(),
    canceledReason,
    reasonIsForPatient,
    calledOff,
    wasDouble,
  });
  // A request was not in anybody's day yet, so nobody needs an alert.
  if (booking.status !== "requested") alertStaff(platform, who.clinicId, who.seatId, "canceled", canceled);
  const subject = calledOff ? "booking_canceled" : "booking_declined";
  const news = reasonIsForPatient ? canceled : { ...canceled, canceledReason: null };
  if (isTold) tellOfBooking(platform, who.clinicId, subject, news);
  else if (booking.status === "requested" && booking.reasonGoesTo === "portal") {
    noteUnanswered(platform, who.clinicId, canceled);
  }
  journalBooking(platform, who.clinicId, who, "reservation.cancel", canceled);
  return canceled;
}

/** Adds the reason to a booking that is already canceled. */
function explain(call: Call<Staff>, booking: Reservation): Reservation {
  mustBe(booking, "canceled");
  const why = readGiven(call.body, { canceledReason: reasonText, reasonIsForPatient: flag });
  return changeByStaff(call, booking, why);
}

/** Marks the booking as looked at when the request changes nothing else. Nobody is told. */
export const markReviewed = (call: Call<Staff>, booking: Reservation) => changeByStaff(call, booking, {});

export function move(call: Call<Staff>, booking: Reservation): Reservation {
  const { platform, who } = call;
  const { clinicId, seatId } = who;
  const { slotStart } = readFields(call.body, { slotStart: instant });
  mustBe(booking, ...MOVABLE);
  if (slotStart === booking.slotStart) return markReviewed(call, booking);
  const goneVisit = watchVisit(call, booking);
  // Who has arrived and is sent home with a later day will arrive on that day. If their visit holds anything, this refuses.
  const isSentHome = isArrivedStatus(booking.status) && isLaterDay(call, booking, slotStart);
  if (isSentHome) takeBackArrival(call, booking);
  const expected = isSentHome ? bookingRecords.own(call, booking.id) : booking;
  // Whoever came a day early may be told to come tomorrow, as booked.
  const isOwnTime = slotStart === expected.slotStart;
  const moved = changeByStaff(call, expected, {
    ...(!isOwnTime && movedTo(platform, clinicId, expected, slotStart)),
    // Missed patients who get another time are expected again.
    ...(isSentHome || booking.status === "no_show" ? { status: "booked" } : {}),
  });
  alertStaff(platform, clinicId, seatId, "moved", moved, booking);
  if (!isOwnTime) tellOfBooking(platform, clinicId, "booking_moved", moved);
  const [before, after] = [booking, moved].map((slot) => timeOf(platform, clinicId, slot.slotStart));
  journalBooking(platform, clinicId, who, "booking.reschedule", moved, { time: { before, after } });
  return { ...moved, ...goneVisit() };
}

const isLaterDay = ({ platform, who }: Call<Staff>, { dayKey }: Reservation, slotStart: string): boolean =>
  slotAt(platform, who.clinicId, slotStart).dayKey > (dayKey ?? "");

export function refer(call: Call<Staff>, booking: Reservation): Reservation {
  const { platform, who } = call;
  const { assignedClinicianId, shared } = readClinician(call);
  if (booking.status === "canceled") throw new Refusal(409, "booking_is_canceled");
  const { withVisit } = readFields(call.body, { withVisit: optional(flag, false) });
  const isSame = assignedClinicianId === booking.assignedClinicianId && shared === booking.shared;
  const referred = changeByStaff(call, booking, { assignedClinicianId, shared });
  if (!isSame) {
    alertStaff(platform, who.clinicId, who.seatId, "reassigned", referred, booking);
    // Beside the entry of the visit, the log would have none of the booking.
    if (withVisit) journalBooking(platform, who.clinicId, who, "booking.reassign", referred);
  }
  return { ...referred, ...handOverVisit(call, referred, withVisit) };
}

/** `isSamePatient`: the name is only written differently. Pages of earlier versions don't ask their people about that. */
export function editContact(call: Call<Staff>, booking: Reservation): Reservation {
  const { platform, who, body } = call;
  const { isSamePatient, ...given } = readGiven(body, { ...contact, isSamePatient: orNull(flag) });
  // Otherwise Arabic pages would still show the old name.
  const renamed =
    given.name === undefined || given.name === booking.name ? null : { name: given.name, nameAr: "" };
  const misser = likelyFile(platform, who.clinicId, booking);
  const goneVisit = watchVisit(call, booking);
  // Before the booking, which still has the old name by which its file is known.
  if (renamed) correctNewFile(call, booking, renamed, isSamePatient ?? null);
  const written = bookingRecords.change(call, booking.id, {
    ...given,
    ...renamed,
    ...(given.mobilePhone === undefined ? {} : { phoneKey: phoneKey(given.mobilePhone) }),
  });
  const edited = settleFile(call, written, booking, isSamePatient ?? null);
  handOverMiss(call, booking, misser, edited);
  correctArrival(platform, who.clinicId, edited);
  const changes = changesOf({ name: "name", mobile_phone: "mobilePhone" }, booking, edited);
  if (changes) journalBooking(platform, who.clinicId, who, "booking.edit_contact", edited, changes);
  return { ...(isSamePatient === false ? withVisitLeft(call, edited) : edited), ...goneVisit() };
}

/**
 * A file that was made from this booking has its misspelt name, and nobody would find it by the right one. So it gets that too,
 * unless that has fewer names, or a colleague has just corrected the old one. All other files keep their own.
 */
function correctNewFile(
  call: Call<Staff>,
  booking: Reservation,
  renamed: Pick<Reservation, "name" | "nameAr">,
  isSamePatient: boolean | null,
): void {
  const { platform, who, body } = call;
  const { name } = renamed;
  const file = patientRecords.find(platform, who.clinicId, booking.patientId);
  // Nobody is asked where the new name is the file's own, in other letters.
  if (!file || !(isSamePatient ?? isNamedLike(renamed, file))) return;
  // The platform finds files by name and phone: a grandmother's may have been made since her granddaughter was booked.
  const { fileFoundBy } = readFileTraces(platform, booking);
  if (fileFoundBy && fileFoundBy !== "staff") return;
  const has = Math.max(countNames(file.fullName), countNames(file.fullNameAr));
  if (countNames(name) < has || !holds(platform, booking, HAS_MADE_FILE)) return;
  if (![booking.name, booking.nameAr].every((present) => hasSeen(body, "name", present))) return;
  const changes = changesOf(
    { full_name: "fullName", full_name_ar: "fullNameAr" },
    file,
    patientRecords.change(call, file.id, withCorrected(file, name)),
  );
  journal(platform, who.clinicId, who, {
    ...{ action: "patient.edit", entityType: "patient", entityId: file.id, changes },
  });
}

const ARABIC = /\p{Script=Arabic}/u;

/** A name in the other script stands beside the present one: people look for patients by both. */
function withCorrected({ fullName, fullNameAr }: Patient, name: string): Partial<Patient> {
  const isAr = ARABIC.test(name);
  // Many files have their Arabic name alone, in the first field.
  if (!fullNameAr && ARABIC.test(fullName)) {
    return isAr ? { fullName: name } : { fullName: name, fullNameAr: fullName };
  }
  return isAr ? { fullNameAr: name } : { fullName: name };
}

/** SQL: its file is newer, still has its name, and has no other booking. */
const HAS_MADE_FILE = `exists (
  select 1 from patients where id = reservations.patientId and createdAt > reservations.createdAt
    and reservations.name in (fullName, fullNameAr))
  and not exists (
    select 1 from reservations as other
    where other.patientId = reservations.patientId and other.id <> reservations.id and other.archivedAt is null)`;

/** Whose the booking is with its new name or phone. With another person's name, the time is theirs. */
function settleFile(
  call: Call<Staff>,
  booking: Reservation,
  before: Reservation,
  isSamePatient: boolean | null,
): Reservation {
  const { platform, who } = call;
  const isRenamed = booking.name !== before.name;
  const { formerPatientId, refusedPatientId } = readFileTraces(platform, booking);
  const first = patientRecords.find(platform, who.clinicId, booking.patientId ?? booking.perhapsOf);
  const isNamesake = first && isNamedLike(booking, first);
  const isTheirs = isSamePatient ?? (!isRenamed || isNamesake || (first && mayBeOf(booking, first)));
  if (first && isTheirs) {
    const isBack = isRenamed && formerPatientId === first.id;
    return isBack ? bookingRecords.change(call, booking.id, { formerPatientId: null }) : booking;
  }
  // Pages of earlier versions don't ask. So a visit that has begun stays in its file until staff choose another one, or take the
  // arrival back.
  if (booking.patientId && isSamePatient === null && isArrivedStatus(booking.status)) {
    return bookingRecords.change(call, booking.id, { formerPatientId: booking.patientId });
  }
  // A corrected phone number or a name that is only complete now doesn't say whom the patient wrote about.
  const hasName = namesAgree([booking.name], [before.name, before.nameAr]);
  if (!first && hasName && isInDoubt(platform, booking)) return booking;

  const refused = isNamesake || booking.perhapsOf ? (first?.id ?? null) : refusedPatientId;
  const noted = bookingRecords.change(call, booking.id, { refusedPatientId: refused });
  const former = isRenamed && patientRecords.find(platform, who.clinicId, formerPatientId);
  const found =
    former && former.id !== refused && isNamedLike(booking, former)
      ? former
      : certainFile(platform, who.clinicId, booking, refused);
  if (found) return linkFile(call, noted, found, "correction");
  return first ? unlinkFile(call, noted) : noted;
}
