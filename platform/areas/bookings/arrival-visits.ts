// The visit of a patient who has arrived: it is opened, or one that staff have begun that day is taken over. It goes along when the
// booking gets another file or dentist, and can be taken back until something is written or billed in it.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient, Visit } from "../../../src/data/records/patients.ts";
import { hasText, NO_TEXTS } from "../../../src/data/tables/visit-texts.ts";
import { dayAndTime } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { ownerOf } from "../alerts/alerts.ts";
import { dayOfVisit, openVisit, VISIT_DATE, visitRecords, visitsOfPatient } from "../chart/visits.ts";
import { patientRecords } from "../patients/patients.ts";
import { journal, seatInAlert } from "../staff/activity.ts";
import type { Staff } from "../staff/staff-access.ts";
import { cliniciansOf } from "./free-times.ts";

/** What an arrival leaves on the booking besides its status. */
type Traces = { arrivalVisitId: string | null; arrivedAt: string | null; acceptedByArrival: boolean };

export const readTraces = ({ store }: Platform, booking: Reservation): Traces =>
  store.get<Traces>(
    "select arrivalVisitId, arrivedAt, acceptedByArrival from reservations where id = ?",
    booking.id,
  ) as Traces;

/** Answers the visit's id. */
export function openFor(
  call: Call<Staff>,
  booking: Reservation,
  patient: Patient,
  arrivedAt: string,
): string {
  noteFirstArrival(call, patient, arrivedAt);
  const begunId = takeOver(call, booking, patient, arrivedAt);
  if (begunId) return begunId;
  return openVisit(call, {
    patientId: patient.id,
    ...whoseVisit(call, booking, call.who.seatId),
    visitType: typeOf(booking),
    chiefComplaint: booking.chiefComplaint,
    visitDate: arrivedAt,
  });
}

type Whose = Pick<Visit, "clinicianId" | "fromSharedBooking">;

/** `receivedBy`: dentists who receive a patient of the shared pool see them too. */
function whoseVisit(
  { platform, who }: Call<Staff>,
  { assignedClinicianId, shared }: Reservation,
  receivedBy: string | null = null,
): Whose {
  const clinicians = cliniciansOf(platform, who.clinicId);
  const isHere = (id: string | null) => id !== null && clinicians.includes(id);
  return {
    clinicianId: [assignedClinicianId, receivedBy].find(isHere) ?? ownerOf(platform, who.clinicId),
    // Any dentist may take the patients of one who has left.
    fromSharedBooking: shared || !isHere(assignedClinicianId),
  };
}

/**
 * The booking has been given to this dentist. An empty visit follows it, and so does one of the shared pool, which any dentist may
 * take. All others stay with whoever treated the patient, unless staff want them to go `withVisit`.
 */
export function handOverVisit(
  call: Call<Staff>,
  booking: Reservation,
  withVisit: boolean,
): Pick<Reservation, "visitStaysWith"> {
  const { platform, who } = call;
  const { arrivalVisitId, arrivedAt } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  if (!visit) return {};
  const begunAs = readBegunAs(platform, visit);
  const isOfDentist = begunAs && !isOfDesk(platform, visit);
  const follows = visit.fromSharedBooking || (!isOfDentist && isEmpty(platform, booking, visit, arrivedAt));
  if (!follows && !withVisit) return visitLeftWith(call, booking);
  const whose = whoseVisit(call, booking);
  // Whoever takes the arrival back doesn't take back what staff have decided about the bill.
  const decided = !follows && begunAs && { begunAs: { ...begunAs, ...whose } };
  const changed = visitRecords.change(call, visit.id, { ...whose, ...decided });
  const [before, after] = [visit, changed].map((each) => dentistInLog(platform, each));
  if (!follows && before !== after) {
    journal(platform, who.clinicId, who, {
      ...{ action: "visit.edit", entityType: "visit", entityId: visit.id },
      ref: visit.invoiceNo === null ? null : String(visit.invoiceNo),
      changes: { dentist: { before, after } },
    });
  }
  return {};
}

const dentistInLog = (platform: Platform, { clinicianId, fromSharedBooking }: Whose): string =>
  fromSharedBooking ? "shared" : seatInAlert(platform, clinicianId);

/** Names the dentist of the booking's visit, if that isn't the booking's own. */
export function visitLeftWith(call: Call<Staff>, booking: Reservation): Pick<Reservation, "visitStaysWith"> {
  const { platform, who } = call;
  const { arrivalVisitId } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  if (!visit || visit.fromSharedBooking) return {};
  const isTheirs = visit.clinicianId === whoseVisit(call, booking).clinicianId;
  return isTheirs ? {} : { visitStaysWith: visit.clinicianId };
}

/**
 * Staff may treat and bill a patient before reception presses "Arrived". The arrival then takes over the newest visit of its day
 * that isn't another arrival's. What a dentist began stays theirs, and what reception added belongs to whoever sees the patient now.
 * Visits keep the time of their arrival, also in a file that the booking has left.
 */
function takeOver(
  call: Call<Staff>,
  booking: Reservation,
  patient: Patient,
  arrivedAt: string,
): string | undefined {
  const { platform, who } = call;
  const day = dayAndTime(platform, who.clinicId, arrivedAt).dateKey;
  const whose = whoseVisit(call, booking, who.seatId);
  const begun = visitsOfPatient(platform, patient.id).find((visit) => {
    const isOfArrival = () =>
      platform.store.get(
        "select 1 from reservations where arrivalVisitId = ? or arrivedAt = ? and clinicId = ?",
        ...[visit.id, visit.visitDate || visit.createdAt, who.clinicId],
      );
    const isOfDay = dayOfVisit(platform, who.clinicId, visit) === day;
    return isOfDay && !isOfArrival() && isForBooking(platform, booking, visit, whose);
  });
  if (!begun) return undefined;
  visitRecords.change(call, begun.id, {
    visitDate: arrivedAt,
    ...fromBooking(call, begun, booking),
    begunAs: { ...begun, takenOverAt: platform.clock.iso() } satisfies BegunAs,
  });
  return begun.id;
}

/** `takenOverAt`: when the clinic heard of the arrival, which may have waited on a device. Earlier versions didn't note it. */
type BegunAs = Visit & { takenOverAt?: string };

/** What a visit that staff have begun gets from the booking. Whoever only bills says nothing of the patient. */
const fromBooking = (call: Call<Staff>, begun: Visit, booking: Reservation): Partial<Visit> => ({
  visitType: hasText(begun) ? begun.visitType : typeOf(booking),
  chiefComplaint: begun.chiefComplaint || booking.chiefComplaint,
  ...(isOfDesk(call.platform, begun) && whoseVisit(call, booking, call.who.seatId)),
});

/** What it had before. Earlier versions didn't note the last one, and no such visit was from there. */
const beforeBooking = ({ visitType, clinicianId, fromSharedBooking = false }: BegunAs): Partial<Visit> => ({
  visitType,
  clinicianId,
  fromSharedBooking,
});

type Begun = { isFirstAtDesk: boolean | null; isBegunBefore: number };

/** `whose` the visit of this booking would be. */
function isForBooking({ store }: Platform, { id }: Reservation, visit: Visit, whose: Whose): boolean {
  const { isFirstAtDesk, isBegunBefore } = store.get<Begun>(
    `select isFirstAtDesk, ${VISIT_DATE} < reservations.createdAt as isBegunBefore from visits, reservations
     where visits.id = ? and reservations.id = ?`,
    ...[visit.id, id],
  ) as Begun;
  // Otherwise it is the bill of whoever saw the patient before.
  if (isFirstAtDesk !== null) return isFirstAtDesk;
  // The owner has examined the patient, say, and then a colleague was booked to treat them.
  const isOfAnother = !whose.fromSharedBooking && visit.clinicianId !== whose.clinicianId;
  return !(isOfAnother && isBegunBefore);
}

const isOfDesk = ({ store }: Platform, { id }: Visit): boolean =>
  store.get("select 1 from visits where id = ? and isFirstAtDesk is not null", id) !== undefined;

export const readBegunAs = ({ store }: Platform, visit: Visit | undefined): BegunAs | null =>
  store.get<{ begunAs: BegunAs | null }>("select begunAs from visits where id = ?", visit?.id ?? null)
    ?.begunAs ?? null;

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
 * An empty visit goes along to the other file. What was written in the first one stays there, and so does a visit that staff had
 * opened there themselves. Answers the visit's id.
 */
export function bringVisit(
  call: Call<Staff>,
  booking: Reservation,
  patient: Patient,
  arrivedAt: string,
): string {
  const { platform, who } = call;
  const { arrivalVisitId } = readTraces(platform, booking);
  const visit = visitRecords.find(platform, who.clinicId, arrivalVisitId);
  if (visit?.patientId === patient.id) return visit.id;
  const empty = visit && isEmpty(platform, booking, visit, arrivedAt) ? visit : undefined;
  if (visit && !empty) leaveVisit(call, booking, visit);
  // The booking had this file before, and something was written in it.
  const left = visitsOfPatient(platform, patient.id).find(({ visitDate }) => visitDate === arrivedAt);
  if (left) visitRecords.change(call, left.id, fromBooking(call, left, booking));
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
 * What is written and billed in the visit stays in its file, but the booking's reason and dentist are those of another patient. Its
 * date and what it was before the arrival stay too, because the visit is found by them if this file was right after all.
 */
export function leaveVisit(call: Call<Staff>, booking: Reservation, visit: Visit): void {
  const begunAs = readBegunAs(call.platform, visit);
  const isOfBooking = visit.chiefComplaint === booking.chiefComplaint;
  visitRecords.change(call, visit.id, {
    ...(begunAs && beforeBooking(begunAs)),
    ...(isOfBooking && { chiefComplaint: begunAs?.chiefComplaint ?? "" }),
  });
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

/** For a device that has lost the answer to such a change: the visit that was last removed from the patient's file. */
export function visitGoneLast(
  { store }: Platform,
  booking: Reservation,
): Pick<Reservation, "archivedVisitId"> {
  const gone = store.get<{ id: string }>(
    `select id from visits where patientId = ? and isTakenBack and archivedAt is not null
     order by archivedAt desc limit 1`,
    booking.patientId,
  );
  return gone ? { archivedVisitId: gone.id } : {};
}

/**
 * Answers how many visits were removed. One that staff had begun themselves stays, as it was before the arrival. The activity log
 * tells of the arrival that is taken back, which is enough.
 */
export function takeBackVisit(call: Call<Staff>, booking: Reservation, visit: Visit): number {
  const { platform } = call;
  const begunAs = readBegunAs(platform, visit);
  if (!begunAs) {
    visitRecords.archive(call, visit.id);
    platform.store.update("visits", visit.id, { isTakenBack: true });
    return 1;
  }
  const { visitDate, chiefComplaint } = begunAs;
  platform.store.update("visits", visit.id, {
    ...beforeBooking(begunAs),
    begunAs: null,
    // What staff have corrected since stays.
    ...(visit.visitDate === readTraces(platform, booking).arrivedAt && { visitDate }),
    ...(visit.chiefComplaint === booking.chiefComplaint && { chiefComplaint }),
  });
  return 0;
}

/** Whether it was closed doesn't matter. */
export const isEmpty = (
  platform: Platform,
  booking: Reservation,
  visit: Visit,
  arrivedAt: string | null,
): boolean => whatKeeps(platform, { ...booking, status: "arrived" }, visit, arrivedAt) === null;

/**
 * The first reason for which the visit must stay, money before everything else. With `begunAs`, what had been there before the
 * clinic heard of the arrival doesn't count: somebody may have pressed "Arrived" on the wrong booking.
 */
export function whatKeeps(
  platform: Platform,
  booking: Reservation,
  visit: Visit | undefined,
  arrivedAt: string | null,
  begunAs: BegunAs | null = null,
): string | null {
  // Reception may say only days later that the patient came as booked. What was prescribed until then isn't of this visit.
  const openedAt = arrivedAt === booking.slotStart ? visit?.createdAt : null;
  const since = begunAs?.takenOverAt ?? openedAt ?? arrivedAt;
  const held = visit && whatVisitHolds(platform, booking, visit, since, begunAs);
  if (held === "payments" || held === "mx_items") return held;
  const isPrescribed = platform.store.get(
    "select 1 from regimens where patientId = ? and createdAt >= ? and archivedAt is null",
    booking.patientId,
    since,
  );
  if (isPrescribed) return "rx";
  if (held === "invoice_no") return held;
  return booking.status === "completed" ? "visit_closed" : (held ?? null);
}

function whatVisitHolds(
  { store }: Platform,
  booking: Reservation,
  visit: Visit,
  since: string | null,
  begunAs: Visit | null,
): string | null {
  const has = (table: "payments" | "mxItems", madeAt: string) =>
    store.get(
      `select 1 from ${table} where visitId = ? and ${madeAt} >= ? and archivedAt is null`,
      ...[visit.id, begunAs ? since : ""],
    ) !== undefined;
  if (has("payments", "createdAtISO")) return "payments";
  if (has("mxItems", "createdAt")) return "mx_items";
  if (visit.invoiceNo !== (begunAs?.invoiceNo ?? null)) return "invoice_no";
  // A complaint that the arrival copied from the booking doesn't count.
  const chiefComplaint = begunAs?.chiefComplaint || booking.chiefComplaint;
  return hasText(visit, { ...(begunAs ?? NO_TEXTS), chiefComplaint }) ? "clinical_notes" : null;
}
