// Patients who did not come. When nobody comes to three bookings with the same phone number, they may be fake, and the
// staff are warned. A family that misses one outing is no reason for that.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Patient } from "../../../src/data/records/patients.ts";
import type { Id } from "../../../src/data/records/session.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { journalBooking } from "./booking-news.ts";
import { bookingRecords, changeByStaff } from "./booking-records.ts";
import { likelyFile } from "./whose-booking.ts";

const SUSPICIOUS_MISSES = 3;
const YEAR_MS = 365 * 24 * 60 * 60_000;

export const noShows: Area = {
  name: "no-shows",
  tidyUp: clearFamilies,
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/reservations/:id/no-show", markNoShow);
  },
};

function markNoShow(call: Call<Staff, "/api/staff/reservations/:id/no-show">) {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  const now = platform.clock.iso();
  if (booking.status !== "booked" || booking.slotStart > now) return { ok: false, scamFlagged: false };
  const missed = changeByStaff(call, booking, { status: "no_show" });
  journalBooking(platform, who.clinicId, who, "reservation.no_show", missed);
  const scamFlagged = isSuspicious(call, booking);
  const patient = likelyFile(platform, who.clinicId, booking);
  if (patient) {
    patientRecords.change(call, patient.id, { noShowFlaggedAt: now, ...(scamFlagged && { scamRisk: true }) });
  }
  return { ok: true, scamFlagged };
}

/** Somebody pressed the wrong row, or the patient comes late after all. */
export function takeBackNoShow(call: Call<Staff>, booking: Reservation): Reservation {
  const expected = changeByStaff(call, booking, { status: "booked" });
  journalBooking(call.platform, call.who.clinicId, call.who, "undo.reservation.no_show", expected);
  markMisses(call, booking, likelyFile(call.platform, call.who.clinicId, booking));
  return expected;
}

/**
 * With another name or file, a missed booking is no longer the miss of the `first` patient, whose file had been found for it,
 * but of the other one.
 */
export function handOverMiss(
  call: Call<Staff>,
  before: Reservation,
  first: Patient | undefined,
  after: Reservation,
): void {
  if (after.status !== "no_show") return;
  const other = likelyFile(call.platform, call.who.clinicId, after);
  if (first?.id === other?.id) return;
  markMisses(call, before, first);
  markMisses(call, after, other);
}

/**
 * Gives the patient the marks of what they really missed, after one of the bookings with this phone has changed. Relatives may
 * lose a warning by that.
 */
function markMisses(call: Call<Staff>, { mobilePhone }: Reservation, patient: Patient | undefined): void {
  const misser = (missed: Reservation) => likelyFile(call.platform, call.who.clinicId, missed);
  const relatives = listMisses(call, mobilePhone).map(misser);
  const warned = relatives.filter((file) => file?.scamRisk);
  for (const id of new Set([patient, ...warned].flatMap((file) => file?.id ?? []))) {
    const own = listMisses(call, mobilePhone, id).filter((missed) => misser(missed)?.id === id);
    patientRecords.change(call, id, {
      noShowFlaggedAt: own.at(-1)?.slotStart ?? null,
      scamRisk: own.some((missed) => isSuspicious(call, missed)),
    });
  }
}

/** Patients with files who miss the same day are a family, and count once. Other names may be made up, so each counts. */
function isSuspicious(call: Call<Staff>, { mobilePhone }: Reservation): boolean {
  const counted = listMisses(call, mobilePhone).map((missed) =>
    likelyFile(call.platform, call.who.clinicId, missed) ? missed.dayKey : missed.id,
  );
  return new Set(counted).size >= SUSPICIOUS_MISSES;
}

/** Earlier versions warned of families too, and archives bring those warnings back. */
function clearFamilies(platform: Platform): void {
  platform.store.run(
    `update patients set scamRisk = false
     where scamRisk and (clinicId, phoneKey) in (
       select clinicId, phoneKey from reservations
       where status = 'no_show' and slotStart > :yearAgo and archivedAt is null
       group by clinicId, phoneKey
       having count(*) >= :limit and count(distinct iif(patientId is null, id, dayKey)) < :limit)`,
    { yearAgo: yearAgo(platform), limit: SUSPICIOUS_MISSES },
  );
}

/** Within a year, of all who gave this number, and of the patient, who may have given others too. */
function listMisses(
  { platform, who }: Call<Staff>,
  phone: string,
  patientId: Id | null = null,
): Reservation[] {
  return bookingRecords.list(
    platform,
    `where clinicId = ? and (phoneKey = ? or ? in (patientId, perhapsOf)) and status = 'no_show' and slotStart > ?
       and archivedAt is null
     order by slotStart`,
    who.clinicId,
    phoneKey(phone),
    patientId,
    yearAgo(platform),
  );
}

const yearAgo = ({ clock }: Platform): string => new Date(clock.now() - YEAR_MS).toISOString();
