// A patient arrives: the booking finds their file, a visit is opened, and the dentist is alerted. All of this can be
// taken back until something is written or billed on the visit after that.
import type { ArrivalResult, Reservation } from "../../../src/data/records/bookings.ts";
import { type Patient, SEXES, type Visit } from "../../../src/data/records/patients.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { isArrivedStatus } from "../../../src/data/tables/reservation-status.ts";
import { hasText, NO_TEXTS } from "../../../src/data/tables/visit-texts.ts";
import { clinicToday, dayAndTime } from "../../core/clinic-time.ts";
import { flag, instant, oneOf, optional, orNull, readFields, textOrNull } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal, refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { closeAlerts, ownerOf } from "../alerts/alerts.ts";
import { invoicesOfPatient } from "../billing/invoices.ts";
import { openVisit, visitRecords, visitsOfPatient } from "../chart/visits.ts";
import { asShown, openFile, patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { alertStaff, correctArrival } from "./booking-news.ts";
import { bookingRecords, changeByStaff } from "./booking-records.ts";
import { cliniciansOf } from "./free-times.ts";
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

/** What an arrival leaves on the booking besides its status. */
type Traces = { arrivalVisitId: string | null; arrivedAt: string | null; acceptedByArrival: boolean };

const readTraces = ({ store }: Platform, booking: Reservation): Traces =>
  store.get<Traces>(
    "select arrivalVisitId, arrivedAt, acceptedByArrival from reservations where id = ?",
    booking.id,
  ) as Traces;

/**
 * Answers the booking's id. A request that nobody has answered is accepted too. Its patient stands at the desk, so nobody tells
 * them that it is confirmed.
 */
function arrive(call: Call<Staff, "/api/staff/reservations/:id/arrive">): string {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  if (isArrivedStatus(booking.status)) return booking.id;
  const isRequest = booking.status === "requested";
  if (booking.status !== "booked" && !isRequest) throw new Refusal(409, "not_booked");
  const patient = findFile(platform, who.clinicId, booking);
  const patientId = patient?.id ?? null;
  const perhapsOf = patient ? null : (likelyFile(platform, who.clinicId, booking)?.id ?? null);
  const arrivedAt = readPressedAt(call, booking) ?? platform.clock.iso();
  const visitIntent = patient ? intentIn(platform, who.clinicId, booking, patient) : booking.visitIntent;
  const arrived = changeByStaff(call, booking, {
    status: "arrived",
    visitIntent,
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

/** When the button was pressed, for an arrival that waited on a device, perhaps overnight. Null if that can't be true. */
function readPressedAt({ platform, body }: Call<Staff>, { id }: Reservation): string | null {
  const { pressedAt } = readFields(body, { pressedAt: orNull(instant) });
  if (!pressedAt || pressedAt > platform.clock.iso()) return null;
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
 * Dentists may treat and bill a patient before reception presses "Arrived". The arrival then takes over the newest visit of its day
 * that isn't another arrival's. Visits keep the time of their arrival, also in a file that the booking has left.
 */
function takeOver(
  call: Call<Staff>,
  booking: Reservation,
  patient: Patient,
  arrivedAt: string,
): string | undefined {
  const { platform, who } = call;
  const dayOf = (time: string) => dayAndTime(platform, who.clinicId, time).dateKey;
  const day = dayOf(arrivedAt);
  const begun = visitsOfPatient(platform, patient.id).find(({ id, visitDate, createdAt }) => {
    const date = visitDate || createdAt;
    const isOfArrival = () =>
      platform.store.get(
        "select 1 from reservations where arrivalVisitId = ? or arrivedAt = ? and clinicId = ?",
        ...[id, date, who.clinicId],
      );
    return dayOf(date) === day && !isOfArrival();
  });
  if (!begun) return undefined;
  visitRecords.change(call, begun.id, {
    visitDate: arrivedAt,
    // Whoever only bills says nothing of the patient.
    visitType: hasText(begun) ? begun.visitType : typeOf(booking),
    chiefComplaint: begun.chiefComplaint || booking.chiefComplaint,
    begunAs: begun,
  });
  return begun.id;
}

const readBegunAs = ({ store }: Platform, visit: Visit | undefined): Visit | null =>
  store.get<{ begunAs: Visit | null }>("select begunAs from visits where id = ?", visit?.id ?? null)
    ?.begunAs ?? null;

/** Answers the visit's id. */
function openFor(call: Call<Staff>, booking: Reservation, patient: Patient, arrivedAt: string): string {
  const { platform, who } = call;
  const clinicians = cliniciansOf(platform, who.clinicId);
  // The booking's clinician may have left the clinic.
  const clinicianId = [booking.assignedClinicianId, who.seatId].find((id) => id && clinicians.includes(id));
  noteFirstArrival(call, patient, arrivedAt);
  const begunId = takeOver(call, booking, patient, arrivedAt);
  if (begunId) return begunId;
  return openVisit(call, {
    patientId: patient.id,
    clinicianId: clinicianId ?? ownerOf(platform, who.clinicId),
    visitType: typeOf(booking),
    chiefComplaint: booking.chiefComplaint,
    visitDate: arrivedAt,
    fromSharedBooking: booking.shared,
  });
}

const typeOf = ({ visitIntent }: Reservation): Visit["visitType"] =>
  visitIntent === "follow_up" ? "follow_up" : "new_category";

/** One that waited on a device may have been earlier than those that the clinic knows. */
function noteFirstArrival(
  call: Call<Staff>,
  { id, firstArrivedAt: known }: Patient,
  arrivedAt: string,
): void {
  if (!known || arrivedAt < known) patientRecords.change(call, id, { firstArrivedAt: arrivedAt });
}

/**
 * Links the file that staff have chosen, or makes a new one. Devices of earlier versions name neither: they get the file that
 * is certain, or else a new one.
 */
function linkChart(call: Call<Staff, "/api/staff/reservations/:id/link-chart">) {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  const { patientId, isNew, isFirst, sex, instead } = readFields(call.body, {
    patientId: textOrNull,
    isNew: optional(flag, false),
    /** Whoever wants the new file has seen that nobody else has the phone number. */
    isFirst: optional(flag, false),
    sex: optional(oneOf(...SEXES), booking.sex),
    /** The file that the person saw there and refused. */
    instead: textOrNull,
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

/**
 * An empty visit goes along to the other file. What was written in the first one stays there, and so does a visit that staff had
 * opened there themselves. Answers the visit's id.
 */
function bringVisit(call: Call<Staff>, booking: Reservation, patient: Patient, arrivedAt: string): string {
  const { platform, who } = call;
  const { arrivalVisitId } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  if (visit?.patientId === patient.id) return visit.id;
  const empty = visit && isEmpty(platform, booking, visit, arrivedAt) ? visit : undefined;
  // The booking had this file before, and something was written in it.
  const left = visitsOfPatient(platform, patient.id).find(({ visitDate }) => visitDate === arrivedAt);
  const begunId = left?.id ?? takeOver(call, booking, patient, arrivedAt);
  const goesAlong = empty && !begunId && !readBegunAs(platform, empty);
  if (empty && !goesAlong) takeBackVisit(call, booking, empty);
  const brought = { patientId: patient.id, visitType: typeOf(booking) };
  const visitId = goesAlong ? visitRecords.change(call, empty.id, brought).id : begunId;
  if (!visitId) return openFor(call, booking, patient, arrivedAt);
  noteFirstArrival(call, patient, arrivedAt);
  return visitId;
}

/**
 * To be called before a change that may take the booking's visit out of its patient's file. The function answers afterwards whether
 * it did: devices then take the visit out of their copies, or somebody would bill it there without a network.
 */
export function watchVisit(
  { platform, who }: Call<Staff>,
  booking: Reservation,
): () => Pick<Reservation, "archivedVisitId"> {
  const { arrivalVisitId } = readTraces(platform, booking);
  const isThere = () =>
    visitRecords.find(platform, who.clinicId, arrivalVisitId)?.patientId === booking.patientId;
  return () => (arrivalVisitId && !isThere() ? { archivedVisitId: arrivalVisitId } : {});
}

/**
 * Answers how many visits were removed. One that staff had begun themselves stays, as it was before the arrival. The activity log
 * tells of the arrival that is taken back, which is enough.
 */
function takeBackVisit(call: Call<Staff>, booking: Reservation, visit: Visit): number {
  const { platform } = call;
  const begunAs = readBegunAs(platform, visit);
  if (!begunAs) {
    visitRecords.archive(call, visit.id);
    platform.store.update("visits", visit.id, { isTakenBack: true });
    return 1;
  }
  const { visitDate, visitType, chiefComplaint } = begunAs;
  platform.store.update("visits", visit.id, {
    ...{ visitType, begunAs: null },
    // What staff have corrected since stays.
    ...(visit.visitDate === readTraces(platform, booking).arrivedAt && { visitDate }),
    ...(visit.chiefComplaint === booking.chiefComplaint && { chiefComplaint }),
  });
  return 0;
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

/** Whether it was closed doesn't matter. */
const isEmpty = (platform: Platform, booking: Reservation, visit: Visit, arrivedAt: string | null): boolean =>
  whatKeeps(platform, { ...booking, status: "arrived" }, visit, arrivedAt) === null;

/**
 * The first reason for which the visit must stay, money before everything else. With `begunAs`, what had been there before the
 * arrival doesn't count: somebody may have pressed "Arrived" on the wrong booking.
 */
function whatKeeps(
  platform: Platform,
  booking: Reservation,
  visit: Visit | undefined,
  arrivedAt: string | null,
  begunAs: Visit | null = null,
): string | null {
  const held = visit && whatVisitHolds(platform, booking, visit, arrivedAt, begunAs);
  if (held === "payments" || held === "mx_items") return held;
  const isPrescribed = platform.store.get(
    "select 1 from regimens where patientId = ? and createdAt >= ? and archivedAt is null",
    booking.patientId,
    arrivedAt,
  );
  if (isPrescribed) return "rx";
  if (held === "invoice_no") return held;
  return booking.status === "completed" ? "visit_closed" : (held ?? null);
}

function whatVisitHolds(
  { store }: Platform,
  booking: Reservation,
  visit: Visit,
  arrivedAt: string | null,
  begunAs: Visit | null,
): string | null {
  const has = (table: "payments" | "mxItems", madeAt: string) =>
    store.get(
      `select 1 from ${table} where visitId = ? and ${madeAt} >= ? and archivedAt is null`,
      ...[visit.id, begunAs ? arrivedAt : ""],
    ) !== undefined;
  if (has("payments", "createdAtISO")) return "payments";
  if (has("mxItems", "createdAt")) return "mx_items";
  if (visit.invoiceNo !== (begunAs?.invoiceNo ?? null)) return "invoice_no";
  // A complaint that the arrival copied from the booking doesn't count.
  const chiefComplaint = begunAs?.chiefComplaint || booking.chiefComplaint;
  return hasText(visit, { ...(begunAs ?? NO_TEXTS), chiefComplaint }) ? "clinical_notes" : null;
}
