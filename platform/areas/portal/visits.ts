// A patient's coming visits: what they see of them, and how they book, move and cancel them.
import { LONGEST_BOOKING_NOTE, type Reservation } from "../../../src/data/records/bookings.ts";
import { type PortalVisit, VISIT_CHANGES } from "../../../src/data/records/portal.ts";
import { clockTime } from "../../../src/data/tables/booking-hours.ts";
import { SLOT_HORIZON_DAYS } from "../../../src/data/tables/booking-slots.ts";
import { localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { clinicDayAhead, clinicToday, clinicZone, dayAndTime } from "../../core/clinic-time.ts";
import { day, filledText, oneOf, optional, orNull, readFields, wholeNumber } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { IS_AT_WORK } from "../../identity/people.ts";
import { type NewAlert, notePatient, tellPatient } from "../alerts/patient-alerts.ts";
import { alertStaff, journalBooking, timeOf, wordsForPatient } from "../bookings/booking-news.ts";
import { bookingRecords, movedTo } from "../bookings/booking-records.ts";
import { bookingReceipt, bookOnline, refuseUnlessOpen } from "../bookings/online-booking.ts";
import {
  bookerOf,
  holds,
  IS_DOUBLE,
  IS_IN_PORTAL,
  isNamedLike,
  patientsOf,
} from "../bookings/whose-booking.ts";
import { patientRecords } from "../patients/patients.ts";
import { type PatientAsking, portalRoutes } from "./patient-access.ts";

export const portalVisits: Area = {
  name: "portal-visits",
  routes(app, platform) {
    const patient = portalRoutes(app, platform);
    patient.get("/api/portal/upcoming", ({ who }) => comingVisits(platform, who.clinicId, who.patientId));
    patient.create("/api/portal/booking", {
      kind: "portal booking",
      make: bookOrChange,
      read: (call, id) => bookingReceipt(platform, call.who.clinicId, ownBooking(call, id)),
    });
  },
};

type Row = Pick<Reservation, "id" | "slotStart" | "slotMinutes" | "visitIntent" | "canceledReason"> & {
  status: PortalVisit["status"];
  bookingRef: string | null;
  calledOff: boolean;
  serviceAr: string | null;
  serviceEn: string | null;
  withAr: string | null;
  withEn: string | null;
};

/** For visits without a service. What the staff noted as their reason is for the staff only. */
const visitTitles: Record<Reservation["visitIntent"], { ar: string; en: string }> = {
  new_patient: { ar: "الزيارة الأولى", en: "First visit" },
  follow_up: { ar: "زيارة متابعة", en: "Follow-up" },
  new_category: { ar: "موعد", en: "Appointment" },
};

/**
 * Visits from today on. Canceled ones are included only if the clinic canceled them: patients know what they canceled
 * themselves. Double entries that the clinic tidied up don't concern them, and a visit that was booked again for the same
 * time is only shown as booked. Earlier versions didn't note for whom a reason was: patients who had booked online got it.
 */
export function comingVisits(platform: Platform, clinicId: string, patientId: string): PortalVisit[] {
  const rows = platform.store.all<Row>(
    `select reservations.id, slotStart, slotMinutes, visitIntent, status, calledOff, bookingRef,
       iif(coalesce(reasonIsForPatient, channel = 'website'), canceledReason, null) as canceledReason,
       siteServices.nameAr as serviceAr, siteServices.nameEn as serviceEn, fullNameAr as withAr, fullName as withEn
     from reservations left join siteServices on siteServices.id = serviceId
     left join seats on seats.id = assignedClinicianId and role = 'clinician' and ${IS_AT_WORK}
     where ${IS_IN_PORTAL} and reservations.archivedAt is null and (
       (status in ('requested', 'booked', 'arrived') and dayKey >= :today)
       or (status = 'canceled' and not canceledByPatient and slotStart > :now
         and not wasDouble and not ${IS_DOUBLE})
     ) order by slotStart, reservations.id`,
    { patientId, today: clinicToday(platform, clinicId), now: platform.clock.iso() },
  );
  return rows.map((row) => {
    const { status, serviceAr, serviceEn } = row;
    const kind = visitTitles[row.visitIntent];
    return {
      id: row.id,
      ...dayAndTime(platform, clinicId, row.slotStart),
      titleAr: serviceAr || serviceEn || kind.ar,
      titleEn: serviceEn || serviceAr || kind.en,
      withAr: row.withAr || row.withEn || "",
      withEn: row.withEn ?? "",
      status,
      kind: status === "requested" ? status : status === "canceled" && row.calledOff ? "called_off" : null,
      slotMinutes: row.slotMinutes,
      declineReason: row.canceledReason ?? null,
      ref: row.bookingRef,
      ...wordsOfBooker(platform, clinicId, patientId, row.id),
    };
  });
}

/**
 * A family's visits look the same otherwise. Whoever didn't book it in their own portal reads neither, and whoever did reads no
 * more of somebody else than the name that staff have written on the booking.
 */
function wordsOfBooker(
  platform: Platform,
  clinicId: string,
  patientId: string,
  id: string,
): Pick<PortalVisit, "note" | "forAr" | "forEn"> {
  const booking = bookingRecords.find(platform, clinicId, id);
  const booker = patientRecords.find(platform, clinicId, patientId);
  if (!booking || !booker || bookerOf(platform, booking) !== patientId) return {};
  const { name, nameAr, perhapsOf } = booking;
  const isTheirs = [booking.patientId, perhapsOf].includes(patientId) || isNamedLike(booking, booker);
  return { note: booking.note, ...(!isTheirs && { forAr: nameAr || name, forEn: name || nameAr }) };
}

function bookOrChange(call: Call<PatientAsking>): string | Response {
  const { op } = readFields(call.body, { op: oneOf("create", ...VISIT_CHANGES) });
  if (op === "create") return book(call);
  const booking = ownBooking(call, call.body.reservationId);
  ({ cancel, reschedule: move })[op](call, booking);
  return Response.json({ ok: true });
}

function ownBooking(call: Call<PatientAsking>, id: unknown): Reservation {
  const booking = bookingRecords.own(call, id);
  if (!patientsOf(call.platform, booking).includes(call.who.patientId)) throw notFound();
  return booking;
}

function book(call: Call<PatientAsking>): string | Response {
  const { note } = readFields(call.body, { note: filledText(LONGEST_BOOKING_NOTE) });
  const { id, fullName, fullNameAr, mobilePhone, sex } = patientRecords.own(call, call.who.patientId);
  return bookOnline(call, { patientId: id, name: fullName, nameAr: fullNameAr, mobilePhone, sex, note });
}

function cancel(call: Call<PatientAsking>, booking: Reservation): void {
  const { platform, who } = call;
  if (booking.status === "canceled") return;
  if (booking.status !== "requested") refuseUnlessAhead(platform, booking);
  // Otherwise the patient is still expected at that time, or it has passed without an answer to their request.
  const concernsOthers = booking.slotStart > platform.clock.iso() && !holds(platform, booking, IS_DOUBLE);
  const canceled = bookingRecords.change(call, booking.id, {
    status: "canceled",
    canceledAt: platform.clock.iso(),
    canceledByPatient: true,
  });
  alertStaff(platform, who.clinicId, null, "canceled", canceled);
  if (concernsOthers) {
    const [bodyAr, body] = wordsForPatient(platform, who.clinicId, "canceled_in_portal", canceled);
    tellOthers(call, canceled, { kind: "system", subject: "booking_canceled", body, bodyAr });
  }
  journalBooking(platform, who.clinicId, who, "reservation.cancel", canceled);
}

const DAYS_BETWEEN_MOVES = 7;

function move(call: Call<PatientAsking>, booking: Reservation): void {
  const { platform, who } = call;
  const { clinicId } = who;
  const { hour, minute } = readFields(call.body, {
    hour: wholeNumber(0, 24),
    minute: optional(wholeNumber(0, 59), 0),
  });
  const wanted = `${wantedDay(call)}T${clockTime(hour * 60 + minute)}`;
  const slotStart = localInputToISO(wanted, clinicZone(platform, clinicId)) ?? "";
  // A request can't be moved: the patient cancels it and sends another.
  refuseUnlessAhead(platform, booking);
  // The request was repeated.
  if (slotStart === booking.slotStart) return;
  if (wasMovedLately(platform, booking)) throw new Refusal(409, "limit", { ok: false, reason: "limit" });
  const { slotMinutes: minutes, assignedClinicianId: clinicianId, serviceId } = booking;
  refuseUnlessOpen(platform, clinicId, slotStart, { minutes, clinicianId, serviceId, excluded: booking.id });
  const moved = bookingRecords.change(call, booking.id, {
    ...movedTo(platform, clinicId, booking, slotStart),
    // Staff must look at what was changed online, even in a booking that they made themselves.
    channel: "website",
    confirmedAt: null,
    movedByPatientAt: platform.clock.iso(),
  });
  alertStaff(platform, clinicId, null, "moved", moved, booking);
  const [bodyAr, body] = wordsForPatient(platform, clinicId, "booking_moved", moved);
  const news = { kind: "system", subject: "booking_moved", body, bodyAr } as const;
  notePatient(platform, clinicId, who.patientId, news);
  tellOthers(call, moved, news);
  const [before, after] = [booking, moved].map((slot) => timeOf(platform, clinicId, slot.slotStart));
  journalBooking(platform, clinicId, who, "booking.reschedule", moved, { time: { before, after } });
}

/** A mother and her child may both have the visit in their portals. */
function tellOthers({ platform, who }: Call<PatientAsking>, booking: Reservation, news: NewAlert): void {
  for (const patientId of patientsOf(platform, booking)) {
    if (patientId !== who.patientId) tellPatient(platform, who.clinicId, patientId, news, booking.id);
  }
}

/** The phone's today may be another day than the clinic's, so the portal also names the day itself. */
function wantedDay({ platform, who, body }: Call<PatientAsking>): string {
  const { dateKey } = readFields(body, { dateKey: orNull(day) });
  if (dateKey) return dateKey;
  const { dayOffset } = readFields(body, { dayOffset: wholeNumber(0, SLOT_HORIZON_DAYS - 1) });
  return clinicDayAhead(platform, who.clinicId, dayOffset);
}

function refuseUnlessAhead({ clock }: Platform, { status, slotStart }: Reservation): void {
  if (status !== "booked") throw new Refusal(409, `booking_is_${status}`);
  if (slotStart <= clock.iso()) throw new Refusal(410, "past");
}

/** Not when the move is later than now: the machine's clock was ahead. */
function wasMovedLately({ store, clock }: Platform, { id }: Reservation): boolean {
  const since = new Date(clock.now() - DAYS_BETWEEN_MOVES * 24 * 60 * 60_000).toISOString();
  const moved = "select 1 from reservations where id = ? and movedByPatientAt > ? and movedByPatientAt <= ?";
  return Boolean(store.get(moved, id, since, clock.iso()));
}
