// The clinic on the morning of a random day: everybody has a patient of their own, who has paid a part, and bookings.
import { readFileSync } from "node:fs";
import { keepFile } from "../../platform/core/uploads.ts";
import { putBooking, putPatient, putPhoto, putVisit } from "../../platform/records-fixture.ts";
import { seats } from "../../platform/seed/people.ts";
import type { DayKey } from "../../src/data/records/session.ts";
import { DEFAULT_CLINIC_TZ, dayKeyInTz } from "../../src/data/tables/clinic-days.ts";
import type { Clinic, Person } from "../clinic.ts";

export type PatientHere = {
  name: string;
  /** As the app calls the patient. For one who was added today only the device may know it. */
  id: string;
  isNew: boolean;
  /** Only they change what can be changed, so that there is one right order. */
  of: Person;
  /** Of the visit that everything is written on. */
  visit?: { id: string; complaint: string };
  treatments: { id: string; name: string }[];
  /** Notes that may be deleted. */
  notes: string[];
  /** A material that only this person changes, and reports of its use. */
  item: string;
  uses: string[];
  /** Those after the fourth aren't in the progress series yet. */
  photos: string[];
  /** In the progress series, where photos have ids of their own. */
  series: string[];
  /** What the patient sees in the portal, until somebody hides it. `item` finds it in the patient's view. */
  seen: { what: "a photo" | "an advice"; id: string; item: string }[];
  /** The patient's account for the portal. */
  account?: string;
};

export type BookingHere = {
  id: string;
  name: string;
  of: Person;
  /**
   * All but the kept one are changed once. "found": the clinic has found its file by name and phone. "for a son": the patient
   * has booked it for somebody else.
   */
  use: "kept" | "requested" | "to review" | "booked" | "found" | "for a son";
  /** Whose file it has, or perhaps belongs to. */
  file?: string;
  isHere?: boolean;
  /** The day on which somebody has marked the arrival. */
  arrivedOn?: DayKey;
};

const BOOKINGS: BookingHere["use"][] = [
  ...(["kept", "requested", "requested", "to review"] as const),
  ...(["booked", "booked", "booked", "booked"] as const),
  ...(["found", "found", "for a son", "for a son"] as const),
];

export type World = {
  patients: PatientHere[];
  bookings: BookingHere[];
  /** What nobody else may see. */
  secrets: { text: string; of: Person }[];
  /** Owners who have given one more colleague a seat. */
  hiring: Set<Person>;
};

export const PICTURE = readFileSync(new URL("../../platform/seed/files/panorama.jpg", import.meta.url));

const FRIDAY = 5;

export async function prepareMorning(clinic: Clinic, people: readonly Person[]): Promise<World> {
  const world: World = { patients: [], bookings: [], secrets: [], hiring: new Set() };
  for (const [place, of] of people.entries()) {
    const patient = await patientOf(clinic, of, place);
    world.patients.push(patient);
    for (const [number, use] of BOOKINGS.entries()) {
      const file = use === "found" || use === "for a son" ? patient.id : undefined;
      const name = file ? patient.name : `حجز ${place}${number}`;
      const isAhead = use === "requested" || use === "to review";
      const slotStart = isAhead ? freeTime(clinic, number, place) : thisHour(clinic);
      const id = putBooking(clinic.platform, {
        ...{ clinicId: seats[of].clinicId, name, nameAr: "" },
        ...(file ? phoneOf(place) : { mobilePhone: "", phoneKey: "" }),
        ...{ assignedClinicianId: null, shared: true },
        ...(file && { patientId: file, ...(use === "found" ? { fileFoundBy: "booking" } : FOR_A_SON) }),
        status: use === "requested" ? "requested" : "booked",
        channel: isAhead || use === "for a son" ? "website" : null,
        slotStart,
        dayKey: dayKeyInTz(slotStart, DEFAULT_CLINIC_TZ),
      });
      world.bookings.push({ id, name, of, use, file });
    }
  }
  return world;
}

/** The clinic has looked at it already. */
const FOR_A_SON = { note: "لابني، عمره 7 سنوات", confirmedAt: "2026-01-01T08:00:00.000Z" };

/** What patient and bookings have in common, so that the clinic could find the file by it. */
const phoneOf = (place: number) => ({
  mobilePhone: `0772000000${place}`,
  phoneKey: `964772000000${place}`,
});

const HOUR_MS = 60 * 60 * 1000;
const thisHour = ({ platform }: Clinic) =>
  new Date(Math.floor(platform.clock.now() / HOUR_MS) * HOUR_MS).toISOString();

/** At ten o'clock or later on one of the next days, but not on a Friday, when the clinic is closed. */
function freeTime(clinic: Clinic, days: number, hours: number): string {
  const time = new Date(clinic.platform.clock.now());
  time.setUTCDate(time.getUTCDate() + days);
  if (time.getUTCDay() === FRIDAY) time.setUTCDate(time.getUTCDate() + 4);
  time.setUTCHours(7 + hours, 0, 0, 0);
  return time.toISOString();
}

async function patientOf(clinic: Clinic, of: Person, place: number): Promise<PatientHere> {
  const { id: clinicianId, clinicId, fullNameAr } = seats[of];
  const name = `مراجع ${fullNameAr}`;
  const complaint = `شكوى ${place}`;
  const id = putPatient(clinic.platform, {
    clinicId,
    fullName: name,
    fullNameAr: "",
    ...phoneOf(place),
  });
  // A field of the history that says nothing yet would not show.
  await clinic.ask(of, "PATCH", `/patients/${id}/baseline`, { socialHistory: "-" });
  const visitId = putVisit(clinic.platform, id, { clinicId, clinicianId, chiefComplaint: complaint });
  const treatments = [];
  for (const name of ["تاج", "قلع", "تنظيف"]) {
    treatments.push(
      await clinic.ask(of, "POST", `/visits/${visitId}/mx`, { kind: "procedure", name, cost: 500 }),
    );
  }
  // More than anybody can give back on one day.
  const paid = { kind: "payment", amountIqd: 300_000, method: "cash" };
  await clinic.ask(of, "POST", `/patients/${id}/invoices/${visitId}/payments`, paid);
  const visit = { id: visitId, complaint };
  const { id: item } = await clinic.ask(of, "POST", "/inventory", { name: `مادة ${place}`, quantity: 90 });
  const uses: string[] = [];
  for (const units of [1, 2, 3]) {
    uses.push((await clinic.ask(of, "POST", "/inventory/usage", { itemId: item, units })).id);
  }
  const own = { visit, treatments, notes: [], item, uses };
  return { name, id, isNew: false, of, ...own, ...(await picturesOf(clinic, of, id)) };
}

/** Also an advice, and an account for the portal. */
async function picturesOf(clinic: Clinic, of: Person, patientId: string) {
  const { platform } = clinic;
  const { clinicId } = seats[of];
  const dentist = clinicId === seats.dentist.clinicId ? "dentist" : of;
  const uploadKey = keepFile(platform, { clinicId, purpose: "test", contentType: "image/jpeg" }, PICTURE);
  const photos = [1, 2, 3, 4, 5, 6].map(() =>
    putPhoto(platform, patientId, { clinicId, uploadKey, sharedToPatient: true }),
  );
  const series: string[] = [];
  for (const mediaId of photos.slice(0, 4)) {
    series.push((await clinic.ask(of, "POST", "/progress-images", { patientId, mediaId })).image.id);
  }
  const text = { patientId, kind: "routine", titleAr: "بعد القلع", bodyAr: "لا تمضمض اليوم" };
  const advice = await clinic.ask(dentist, "POST", "/advice", { ...text, shareToPatient: true });
  const seen: PatientHere["seen"] = [
    { what: "a photo", id: photos[1] ?? "", item: `li[data-pv-image="${photos[1]}"]` },
    {
      what: "an advice",
      id: advice.id,
      item: "[data-pv-section='إرشادات طبيبك'] li:has-text('لا تمضمض اليوم')",
    },
  ];
  const { user } = await clinic.ask(dentist, "POST", `/patients/${patientId}/portal`);
  return { photos, series, seen, account: user.id };
}
