// Patients' visits. A visit is also what is billed: ledger items, invoice and payments belong to it.
import { VISIT_TYPES, type Visit } from "../../../src/data/records/patients.ts";
import { fmtIqd } from "../../../src/data/tables/money.ts";
import { LONG_VISIT_TEXTS } from "../../../src/data/tables/visit-texts.ts";
import { dayAndTime } from "../../core/clinic-time.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import {
  filledText,
  instant,
  oneOf,
  optional,
  type Reader,
  readFields,
  readGiven,
  text,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import type { Seat } from "../../identity/people.ts";
import { ownerOf } from "../alerts/alerts.ts";
import { PAID_IQD, TOTAL_IQD } from "../billing/invoice-sums.ts";
import { patientRecords } from "../patients/patients.ts";
import { type Changes, journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

export const visitRecords = new Records<Visit>("visits", {
  id: true,
  patientId: true,
  clinicianId: true,
  visitType: true,
  chiefComplaint: true,
  duration: true,
  presentIllness: true,
  focusedHistory: true,
  notes: true,
  referral: true,
  createdAt: true,
  visitDate: true,
  invoiceNo: true,
  fromSharedBooking: true,
});

/** The date of a visit and of its invoice. The index `visitsByDate` sorts a clinic's visits by it. */
export const VISIT_DATE = "coalesce(nullif(visits.visitDate, ''), visits.createdAt)";

export const visits: Area = {
  name: "visits",
  tables: `
    create table if not exists visits (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), clinicianId text not null, visitType text not null,
      chiefComplaint text not null default '', duration text not null default '',
      presentIllness text not null default '', focusedHistory text not null default '',
      notes text not null default '', referral text not null default '',
      createdAt text not null, visitDate text not null default '', invoiceNo integer,
      fromSharedBooking boolean not null default false, archivedAt text,
      -- the arrival that had opened it was taken back, so it was none
      isTakenBack boolean not null default false,
      -- the record as staff had begun it before an arrival took it over
      begunAs json,
      -- reception added it: whether it was the patient's first visit that day; null if its dentist did
      isFirstAtDesk boolean
    );
    create index if not exists visitsOfPatient on visits (patientId, createdAt);
    create index if not exists visitsByDate on visits (clinicId, ${VISIT_DATE.replaceAll("visits.", "")});
    create unique index if not exists invoiceNumbers on visits (clinicId, invoiceNo);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/patients/:id/visits", (call) => {
      const { id } = patientRecords.own(call, call.path.id);
      return visitsOfPatient(platform, id);
    });
    staff.create("/api/staff/patients/:id/visits", {
      kind: "visit",
      make: addVisit,
      read: (call, id) => visitRecords.made(call, id),
    });
    staff.patch("/api/staff/visits/:id", (call) => {
      const visit = visitRecords.own(call, call.path.id);
      const changes = besideUnseen(call.body, visit, readGiven(call.body, changeable), LONG_VISIT_TEXTS);
      return visitRecords.change(call, visit.id, changes);
    });
    staff.delete("/api/staff/visits/:id", deleteVisit);
  },
};

const dateOrNone: Reader<string> = (value) => (value === "" ? "" : instant(value));

const changeable = {
  chiefComplaint: text(),
  duration: text(),
  presentIllness: text(),
  focusedHistory: text(),
  notes: text(),
  referral: text(),
  visitDate: dateOrNone,
};

/** Newest first. */
export const visitsOfPatient = (platform: Platform, patientId: string): Visit[] =>
  visitRecords.list(
    platform,
    "where patientId = ? and archivedAt is null order by createdAt desc, rowid desc",
    patientId,
  );

/** By the clinic's calendar. */
export const dayOfVisit = (platform: Platform, clinicId: string, { visitDate, createdAt }: Visit): string =>
  dayAndTime(platform, clinicId, visitDate || createdAt).dateKey;

type NewVisit = Pick<Visit, "patientId" | "clinicianId" | "visitType"> &
  Partial<Omit<Visit, "id" | "createdAt" | "invoiceNo">> & { isFirstAtDesk?: boolean | null };

/** Answers the new visit's id. Texts that are left out are empty. */
export function openVisit(call: Call<Staff>, visit: NewVisit): string {
  return visitRecords.add(call, { ...visit, createdAt: call.platform.clock.iso() });
}

function addVisit(call: Call<Staff, "/api/staff/patients/:id/visits">): string {
  const { body, who, platform } = call;
  const patient = patientRecords.own(call, call.path.id);
  const { visitType, clinicianId } = readFields(body, {
    visitType: oneOf(...VISIT_TYPES),
    clinicianId: optional(filledText(), who.seatId),
  });
  const seat = platform.store.get<Pick<Seat, "role">>(
    "select role from seats where id = ? and clinicId = ? and archivedAt is null",
    clinicianId,
    who.clinicId,
  );
  if (!seat) throw badRequest("clinicianId");
  const narrative = readGiven(body, changeable);
  if (visitType === "new_category" && !narrative.chiefComplaint?.trim()) throw badRequest("chiefComplaint");
  // The owner may look at the clinic as reception does.
  const isAtDesk = who.role === "receptionist" || clinicianId !== who.seatId;
  return openVisit(call, {
    ...narrative,
    isFirstAtDesk: isAtDesk ? !wasHere(call, patient.id, narrative.visitDate) : null,
    patientId: patient.id,
    // No dentist would have a receptionist's visit in their figures.
    clinicianId: seat.role === "clinician" ? clinicianId : ownerOf(platform, who.clinicId),
    visitType,
  });
}

/** Whether the patient has a visit of this day already. */
function wasHere({ platform, who }: Call<Staff>, patientId: string, time?: string): boolean {
  const day = dayAndTime(platform, who.clinicId, time || platform.clock.iso()).dateKey;
  return visitsOfPatient(platform, patientId).some(
    (visit) => dayOfVisit(platform, who.clinicId, visit) === day,
  );
}

/** Deleting a visit deletes its payments, which is up to the owner. */
function deleteVisit(call: Call<Staff, "/api/staff/visits/:id">): { ok: true } {
  const { platform, who, path } = call;
  const paid = platform.store.get(
    "select 1 from payments where visitId = ? and clinicId = ? and archivedAt is null",
    path.id,
    who.clinicId,
  );
  if (paid && !who.isOwner) {
    throw new Refusal(409, "has_payments", {
      messageAr: "على فاتورة هذه الزيارة دفعات مسجّلة، ولا يحذفها إلا مالك العيادة.",
      messageEn: "Payments are recorded on this visit’s invoice. Only the clinic’s owner can delete it.",
    });
  }
  return archiveVisit(call, path.id);
}

/**
 * Archives the visit's ledger items and payments too, so that lists and sums need not look at the visit. Nothing is
 * erased, and the invoice's number is not used again.
 */
function archiveVisit(call: Call<Staff>, id: string): { ok: true } {
  const { platform, who } = call;
  const visit = visitRecords.find(platform, who.clinicId, id);
  const changes = invoiceSums(platform, id);
  const archived = visitRecords.archive(call, id);
  if (!visit) return archived;
  for (const table of ["mxItems", "payments"]) {
    platform.store.run(
      `update ${table} set archivedAt = ? where visitId = ? and archivedAt is null`,
      platform.clock.iso(),
      id,
    );
  }
  journal(platform, who.clinicId, who, {
    action: "visit.archive",
    entityType: "visit",
    entityId: id,
    ...(visit.invoiceNo === null ? {} : { ref: String(visit.invoiceNo) }),
    changes,
  });
  return archived;
}

/** For the activity log. Undefined when nothing was billed or paid. */
function invoiceSums({ store }: Platform, id: string): Changes | undefined {
  const sums = store.get<{ total: number; paid: number }>(
    `select ${TOTAL_IQD} as total, ${PAID_IQD} as paid from visits where id = ?`,
    id,
  );
  if (!sums?.total && !sums?.paid) return undefined;
  const gone = (dinars: number) => ({ before: fmtIqd(dinars, false), after: null });
  return { total: gone(sums.total), paid: gone(sums.paid) };
}

/** Gives the visit the clinic's next invoice number and answers it. Null when the visit already had one. */
export function giveInvoiceNo(platform: Platform, visitId: string): number | null {
  const { store } = platform;
  const visit = store.get<{ clinicId: string }>(
    "select clinicId from visits where id = ? and invoiceNo is null",
    visitId,
  );
  if (!visit) return null;
  const invoiceNo = lastInvoiceNo(platform, visit.clinicId) + 1;
  store.update("visits", visitId, { invoiceNo });
  return invoiceNo;
}

const GIVEN_BEFORE = "lastInvoiceNo";

/** The highest number that the clinic has given; 0 for none. */
export function lastInvoiceNo(platform: Pick<Platform, "store">, clinicId: string): number {
  const present = platform.store.get<{ last: number | null }>(
    "select max(invoiceNo) as last from visits where clinicId = ?",
    clinicId,
  );
  return Math.max(present?.last ?? 0, readClinicValue(platform, clinicId, GIVEN_BEFORE, 0));
}

/** After a restore the invoices with the highest numbers may be gone, but people have them on paper. */
export function countInvoicesOnFrom(platform: Platform, clinicId: string, last: number): void {
  if (last > lastInvoiceNo(platform, clinicId)) writeClinicValue(platform, clinicId, GIVEN_BEFORE, last);
}
