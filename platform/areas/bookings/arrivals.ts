// A patient arrives: the booking finds their file, a visit is opened, and the dentist is alerted. All of this can be
// taken back until something is written or billed on the visit after that.
import type { ArrivalResult, Reservation } from "../../../src/data/records/bookings.ts";
import { type Patient, SEXES } from "../../../src/data/records/patients.ts";
import { timeOfArrival } from "../../../src/data/tables/arrival-time.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { isArrivedStatus } from "../../../src/data/tables/reservation-status.ts";
import { clinicToday, clinicZone, dayAndTime } from "../../core/clinic-time.ts";
import { flag, instant, oneOf, optional, orNull, readFields, textOrNull } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Refusal, refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { closeAlerts } from "../alerts/alerts.ts";
import { invoicesOfPatient } from "../billing/invoices.ts";
import { visitRecords } from "../chart/visits.ts";
import { asShown, openFile, patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import {
  bringVisit,
  isEmpty,
  leaveVisit,
  openFor,
  readBegunAs,
  readTraces,
  takeBackVisit,
  watchVisit,
  whatKeeps,
} from "./arrival-visits.ts";
import { alertStaff, correctArrival } from "./booking-news.ts";
import { bookingRecords, changeByStaff } from "./booking-records.ts";
import { handOverMiss } from "./no-shows.ts";
import {
  bookerOf,
  type FoundBy,
  findFile,
  intentIn,
  likelyFile,
  readFileTraces,
  withFile,
} from "./whose-booking.ts";

export const arrivals: Area = {
  name: "arrivals",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // Colleagues may take an arrival back before a device repeats it. It stays taken back.
    staff.create("/api/staff/reservations/:id/arrive", {
      kind: "arrival",
      make: arrive,
      read: (call, id) => resultOf(call, bookingRecords.made(call, id)),
    });
    staff.post("/api/staff/reservations/:id/unarrive", unarrive);
    staff.post("/api/staff/reservations/:id/link-chart", linkChart);
  },
};

/**
 * Answers the booking's id. A request that nobody has answered is accepted too. Its patient stands at the desk, so nobody tells
 * them that it is confirmed.
 */
function arrive(call: Call<Staff, "/api/staff/reservations/:id/arrive">): string {
  const { platform, who } = call;
  const booked = bookingRecords.own(call, call.path.id);
  if (isArrivedStatus(booked.status)) return booked.id;
  const isRequest = booked.status === "requested";
  if (booked.status !== "booked" && !isRequest) throw new Refusal(409, "not_booked");
  const arrivedAt = readPressedAt(call, booked) ?? platform.clock.iso();
  const time = timeOfArrival(booked, arrivedAt, clinicZone(platform, who.clinicId));
  // Then the device tells its people: whoever they have seen arrive may be sitting there.
  if (!time) throw new Refusal(409, "not_booked");
  const booking = { ...booked, ...time };
  const patient = findFile(platform, who.clinicId, booking);
  const patientId = patient?.id ?? null;
  const perhapsOf = patient ? null : (likelyFile(platform, who.clinicId, booking)?.id ?? null);
  const visitIntent = patient ? intentIn(platform, who.clinicId, booking, patient) : booking.visitIntent;
  const arrived = changeByStaff(call, booking, {
    ...{ status: "arrived", visitIntent, ...time },
    ...(time.slotStart === booked.slotStart
      ? { bookedFor: null, bookedForDay: null }
      : { bookedFor: booked.slotStart, bookedForDay: booked.dayKey }),
    ...(patientId !== booking.patientId &&
      withFile(platform, booking, patientId, patient ? "arrival" : null)),
    perhapsOf,
    arrivedAt,
    arrivalVisitId: patient ? openFor(call, { ...booking, visitIntent }, patient, arrivedAt) : null,
    acceptedByArrival: isRequest,
  });
  // Yesterday's patient has left long ago.
  const isToday =
    dayAndTime(platform, who.clinicId, arrivedAt).dateKey === clinicToday(platform, who.clinicId);
  if (isToday) alertStaff(platform, who.clinicId, who.seatId, "arrived", arrived);
  return booking.id;
}

/** So far a device may be off the clinic's clock, and some patients are booked when they are here already. */
const CLOCK_MS = 2 * 60_000;

/**
 * When the button was pressed, for an arrival that waited on a device, perhaps overnight. Null if that can't be true. The booking's
 * own time says that the patient came as booked. Some are booked only after that.
 */
function readPressedAt({ platform, body }: Call<Staff>, { id, slotStart }: Reservation): string | null {
  const { pressedAt } = readFields(body, { pressedAt: orNull(instant) });
  if (!pressedAt || pressedAt > platform.clock.iso()) return null;
  if (pressedAt === slotStart) return pressedAt;
  const isPossible = platform.store.get(
    "select 1 from reservations where id = ? and createdAt <= ?",
    id,
    new Date(Date.parse(pressedAt) + CLOCK_MS).toISOString(),
  );
  return isPossible ? pressedAt : null;
}

function resultOf(call: Call<Staff>, reservation: Reservation): ArrivalResult {
  const { platform, who } = call;
  const { arrivalVisitId } = readTraces(platform, reservation);
  const patient = patientRecords.find(platform, who.clinicId, reservation.patientId);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId) ?? null;
  const invoices = visit ? invoicesOfPatient(platform, visit.patientId) : [];
  return {
    reservation,
    patient: patient ? asShown(platform, patient) : null,
    visit,
    invoice: invoices.find(({ visitId }) => visitId === visit?.id) ?? null,
  };
}

/**
 * Links the file that staff have chosen, or makes a new one. Devices of earlier versions name neither: they get the file that
 * is certain, or else a new one.
 */
function linkChart(call: Call<Staff, "/api/staff/reservations/:id/link-chart">) {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  const { patientId, isNew, isFirst, sex, instead } = readFields(call.body, {
    patientId: textOrNull(),
    isNew: optional(flag, false),
    /** Whoever wants the new file has seen that nobody else has the phone number. */
    isFirst: optional(flag, false),
    sex: optional(oneOf(...SEXES), booking.sex),
    /** The file that the person saw there and refused. */
    instead: textOrNull(),
  });
  const present = patientRecords.find(platform, who.clinicId, booking.patientId);
  const found = findFile(platform, who.clinicId, booking);
  const misser = likelyFile(platform, who.clinicId, booking);
  const makeFile = () => openFileFor(call, { ...booking, sex });
  const choose = () => {
    if (patientId) return chosenFile(call, booking, patientId, instead);
    if (!isNew) return found ?? makeFile();
    // A colleague was faster, or the answer was lost.
    if (present && present.id !== instead) return present;
    const withPhone = patientsWithPhone(platform, who.clinicId, booking.mobilePhone);
    if (isFirst && withPhone.some((id) => id !== booking.refusedPatientId))
      throw refused(409, "duplicate_phone");
    return makeFile();
  };
  const { arrivalVisitId, arrivedAt } = readTraces(platform, booking);
  const goneVisit = watchVisit(call, booking);
  const patient = choose();
  const linked = linkFile(call, changeByStaff(call, booking, {}), patient, "staff");
  handOverMiss(call, booking, misser, linked);
  correctArrival(platform, who.clinicId, linked);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  const isLeft = visit && visit.patientId !== patient.id && !isEmpty(platform, booking, visit, arrivedAt);
  // A device that has lost the answer asks again, when the booking is in the new file already.
  const { visitStaysIn } = isLeft ? { visitStaysIn: visit.patientId } : withVisitLeft(call, linked);
  return {
    patient: { id: patient.id, fullName: patient.fullName },
    // Something was written or billed in the first file.
    ...(visitStaysIn && { visitStaysIn }),
    ...goneVisit(),
  };
}

function chosenFile(call: Call<Staff>, booking: Reservation, id: string, instead: string | null): Patient {
  const { fileFoundBy } = readFileTraces(call.platform, booking);
  const isRefused = instead ? booking.patientId === instead : fileFoundBy && fileFoundBy !== "staff";
  // A colleague has chosen another one in the meantime.
  if (booking.patientId && booking.patientId !== id && !isRefused) throw refused(409, "has_other_file");
  return patientRecords.own(call, id);
}

/** Puts the booking into the file. If the patient is here already, their visit is there too. */
export function linkFile(
  call: Call<Staff>,
  booking: Reservation,
  patient: Patient,
  foundBy: FoundBy,
): Reservation {
  const { platform, who } = call;
  const { arrivalVisitId, arrivedAt } = readTraces(platform, booking);
  const visitIntent = intentIn(platform, who.clinicId, booking, patient);
  const isHere = isArrivedStatus(booking.status);
  const since = arrivedAt ?? platform.clock.iso();
  const linked = bookingRecords.change(call, booking.id, {
    ...withFile(platform, booking, patient.id, foundBy),
    visitIntent,
    arrivalVisitId: isHere ? bringVisit(call, { ...booking, visitIntent }, patient, since) : arrivalVisitId,
  });
  // It was somebody else who came, and not the patient of the file before.
  if (isHere && booking.patientId !== patient.id) takeBackFirstArrival(call, booking, arrivedAt);
  return linked;
}

/** Somebody else came, or will come, and nobody knows for certain which file is theirs. An empty visit is taken back. */
export function unlinkFile(call: Call<Staff>, booking: Reservation): Reservation {
  const { platform, who } = call;
  const { arrivalVisitId, arrivedAt } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  if (visit && isEmpty(platform, booking, visit, arrivedAt)) takeBackVisit(call, booking, visit);
  else if (visit) leaveVisit(call, booking, visit);
  const unlinked = bookingRecords.change(call, booking.id, {
    ...withFile(platform, booking, null, null),
    arrivalVisitId: null,
  });
  takeBackFirstArrival(call, booking, arrivedAt);
  return unlinked;
}

/** Names the file of another patient in which the visit stays, because something was written in it. */
export function withVisitLeft({ platform }: Call<Staff>, booking: Reservation): Reservation {
  const { formerPatientId, refusedPatientId } = readFileTraces(platform, booking);
  const left = platform.store.get<{ patientId: string }>(
    `select patientId from visits
     where patientId in (?, ?) and patientId is not ? and visitDate = ? and archivedAt is null`,
    formerPatientId,
    refusedPatientId,
    booking.patientId,
    readTraces(platform, booking).arrivedAt,
  );
  return left ? { ...booking, visitStaysIn: left.patientId } : booking;
}

function openFileFor(call: Call<Staff>, booking: Reservation): Patient {
  const { name, nameAr, sex, mobilePhone, chiefComplaint } = booking;
  if (!phoneKey(mobilePhone)) throw refused(409, "no_phone");
  const file = { fullName: name, fullNameAr: nameAr, sex, mobilePhone };
  return patientRecords.own(call, openFile(call, file, { chiefComplaint }));
}

function unarrive(call: Call<Staff, "/api/staff/reservations/:id/unarrive">) {
  const booking = bookingRecords.own(call, call.path.id);
  if (["booked", "requested"].includes(booking.status)) return { status: booking.status, noop: true };
  if (!isArrivedStatus(booking.status)) throw refused(409, "not_arrived");
  const { fileFoundBy } = readFileTraces(call.platform, booking);
  const goneVisit = watchVisit(call, booking);
  const archivedVisits = takeBackArrival(call, booking);
  if (fileFoundBy === "arrival") {
    bookingRecords.change(call, booking.id, withFile(call.platform, booking, null, null));
  }
  return { status: bookingRecords.own(call, booking.id).status, archivedVisits, ...goneVisit() };
}

/**
 * Answers how many visits were removed. Refused if the visit holds anything. A request that only the arrival had accepted waits
 * again: its patient hasn't heard of it.
 */
export function takeBackArrival(call: Call<Staff>, booking: Reservation): number {
  const { platform, who } = call;
  const { arrivalVisitId, arrivedAt, acceptedByArrival } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  const blockedBy = whatKeeps(platform, booking, visit, arrivedAt, readBegunAs(platform, visit));
  if (blockedBy) throw refused(409, "visit_has_data", { blockedBy });
  const archivedVisits = visit ? takeBackVisit(call, booking, visit) : 0;
  closeAlerts(platform, "arrived", booking.id);
  // Since the arrival somebody has written another person's name on it.
  const isLetGo =
    booking.patientId && readFileTraces(platform, booking).formerPatientId === booking.patientId;
  bookingRecords.change(call, booking.id, {
    ...{ status: acceptedByArrival ? "requested" : "booked", arrivalVisitId: null, arrivedAt: null },
    // The arrival had found them by name and phone, unless they booked it themselves.
    perhapsOf: booking.perhapsOf && bookerOf(platform, booking),
    ...(isLetGo && withFile(platform, booking, null, null)),
  });
  takeBackFirstArrival(call, booking, arrivedAt);
  return archivedVisits;
}

/** If this was the patient's first arrival, the next one takes its place, unless somebody has changed the date. */
function takeBackFirstArrival(call: Call<Staff>, { patientId }: Reservation, arrivedAt: string | null): void {
  const { platform, who } = call;
  const patient = patientRecords.find(platform, who.clinicId, patientId);
  if (!patient || !arrivedAt || patient.firstArrivedAt !== arrivedAt) return;
  const left = platform.store.get<{ first: string | null }>(
    "select min(arrivedAt) as first from reservations where patientId = ? and archivedAt is null",
    patient.id,
  );
  patientRecords.change(call, patient.id, { firstArrivedAt: left?.first ?? null });
}
