// A clinic after many years: 20,000 patients, who came 200,000 times, with 500,000 treatments and drugs on their bills. Its
// appointment book has 180 bookings a day for the weeks around today: three dentists see somebody every ten minutes.
import type { Platform } from "../platform/core/platform.ts";
import type { Stored } from "../platform/core/store.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import { DEFAULT_CLINIC_TZ, dayKeyInTz, spanOfDays, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { phoneKey } from "../src/data/tables/phones.ts";

/**
 * nameOf and the baselines pick entries with the fixed numbers 10, 7 and 5. If a list gets
 * shorter, its number has to shrink too, or some values come out missing.
 */
const FIRST_NAMES = ["زينب", "علي", "سارة", "حسين", "نور", "مصطفى", "فاطمة", "كرار", "مريم", "أحمد"];
const FAMILIES = ["الجبوري", "الموسوي", "العبيدي", "الخفاجي", "الدليمي", "التميمي", "الساعدي"];
const TREATMENTS = ["حشوة", "قلع", "تنظيف", "تاج", "تبييض", "علاج عصب", "أشعة"];
const COMPLAINTS = ["ألم", "تسوس", "", "نزف اللثة", "كسر"];

const PATIENTS = 20_000;
const VISITS = 200_000;
const DAY_MS = 86_400_000;
const YEARS_MS = 8 * 365 * DAY_MS;
/**
 * Three dentists with 60 slots each: from 9:00 on, the last slot starts at 18:50.
 */
const BOOKED_A_DAY = 180;
const SLOT_MINUTES = 10;
const OPENS_AT_MS = 9 * 3_600_000;
const WEEKS_AROUND = 8;

/** Answers the id of one of the patients. */
export function growClinic(platform: Platform): string {
  const { store, clock } = platform;
  const clinicId = clinics.nakhla.id;
  const clinicianId = seats.dentist.id;
  const dentists = [clinicianId, seats.owner.id, seats.secure.id];
  // Adds the clinic to each row. The baselines are written without a clinicId, so they go to the
  // store directly.
  const put = (table: string, row: Record<string, Stored>) => store.insert(table, { clinicId, ...row });
  const patientIds = Array.from({ length: PATIENTS }, () => crypto.randomUUID());
  const now = clock.now();
  // Patient 23 gets first name 3 and family 2. The pairs repeat after 70 patients, so the number
  // at the end keeps the names apart.
  const nameOf = (number: number) => [FIRST_NAMES[number % 10], FAMILIES[number % 7], number].join(" ");
  const phoneOf = (number: number) => `0770${String(number).padStart(7, "0")}`;
  const firstInBook = addDays(todayKeyInTz(DEFAULT_CLINIC_TZ), -7 * WEEKS_AROUND);

  store.transaction(() => {
    for (const [number, id] of patientIds.entries()) {
      const fullName = nameOf(number);
      const mobilePhone = phoneOf(number);
      const createdAt = new Date(now - (1 - number / PATIENTS) * YEARS_MS).toISOString();
      const person = { fullName, fullNameAr: fullName, sex: "female", mobilePhone };
      put("patients", { ...person, id, phoneKey: phoneKey(mobilePhone), createdAt });
      store.insert("baselines", { patientId: id, chiefComplaint: COMPLAINTS[number % 5] as string });
    }
    for (let number = 0; number < VISITS; number++) {
      // Patients take turns, so each comes ten times: visit 20,023 is the second of patient 23.
      const place = number % PATIENTS;
      const patientId = patientIds[place] as string;
      // Spreads the visits evenly, oldest first: visit 0 lies eight years back, visit 100,000
      // four.
      const time = new Date(now - (1 - number / VISITS) * YEARS_MS).toISOString();
      const visitId = crypto.randomUUID();
      const name = nameOf(place);
      const dayKey = dayKeyInTz(time, DEFAULT_CLINIC_TZ);
      // The weeks around today are filled below.
      if (dayKey < firstInBook) {
        // Only the booking is left out for the last eight weeks; the visit, its treatments and its
        // payment are stored up to now. Every tenth booking is a no-show and every third came from
        // the website.
        put("reservations", {
          ...{ id: crypto.randomUUID(), patientId, name, nameAr: name, sex: "female", shared: false },
          ...{ slotStart: time, slotMinutes: 30, dayKey, createdAt: time },
          ...{ assignedClinicianId: clinicianId, visitIntent: "follow_up" },
          ...{ status: number % 10 === 0 ? "no_show" : "completed", channel: number % 3 ? null : "website" },
        });
      }
      // 5 divides 20,000, so all ten visits of a patient have the same complaint as the baseline.
      const chiefComplaint = COMPLAINTS[number % COMPLAINTS.length] as string;
      const visitType = number % 4 ? "follow_up" : "new_category";
      put("visits", {
        ...{ id: visitId, patientId, clinicianId, visitType, chiefComplaint },
        ...{ createdAt: time, visitDate: time, invoiceNo: number + 1_000 },
      });
      // Even visits have two lines, odd ones a third, which is the drug. That makes 2.5 on average
      // and 500,000 in all.
      for (let line = 0; line < 2 + (number % 2); line++) {
        const name = TREATMENTS[(number + line) % TREATMENTS.length] as string;
        const kind = line === 2 ? "drug" : "procedure";
        put("mxItems", { id: crypto.randomUUID(), visitId, kind, name, cost: 50, createdAt: time });
      }
      put("payments", {
        ...{
          id: crypto.randomUUID(),
          visitId,
          patientId,
          kind: "payment",
          amountIqd: 25_000,
          method: "cash",
        },
        ...{ methodNote: "", payer: "", recipient: "", paidAtISO: time, createdAtISO: time },
      });
      put("activity", {
        ...{ id: crypto.randomUUID(), at: time, action: "charge.create", actorId: clinicianId },
        ...{ actorName: "Dr. Rand", entityType: "patient_charge", entityId: visitId, ref: String(number) },
      });
      // 4 divides 20,000 too, so the talk falls on the same 5,000 patients, ten times each.
      if (number % 4 === 0) putTalk(put, patientId, time, number);
    }
    // From 56 days back to 56 days ahead, with today, makes 113 days and 20,340 bookings.
    for (let ahead = -7 * WEEKS_AROUND; ahead <= 7 * WEEKS_AROUND; ahead++) {
      const dayKey = addDays(todayKeyInTz(DEFAULT_CLINIC_TZ), ahead);
      // Slots count from the start of the day in the clinic's time zone, not in that of the
      // machine.
      const midnight = Date.parse(spanOfDays(dayKey, dayKey, DEFAULT_CLINIC_TZ).from);
      for (let number = 0; number < BOOKED_A_DAY; number++) {
        // Each day takes the next 180 patients: today 0 to 179, tomorrow 180 to 359. On past days
        // the product is negative and % would keep the sign, so PATIENTS is added: 56 days back
        // begins at patient 9,920.
        const place = (ahead * BOOKED_A_DAY + number + PATIENTS) % PATIENTS;
        // Numbers 0 to 2 start at 9:00, 3 to 5 at 9:10. The remainder of the same division picks
        // the dentist, so no dentist has two patients in one slot.
        const start = OPENS_AT_MS + Math.floor(number / dentists.length) * SLOT_MINUTES * 60_000;
        const slotStart = new Date(midnight + start).toISOString();
        const assignedClinicianId = dentists[number % dentists.length] as string;
        // A third of today's patients are here.
        const status =
          ahead < 0 ? "completed" : ahead === 0 && number < BOOKED_A_DAY / 3 ? "arrived" : "booked";
        put("reservations", {
          ...{ id: crypto.randomUUID(), patientId: patientIds[place] as string, status, slotStart, dayKey },
          ...{ name: nameOf(place), nameAr: nameOf(place), sex: "female", mobilePhone: phoneOf(place) },
          ...{ slotMinutes: SLOT_MINUTES, createdAt: slotStart, assignedClinicianId, shared: false },
          ...{ visitIntent: "follow_up", chiefComplaint: COMPLAINTS[number % COMPLAINTS.length] as string },
        });
      }
    }
  });
  // Comes after the transaction, when all rows are in the tables.
  store.refreshStatistics();
  // Patient 0 has talk at each of ten visits and has arrived for the first slot of today.
  return patientIds[0] as string;
}

/** What people write about every fourth visit: a note, a message to the team, a question, an alert. */
function putTalk(
  put: (table: string, row: Record<string, Stored>) => void,
  patientId: string,
  createdAt: string,
  number: number,
): void {
  const id = () => crypto.randomUUID();
  const body = `يرجى الاتصال بالمريض قبل الموعد القادم ${number}`;
  const everybody = { recipients: [], urgent: false, ref: "" };
  put("notes", {
    ...{ id: id(), patientId, authorId: seats.dentist.id, authorName: "Dr. Rand", body, createdAt },
    ...{ visibility: "shared", forReception: false, sharedWith: [] },
  });
  put("comms", {
    ...{ id: id(), fromId: seats.dentist.id, audience: "everyone", patientId, topic: "", body, bodyAr: body },
    ...{ ...everybody, createdAt },
  });
  put("patientQueries", {
    ...{ id: id(), patientId, authorRole: "patient", body, bodyAr: body, status: "closed", createdAt },
  });
  // One alert in 25 stays open: those of visits whose number divides by 100, 2,000 in all.
  put("alerts", {
    ...{ id: id(), type: "change", body, toStaffId: seats.dentist.id, audience: "everyone", createdAt },
    ...{ ...everybody, closedAt: number % 100 ? createdAt : null },
  });
}
