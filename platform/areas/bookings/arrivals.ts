// A patient arrives: the booking finds their file, a visit is opened, and the dentist is alerted. All of this can be
// taken back until something is written or billed on the visit.
import type { ArrivalResult, Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient, Visit } from "../../../src/data/records/patients.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { isArrivedStatus } from "../../../src/data/tables/reservation-status.ts";
import { hasText } from "../../../src/data/tables/visit-texts.ts";
import { readFields, textOrNull } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { badRequest, Refusal, refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { closeAlerts, ownerOf } from "../alerts/alerts.ts";
import { archiveVisit, openVisit, visitRecords } from "../chart/visits.ts";
import { asShown, openFile, patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { alertStaff } from "./booking-news.ts";
import { bookingRecords, changeByStaff } from "./booking-records.ts";
import { findFile, mayBeOf } from "./find-file.ts";
import { cliniciansOf } from "./free-times.ts";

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
type Traces = { arrivalVisitId: string | null; arrivedAt: string | null; isFileAdded: boolean };

const readTraces = ({ store }: Platform, booking: Reservation): Traces =>
  store.get<Traces>(
    "select arrivalVisitId, arrivedAt, isFileAdded from reservations where id = ?",
    booking.id,
  ) as Traces;

/** Answers the booking's id. */
function arrive(call: Call<Staff, "/api/staff/reservations/:id/arrive">): string {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  if (isArrivedStatus(booking.status)) return booking.id;
  if (booking.status !== "booked") throw new Refusal(409, "not_booked");
  const patient = findFile(call, booking);
  const arrivedAt = platform.clock.iso();
  const arrived = changeByStaff(call, booking, {
    status: "arrived",
    patientId: patient?.id ?? null,
    isFileAdded: readTraces(platform, booking).isFileAdded || !booking.patientId,
    arrivedAt,
    arrivalVisitId: patient ? openFor(call, booking, patient, arrivedAt) : null,
  });
  alertStaff(platform, who.clinicId, who.seatId, "arrived", arrived);
  return booking.id;
}

function resultOf(call: Call<Staff>, reservation: Reservation): ArrivalResult {
  const { platform, who } = call;
  const { arrivalVisitId } = readTraces(platform, reservation);
  const patient = patientRecords.find(platform, who.clinicId, reservation.patientId);
  return {
    reservation,
    patient: patient ? asShown(platform, patient) : null,
    visit: visitRecords.find(platform, who.clinicId, arrivalVisitId) ?? null,
  };
}

/** Answers the visit's id. */
function openFor(call: Call<Staff>, booking: Reservation, patient: Patient, arrivedAt: string): string {
  const { platform, who } = call;
  const clinicians = cliniciansOf(platform, who.clinicId);
  // The booking's clinician may have left the clinic.
  const clinicianId = [booking.assignedClinicianId, who.seatId].find((id) => id && clinicians.includes(id));
  if (!patient.firstArrivedAt) patientRecords.change(call, patient.id, { firstArrivedAt: arrivedAt });
  return openVisit(call, {
    patientId: patient.id,
    clinicianId: clinicianId ?? ownerOf(platform, who.clinicId),
    visitType: booking.visitIntent === "follow_up" ? "follow_up" : "new_category",
    chiefComplaint: booking.chiefComplaint,
    visitDate: arrivedAt,
    fromSharedBooking: booking.shared,
  });
}

/**
 * For a booking without a file: links the one that staff have chosen, or else finds or makes it. If the patient is here
 * already, their visit is opened too.
 */
function linkChart(call: Call<Staff, "/api/staff/reservations/:id/link-chart">) {
  const booking = bookingRecords.own(call, call.path.id);
  const { patientId } = readFields(call.body, { patientId: textOrNull });
  const patient = patientId
    ? chosenFile(call, booking, patientId)
    : (findFile(call, booking) ?? openFileFor(call, booking));
  const { arrivalVisitId, arrivedAt, isFileAdded } = readTraces(call.platform, booking);
  const isHere = isArrivedStatus(booking.status);
  changeByStaff(call, booking, {
    patientId: patient.id,
    isFileAdded: isFileAdded || !booking.patientId,
    arrivalVisitId:
      isHere && !arrivalVisitId
        ? openFor(call, booking, patient, arrivedAt ?? call.platform.clock.iso())
        : arrivalVisitId,
  });
  return { patient: { id: patient.id, fullName: patient.fullName } };
}

function chosenFile(call: Call<Staff>, booking: Reservation, id: string): Patient {
  const { platform, who } = call;
  // A colleague was faster, and the visit may be in that file already.
  if (booking.patientId && booking.patientId !== id) {
    throw refused(409, "has_other_file");
  }
  const patient = patientRecords.own(call, id);
  const isOffered = patientsWithPhone(platform, who.clinicId, booking.mobilePhone).includes(id);
  if (!isOffered && booking.patientId !== id) throw badRequest("patientId");
  return patient;
}

function openFileFor(call: Call<Staff>, booking: Reservation): Patient {
  const { name, nameAr, sex, mobilePhone, chiefComplaint } = booking;
  if (!phoneKey(mobilePhone)) throw refused(409, "no_phone");
  const file = { fullName: name, fullNameAr: nameAr, sex, mobilePhone };
  return patientRecords.own(call, openFile(call, file, { chiefComplaint }));
}

function unarrive(call: Call<Staff, "/api/staff/reservations/:id/unarrive">) {
  const booking = bookingRecords.own(call, call.path.id);
  if (booking.status === "booked") return { status: "booked", noop: true };
  if (!isArrivedStatus(booking.status)) throw refused(409, "not_arrived");
  const { isFileAdded } = readTraces(call.platform, booking);
  const archivedVisits = takeBackArrival(call, booking);
  // It may have been the wrong one.
  if (isFileAdded) bookingRecords.change(call, booking.id, { patientId: null });
  return { status: "booked", archivedVisits };
}

/** Sets the booking back to "booked" and answers how many visits were removed. Refused if the visit holds anything. */
export function takeBackArrival(call: Call<Staff>, booking: Reservation): number {
  const { platform, who } = call;
  const { arrivalVisitId, arrivedAt, isFileAdded } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  const blockedBy = whatKeeps(platform, booking, visit, arrivedAt);
  if (blockedBy) throw refused(409, "visit_has_data", { blockedBy });
  if (visit) archiveVisit(call, visit.id);
  closeAlerts(platform, "arrived", booking.id);
  const file = patientRecords.find(platform, who.clinicId, booking.patientId);
  // Somebody has corrected the name since the arrival. Of a file that staff have chosen, it may be written differently.
  const isLetGo = file && !isFileAdded && !mayBeOf(booking, file);
  bookingRecords.change(call, booking.id, {
    ...{ status: "booked", arrivalVisitId: null, arrivedAt: null },
    ...(isLetGo && { patientId: null }),
  });
  takeBackFirstArrival(call, booking, arrivedAt);
  return visit ? 1 : 0;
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

/** The first reason for which the visit must stay, money before everything else. */
function whatKeeps(
  { store }: Platform,
  booking: Reservation,
  visit: Visit | undefined,
  arrivedAt: string | null,
): string | null {
  const has = (rows: string, ...values: (string | null)[]) =>
    store.get(`select 1 from ${rows} and archivedAt is null`, ...values) !== undefined;
  const visitId = visit?.id ?? null;
  if (has("payments where visitId = ?", visitId)) return "payments";
  if (has("mxItems where visitId = ?", visitId)) return "mx_items";
  if (has("regimens where patientId = ? and createdAt >= ?", booking.patientId, arrivedAt)) return "rx";
  if (typeof visit?.invoiceNo === "number") return "invoice_no";
  if (booking.status === "completed") return "visit_closed";
  return visit && hasNotes(visit, booking) ? "clinical_notes" : null;
}

/** A complaint that the arrival copied from the booking doesn't count. */
function hasNotes(visit: Visit, booking: Reservation): boolean {
  const isCopied = visit.chiefComplaint === booking.chiefComplaint;
  return hasText(isCopied ? { ...visit, chiefComplaint: "" } : visit);
}
