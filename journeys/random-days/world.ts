// The clinic on the morning of a random day: everybody has a patient of their own, who has paid a part, and bookings.
import { seats } from "../../platform/seed/people.ts";
import { putBooking, putPatient, putVisit } from "../../platform/test-records.ts";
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
  notes: { id: string; body: string }[];
};

export type BookingHere = { id: string; name: string; of: Person; status: "requested" | "booked" };

export type World = {
  patients: PatientHere[];
  bookings: BookingHere[];
  /** What nobody else may see. */
  secrets: { text: string; of: Person }[];
};

const FRIDAY = 5;

export async function prepareMorning(clinic: Clinic, people: readonly Person[]): Promise<World> {
  const world: World = { patients: [], bookings: [], secrets: [] };
  for (const [place, of] of people.entries()) {
    world.patients.push(await patientOf(clinic, of, place));
    for (const [number, status] of (
      ["booked", "booked", "booked", "requested", "requested"] as const
    ).entries()) {
      const name = `حجز ${place}${number}`;
      const slotStart =
        status === "requested" ? freeTime(clinic, number, place) : clinic.platform.clock.iso();
      const id = putBooking(clinic.platform, {
        ...{ clinicId: seats[of].clinicId, name, nameAr: name, mobilePhone: "", phoneKey: "" },
        ...{ assignedClinicianId: null, shared: true, status },
        slotStart,
      });
      world.bookings.push({ id, name, of, status });
    }
  }
  return world;
}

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
    mobilePhone: "",
    phoneKey: "",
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
  return { name, id, isNew: false, of, visit, treatments, notes: [] };
}
