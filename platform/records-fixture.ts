// For tests: records that a test needs but is not about, put straight into the store.
import { slotAt } from "./areas/bookings/booking-records.ts";
import { nextPlace } from "./areas/media/places.ts";
import type { Platform } from "./core/platform.ts";
import type { Stored } from "./core/store.ts";
import { keepFile } from "./core/uploads.ts";
import { clinics, seats } from "./seed/people.ts";

/**
 * Each exported function passes a table and a set of default columns to `put`, which inserts the
 * row and answers its id. These ids link the records: a patient's goes to `putVisit`, and the
 * visit's to `putItem` or `putPayment`. The caller's `row` is spread last, so it can replace the
 * defaults. Times come from the platform's clock, so a test that sets the clock first gets records
 * of that time.
 */
type Row = Record<string, Stored>;

/**
 * `row` comes after the new id and the clinic, so it can replace both. The answer prefers the id
 * in `row` for the same reason: it is the one that was stored.
 */
function put({ store }: Platform, table: string, row: Row): string {
  const id = crypto.randomUUID();
  store.insert(table, { id, clinicId: clinics.nakhla.id, ...row });
  return (row.id as string) ?? id;
}

/**
 * All patients share a name and a phone unless told otherwise. Nothing here derives `phoneKey`, so
 * a test that gives another `mobilePhone` must give the matching key too, as 9647701234567 belongs
 * to 07701234567.
 */
export const putPatient = (platform: Platform, row: Row = {}): string =>
  put(platform, "patients", {
    fullName: "Sara Ali",
    fullNameAr: "سارة علي",
    sex: "female",
    mobilePhone: "07701234567",
    phoneKey: "9647701234567",
    createdAt: platform.clock.iso(),
    ...row,
  });

/**
 * A visit in the past needs both `createdAt` and `visitDate`, since neither follows the other.
 */
export const putVisit = (platform: Platform, patientId: string, row: Row = {}): string =>
  put(platform, "visits", {
    patientId,
    clinicianId: seats.dentist.id,
    visitType: "follow_up",
    createdAt: platform.clock.iso(),
    visitDate: platform.clock.iso(),
    ...row,
  });

/** A treatment in the ledger. */
export const putItem = (platform: Platform, visitId: string, row: Row = {}): string =>
  put(platform, "mxItems", {
    visitId,
    kind: "procedure",
    name: "Filling",
    cost: 50,
    createdAt: platform.clock.iso(),
    ...row,
  });

/** Half of what `putItem` costs, in cash. */
export const putPayment = (platform: Platform, patientId: string, visitId: string, row: Row = {}): string =>
  put(platform, "payments", {
    patientId,
    visitId,
    kind: "payment",
    amountIqd: 25_000,
    method: "cash",
    ...{ methodNote: "", payer: "", recipient: "" },
    paidAtISO: platform.clock.iso(),
    createdAtISO: platform.clock.iso(),
    ...row,
  });

/** What a patient wrote to the clinic. */
export const putQuestion = (platform: Platform, patientId: string, row: Row = {}): string =>
  put(platform, "patientQueries", {
    patientId,
    authorRole: "patient",
    body: "When is my appointment?",
    bodyAr: "متى موعدي؟",
    status: "closed",
    createdAt: platform.clock.iso(),
    ...row,
  });

/** At the present time of the test's clock, unless told otherwise. */
export const putBooking = (
  platform: Platform,
  { slotStart = platform.clock.iso(), ...row }: Row = {},
): string =>
  put(platform, "reservations", {
    name: "Sara Ali",
    nameAr: "سارة علي",
    mobilePhone: "07701234567",
    phoneKey: "9647701234567",
    sex: "female",
    ...slotAt(platform, clinics.nakhla.id, String(slotStart)),
    slotMinutes: 30,
    shared: false,
    assignedClinicianId: seats.dentist.id,
    visitIntent: "new_patient",
    status: "booked",
    createdAt: platform.clock.iso(),
    ...row,
  });

/** A photo of the patient, whose file holds "picture". */
export function putPhoto(platform: Platform, patientId: string, row: Row = {}): string {
  const contentType = "image/jpeg";
  // Seven bytes, which is also what the `bytes` column says unless `row` replaces it.
  const bytes = new TextEncoder().encode("picture");
  const upload = { clinicId: clinics.nakhla.id, purpose: "test", contentType };
  // The file is kept before the row is built, because its key goes into two columns: `uploadKey`
  // as it is, and `key` with a folder and an ending. Whoever replaces one through `row` leaves the
  // other unchanged.
  const uploadKey = keepFile(platform, upload, bytes);
  return put(platform, "media", {
    patientId,
    type: "image",
    lane: "general",
    status: "ready",
    bytes: bytes.length,
    key: `clinic/${uploadKey}.jpg`,
    uploadKey,
    contentType,
    sortOrder: nextPlace(platform, "media", "patientId", patientId),
    createdAt: platform.clock.iso(),
    ...row,
  });
}

/** On the public site, for half an hour. */
export const putService = (platform: Platform, row: Row = {}): string =>
  put(platform, "siteServices", { nameEn: "Check-up", nameAr: "فحص", mins: 30, sortOrder: 1, ...row });

/** The dentist, on the public site. */
export const putColleague = (platform: Platform, row: Row = {}): string =>
  put(platform, "siteTeam", {
    staffId: seats.dentist.id,
    nameEn: "Dr. Rand",
    nameAr: "د. رند",
    published: true,
    sortOrder: 1,
    ...row,
  });
