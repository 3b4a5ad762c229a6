// How patients book by themselves, on the public site and in the portal: the services and people to choose from, the
// free times, and the booking.
import { randomInt } from "node:crypto";
import type { BookingHours, Reservation } from "../../../src/data/records/bookings.ts";
import type { OfferedService, PortalBooking, SiteColleague } from "../../../src/data/records/portal.ts";
import {
  bookingSlotMinutes,
  fmtSlotDuration,
  LONGEST_VISIT,
  SLOT_HORIZON_DAYS,
} from "../../../src/data/tables/booking-slots.ts";
import { localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { clinicDayAhead, clinicZone, dayAndTime } from "../../core/clinic-time.ts";
import { day, orNull, readFields, text, wholeNumber } from "../../core/fields.ts";
import type { Platform } from "../../core/platform.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import type { SqlValue } from "../../core/store.ts";
import { countAttempt, prolongPause, secondsToWait } from "../../identity/attempts.ts";
import { IS_AT_WORK } from "../../identity/people.ts";
import { textDigest } from "../../identity/tokens.ts";
import { visitsOfPatient } from "../chart/visits.ts";
import { patientsWithPhone } from "../patients/patients.ts";
import { bookingMode } from "./booking-decisions.ts";
import { alertStaff, journalBooking } from "./booking-news.ts";
import { bookingRecords, slotAt } from "./booking-records.ts";
import { hoursOn, publishedHours, type Start, startsOfDay, type Wish } from "./free-times.ts";

export const offeredServices = ({ store }: Platform, clinicId: string): OfferedService[] =>
  store.all<OfferedService>(
    `select id, nameAr, nameEn, mins from siteServices
     where clinicId = ? and siteVisible and not archived order by sortOrder`,
    clinicId,
  );

type Colleague = Omit<SiteColleague, "bookable" | "serviceIds"> & {
  serviceIds: string[] | null;
  /** The clinician's seat; null for people who can't be booked. */
  clinicianId: string | null;
  specialtyAr: string | null;
  /** The clinician's own hours; null means the clinic's. */
  availability: BookingHours | null;
};

export const publicTeam = ({ store }: Platform, clinicId: string): Colleague[] =>
  store.all<Colleague>(
    `select siteTeam.id, nameAr, nameEn, serviceIds, seats.id as clinicianId, specialtyAr, availability
     from siteTeam
     left join seats on seats.id = staffId and role = 'clinician' and ${IS_AT_WORK}
     where siteTeam.clinicId = ? and published and not archived order by sortOrder`,
    clinicId,
  );

export const offeredTeam = (platform: Platform, clinicId: string): SiteColleague[] =>
  publicTeam(platform, clinicId).map(({ id, nameAr, nameEn, clinicianId, serviceIds }) => ({
    id,
    nameAr,
    nameEn,
    bookable: clinicianId !== null,
    ...(serviceIds ? { serviceIds } : {}),
  }));

/** The clinician that the patient chose; null leaves it to the clinic. */
export function chosenClinician(
  platform: Platform,
  clinicId: string,
  teamId: string | null,
  serviceId?: string,
): string | null {
  if (!teamId) return null;
  const chosen = publicTeam(platform, clinicId).find(({ id }) => id === teamId);
  const isOffered = !serviceId || !chosen?.serviceIds || chosen.serviceIds.includes(serviceId);
  if (!chosen?.clinicianId || !isOffered) throw badRequest("team");
  return chosen.clinicianId;
}

/** In minutes, for a visit booked online. */
export const visitLength = wholeNumber(15, LONGEST_VISIT);

export function offeredStarts(platform: Platform, clinicId: string, onDay: string, wish: Wish): Start[] {
  const hours = hoursOn(onDay, publishedHours(platform, clinicId, wish.clinicianId));
  const every = publishedHours(platform, clinicId, null)?.slotMinutes ?? 15;
  return hours ? startsOfDay(platform, clinicId, onDay, hours, every, wish) : [];
}

/** The page may have shown this time long ago, or for a shorter visit. */
export function refuseUnlessOpen(platform: Platform, clinicId: string, slotStart: string, wish: Wish): void {
  if (slotStart <= platform.clock.iso()) throw new Refusal(410, "past");
  const onDay = dayAndTime(platform, clinicId, slotStart).dateKey;
  const isNear = onDay < clinicDayAhead(platform, clinicId, SLOT_HORIZON_DAYS);
  const starts = isNear ? offeredStarts(platform, clinicId, onDay, wish) : [];
  const offered = starts.find(({ start }) => start === slotStart);
  if (!offered) throw badRequest("time");
  if (offered.taken) throw new Refusal(409, "slot_taken", { ok: false, reason: "slot_taken" });
}

/** At which clinic somebody books, and from which network. */
export type Visitor = { clinicId: string; network: string };

export type Booker = Pick<Reservation, "patientId" | "name" | "nameAr" | "mobilePhone" | "sex" | "note">;

/**
 * Hundreds of marks on one letter would be drawn over other people's bookings, also with invisible characters between them.
 * Arabic needs three at most.
 */
const withFewMarks = (written: string): string =>
  written.replace(/((?:\p{Cf}*\p{M}){4})[\p{Cf}\p{M}]*\p{M}/gu, "$1");

/** Answers the booking's id, or a refusal that keeps the counted attempt. */
export function bookOnline(call: Call<Visitor>, booker: Booker): string | Response {
  const { platform, body } = call;
  const { clinicId, network } = call.who;
  const { patientId, mobilePhone } = booker;
  // Anybody can type anybody's number, and must not keep its owner from booking.
  const whoBooks = `${clinicId} ${patientId ?? `${phoneKey(mobilePhone)} ${network}`}`;
  if (secondsToWait(platform, "booking", whoBooks)) prolongPause(platform, "booking", whoBooks);
  const unseenFrom = textDigest(network);
  if (hasTooManyUnseen(platform, clinicId, unseenFrom, patientId)) {
    return new Refusal(429, "too_many_unseen", { retryAfter: SECONDS_TO_LOOK }).answer();
  }
  const retryAfter = secondsToWait(platform, "booking", whoBooks);
  if (retryAfter) return new Refusal(429, "too_many_bookings", { retryAfter }).answer();
  const chosen = readFields(body, { serviceId: text(), teamId: orNull(text()), dateKey: day, time: text() });
  const service = offeredServices(platform, clinicId).find(({ id }) => id === chosen.serviceId);
  if (!service) throw badRequest("serviceId");
  const slotMinutes = bookingSlotMinutes(service.mins);
  if (slotMinutes > LONGEST_VISIT) throw badRequest("serviceId");
  const clinicianId = chosenClinician(platform, clinicId, chosen.teamId, service.id);
  const slotStart = localInputToISO(`${chosen.dateKey}T${chosen.time}`, clinicZone(platform, clinicId));
  if (!slotStart) throw badRequest("time");
  refuseUnlessOpen(platform, clinicId, slotStart, {
    ...{ minutes: slotMinutes, clinicianId, serviceId: service.id },
  });

  const files = patientId ? [patientId] : patientsWithPhone(platform, clinicId, mobilePhone);
  const wasHere = files.some((file) => visitsOfPatient(platform, file).length > 0);
  const isRequest = bookingMode(platform, clinicId) === "request";
  const id = bookingRecords.add(call, {
    // If the note may be about somebody else, the booking loses the file at once (`askWhose`).
    ...booker,
    name: withFewMarks(booker.name),
    note: booker.note && withFewMarks(booker.note),
    ...slotAt(platform, clinicId, slotStart),
    phoneKey: phoneKey(mobilePhone),
    chiefComplaint: service.nameAr || service.nameEn,
    serviceNameEn: service.nameEn || null,
    duration: fmtSlotDuration(slotMinutes, true),
    slotMinutes,
    assignedClinicianId: clinicianId,
    shared: !clinicianId,
    serviceId: service.id,
    visitIntent: wasHere ? "follow_up" : "new_patient",
    status: isRequest ? "requested" : "booked",
    channel: "website",
    bookingRef: drawReference(platform, clinicId),
    createdAt: platform.clock.iso(),
    unseenFrom,
  });
  countAttempt(platform, "booking", whoBooks);
  const booking = bookingRecords.own(call, id);
  alertStaff(platform, clinicId, null, isRequest ? "requested" : "booked", booking);
  journalBooking(platform, clinicId, patientId ? { patientId } : null, "booking.request", booking);
  return id;
}

/**
 * Visitors can make up a new number for every booking, and so fill the appointment book. But all patients in a clinic's
 * Wi-Fi share a network, and so do many people with the same mobile carrier. So bookings count only for a day, and only
 * until somebody at the clinic has looked at them. Those later than now don't count: the machine's clock was ahead.
 */
function hasTooManyUnseen(
  { store, clock, settings }: Platform,
  clinicId: string,
  unseenFrom: string,
  patientId: string | null,
): boolean {
  if (!settings.rateLimits) return false;
  const aDayAgo = new Date(clock.now() - 24 * 60 * 60_000).toISOString();
  const count = (which: string, ...values: SqlValue[]) =>
    store.all(
      `select 1 from reservations where ${which} and createdAt > ? and createdAt <= ?`,
      ...values,
      aDayAgo,
      clock.iso(),
    ).length;
  const fromNetwork = count(
    "unseenFrom = ? and clinicId = ? and (coalesce(patientId, bookedInPortalOf) is null) = ?",
    unseenFrom,
    clinicId,
    patientId === null,
  );
  if (!patientId) return fromNetwork >= 20;
  // Also those for their children. What is canceled takes no time, and nobody at the clinic looks at it.
  const ofPatient = count(
    "unseenFrom is not null and status <> 'canceled' and coalesce(bookedInPortalOf, patientId) = ?",
    patientId,
  );
  return fromNetwork >= 60 || ofPatient >= 10;
}

/** By then somebody at the clinic may have looked at the bookings. */
const SECONDS_TO_LOOK = 10 * 60;

/** What the person who booked gets to see. */
export const bookingReceipt = (
  platform: Platform,
  clinicId: string,
  { id, bookingRef, slotStart, status }: Reservation,
): PortalBooking => ({ id, ref: bookingRef ?? "", ...dayAndTime(platform, clinicId, slotStart), status });

/** Without I, L, O and U, which are easily misread. */
const REFERENCE_SYMBOLS = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";

function drawReference(platform: Platform, clinicId: string): string {
  const symbols = Array.from({ length: 6 }, () => REFERENCE_SYMBOLS[randomInt(REFERENCE_SYMBOLS.length)]);
  const reference = `BK-${symbols.join("")}`;
  const isUsed = platform.store.get(
    "select 1 from reservations where clinicId = ? and bookingRef = ?",
    clinicId,
    reference,
  );
  return isUsed ? drawReference(platform, clinicId) : reference;
}
