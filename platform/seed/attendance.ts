// Patients who came: their bookings, visits and invoices.
import type { Reservation } from "../../src/data/records/bookings.ts";
import { fmtSlotDuration } from "../../src/data/tables/booking-slots.ts";
import { phoneKey } from "../../src/data/tables/phones.ts";
import { slotAt } from "../areas/bookings/booking-records.ts";
import { giveInvoiceNo } from "../areas/chart/visits.ts";
import { journal } from "../areas/staff/activity.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { pastVisits } from "./past-visits.ts";
import { type DemoPatient, demoPatients, type PatientName } from "./patients.ts";
import { seats } from "./people.ts";
import { priceList, type Treatment } from "./price-list.ts";
import { siteServices } from "./site.ts";

/**
 * Turns the list of past visits into records as they would have arisen: a booking, then the
 * arrival with its visit, then the invoice and its payments. `addBooking` and `attend` take the
 * present time from the platform's clock, so the caller sets the moment with `writer.at`. `attend`
 * reads the booking back from the store and so needs one that is already there. Only invoices and
 * payments are journaled here.
 */
export type Clinician = "owner" | "dentist" | "secure";

/** What was done at a visit and paid for it. */
export type Attendance = {
  /** 30 unless given. */
  minutes?: number;
  /**
   * Goes into the visit's own record.
   */
  notes?: string;
  /**
   * Without it no invoice is made, and `paid` has no effect.
   */
  done?: Treatment[];
  /** When left out, everything was paid in cash on the same day. */
  paid?: Paid[];
};

type Paid = {
  /** In thousands of dinars. */
  sum: number;
  /** Cash unless given. */
  method?: "card" | "transfer" | "mixed";
  /**
   * Stored as the payment's `methodNote`.
   */
  note?: string;
  /** Days after the visit. */
  after?: number;
  /**
   * The sum is stored as given, without a minus. `bill` marks the payment as a refund and swaps
   * payer and recipient.
   */
  isRefund?: true;
};

/** The person a booking is for. Without `id` they have no file yet. */
export type Booker = Pick<DemoPatient, "fullName" | "fullNameAr" | "sex" | "mobilePhone"> & { id?: string };

/**
 * `addBooking` fills the person's columns and `createdAt` itself and replaces whatever is given
 * for them here.
 */
export type NewBooking = Partial<Reservation> & Pick<Reservation, "slotStart" | "status" | "visitIntent">;

/** Adds a booking that is made now, and answers its id. */
export function addBooking(writer: ClinicWriter, booker: Booker, booking: NewBooking): string {
  const { platform, clinicId, desk } = writer;
  const now = platform.clock.iso();
  // A booking that is only requested stays unconfirmed, others count as confirmed at once. The
  // default applies to `undefined` alone, so an explicit null is kept.
  const { slotMinutes = 30, confirmedAt = booking.status === "requested" ? null : now } = booking;
  // The given columns come first, so the derived ones below win. Without a clinician the booking
  // is shared, and with a channel it has no creator at the desk.
  return writer.add("reservations", {
    ...booking,
    ...slotAt(platform, clinicId, booking.slotStart),
    patientId: booker.id,
    name: booker.fullName,
    nameAr: booker.fullNameAr,
    sex: booker.sex,
    mobilePhone: booker.mobilePhone,
    phoneKey: phoneKey(booker.mobilePhone),
    slotMinutes,
    duration: fmtSlotDuration(slotMinutes, true),
    shared: !booking.assignedClinicianId,
    confirmedAt,
    createdAt: now,
    createdBy: booking.channel ? null : desk.seatId,
  });
}

/** The patient arrives now for this booking. */
export function attend(writer: ClinicWriter, bookingId: string, attendance: Attendance = {}): void {
  const { platform } = writer;
  const { store, clock } = platform;
  const now = clock.iso();
  const booking = store.get<Reservation>("select * from reservations where id = ?", bookingId);
  // A `Booker` without `id` can have a booking but can't arrive: the visit needs a patient's file.
  if (!booking?.patientId) throw new Error(`no patient for ${bookingId}`);
  const { patientId, assignedClinicianId, visitIntent, chiefComplaint, shared } = booking;
  const arrivalVisitId = writer.add("visits", {
    patientId,
    clinicianId: assignedClinicianId,
    visitType: visitIntent === "follow_up" ? "follow_up" : "new_category",
    chiefComplaint,
    notes: attendance.notes,
    createdAt: now,
    visitDate: now,
    fromSharedBooking: shared,
  });
  // The condition keeps the first arrival. Visits must therefore be written from the oldest on, or
  // a later one would be taken for the first.
  store.run("update patients set firstArrivedAt = ? where id = ? and firstArrivedAt is null", now, patientId);
  // Links the booking to its visit, so it can only follow once the visit has an id.
  store.update("reservations", bookingId, { arrivalVisitId, arrivedAt: now });
  if (attendance.done) bill(writer, arrivalVisitId, booking, attendance.done, attendance.paid);
}

/**
 * When `paid` is left out, one payment covers the prices of all treatments: costs of 50 and 25
 * give a sum of 75, stored as 75,000 dinars. An empty list leaves the invoice unpaid.
 */
function bill(
  writer: ClinicWriter,
  visitId: string,
  { patientId, slotStart, slotMinutes, nameAr, name }: Reservation,
  done: Treatment[],
  paid: Paid[] = [{ sum: done.reduce((sum, treatment) => sum + priceList[treatment].cost, 0) }],
): void {
  const { platform, clinicId, desk } = writer;
  const end = minutesAfter(slotStart, slotMinutes);
  // `writer.at` hands back what the work returns, here the invoice number, which the entries of
  // the payments refer to.
  const ref = writer.at(end, () => {
    for (const treatment of done) {
      writer.add("mxItems", { visitId, ...priceList[treatment], createdAt: platform.clock.iso() });
    }
    const invoiceNo = String(giveInvoiceNo(platform, visitId));
    journal(platform, clinicId, desk, {
      action: "charge.create",
      entityType: "patient_charge",
      entityId: visitId,
      ref: invoiceNo,
    });
    return invoiceNo;
  });
  for (const { sum, method = "cash", note = "", after = 0, isRefund } of paid) {
    // Five minutes after the visit's end, plus whole days. With `after` at 2 that is 5 + 2 × 1440
    // = 2885 minutes, the same time of day two days later.
    writer.at(minutesAfter(end, 5 + after * 24 * 60), () => {
      const now = platform.clock.iso();
      const parties = [nameAr || name, desk.name];
      // `reverse` changes the array itself, which is why `parties` is made anew for each payment.
      const [payer, recipient] = isRefund ? parties.reverse() : parties;
      const id = writer.add("payments", {
        visitId,
        patientId,
        kind: isRefund ? "refund" : "payment",
        amountIqd: sum * 1000,
        method,
        methodNote: note,
        payer,
        recipient,
        paidAtISO: now,
        createdAtISO: now,
        recordedBy: desk.seatId,
      });
      journal(platform, clinicId, desk, {
        action: isRefund ? "payment.refund" : "payment.create",
        entityType: "patient_payment",
        entityId: id,
        ref,
      });
    });
  }
}

/** Written in the order of time, since invoice numbers count up. */
export function seedPastVisits(writer: ClinicWriter): void {
  // `isFirst` is taken from the place in the patient's own list, before everything is sorted
  // together, so each list must begin with the oldest visit.
  const visits = Object.entries(pastVisits).flatMap(([name, visits]) =>
    visits.map((visit, index) => ({
      ...visit,
      patient: demoPatients[name as PatientName],
      isFirst: index === 0,
    })),
  );
  // More days ago comes first. Within a day the times are compared as text, which works while
  // hours have two digits.
  visits.sort((a, b) => b.ago - a.ago || a.at.localeCompare(b.at));
  for (const [place, visit] of visits.entries()) {
    // What is left over in `attendance` goes to `attend` as it is.
    const { patient, ago, at, by, isFirst, complaint = "", isOnline, ...attendance } = visit;
    // Numbered by the sorted order: place 7 gives BK-000007.
    const bookingRef = `BK-${String(place).padStart(6, "0")}`;
    const slotStart = writer.on(-ago, at);
    // Two days before the visit, but not before the patient was known. For a visit 10 days ago
    // that is 12 days ago, or 11 if `since` is 11.
    const bookedAt = writer.on(-Math.min(ago + 2, patient.since), "12:30");
    // Used only for visits booked on the site. The confirmation follows 25 minutes after the
    // booking, at 12:55.
    const online = {
      channel: "website",
      serviceId: siteServices.checkup.id,
      bookingRef,
      confirmedAt: minutesAfter(bookedAt, 25),
    } as const;
    const id = writer.at(bookedAt, () =>
      addBooking(writer, patient, {
        slotStart,
        slotMinutes: attendance.minutes,
        chiefComplaint: complaint,
        assignedClinicianId: seats[by].id,
        visitIntent: isFirst ? "new_patient" : complaint ? "new_category" : "follow_up",
        status: "completed",
        ...(isOnline ? online : {}),
      }),
    );
    // Some come early, some late.
    writer.at(minutesAfter(slotStart, (ago % 5) * 4 - 8), () => attend(writer, id, attendance));
  }
}
