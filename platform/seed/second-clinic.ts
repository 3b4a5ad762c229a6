// A few patients and bookings of the second clinic. Nobody in the first one may ever see them. One patient has the same
// phone number as a patient there.
import { addBooking, attend } from "./attendance.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { type DemoPatient, demoPatients, openFile } from "./patients.ts";
import { seats } from "./people.ts";

const id = idsOf("0009");

/**
 * Mazin's number is read from ahmed's entry and not typed again, so the two stay equal if that
 * number changes. The ids come from another idsOf argument than those of the first clinic's
 * patients.
 */
export const secondClinicPatients = {
  tiba: {
    id: id(1),
    fullName: "Tiba Majid Salih",
    fullNameAr: "طيبة ماجد صالح",
    sex: "female",
    age: 29,
    mobilePhone: "07005550201",
    category: "Fillings",
    categoryAr: "حشوات",
    since: 80,
  },
  mazin: {
    id: id(2),
    fullName: "Mazin Jalil Ibrahim",
    fullNameAr: "مازن جليل إبراهيم",
    sex: "male",
    age: 51,
    mobilePhone: demoPatients.ahmed.mobilePhone,
    category: "Crowns",
    categoryAr: "تيجان",
    since: 30,
  },
  ruqayya: {
    id: id(3),
    fullName: "Ruqayya Hashim Taha",
    fullNameAr: "رقية هاشم طه",
    sex: "female",
    age: 17,
    mobilePhone: "07005550203",
    since: 4,
  },
} satisfies Record<string, DemoPatient>;

/**
 * The writer has to be the one of the second clinic: the patients are filed under its clinicId,
 * while the bookings below name that clinic's owner as their dentist.
 */
export function seedSecondClinic(writer: ClinicWriter): void {
  const { on, today, at } = writer;
  const { tiba, mazin, ruqayya } = secondClinicPatients;
  // The files are opened first, because every booking below belongs to one of these patients.
  for (const patient of Object.values(secondClinicPatients)) openFile(writer, patient);

  const assignedClinicianId = seats.secondOwner.id;
  // `as const` keeps status and visitIntent as exact words; otherwise they would widen to string.
  const past = { assignedClinicianId, status: "completed", visitIntent: "new_patient" } as const;
  const coming = { assignedClinicianId, status: "booked", visitIntent: "follow_up" } as const;
  // Both visits fall one day after the file was opened: tiba's file is 80 days old and her visit
  // 79, mazin's 30 and 29. Changing `since` without these dates could put a visit before its file.
  const tibaWasThere = on(-79, "17:00");
  const mazinWasThere = on(-29, "18:00");
  // The booking is made inside `at`, at the very time of its slot, and what addBooking returns
  // goes straight to attend. Booking and attendance thus both belong to that past moment.
  at(tibaWasThere, () =>
    attend(
      writer,
      addBooking(writer, tiba, { ...past, slotStart: tibaWasThere, chiefComplaint: "ألم بضرس" }),
      {
        done: ["consultation", "filling"],
      },
    ),
  );
  // Unlike tiba's visit, this one also passes a payment to attend.
  at(mazinWasThere, () =>
    attend(
      writer,
      addBooking(writer, mazin, { ...past, slotStart: mazinWasThere, chiefComplaint: "تاج مكسور" }),
      {
        done: ["crown"],
        paid: [{ sum: 100 }],
      },
    ),
  );
  // The coming bookings are made outside `at`, at the present time. The first two are for today,
  // 30 and 90 minutes from now.
  addBooking(writer, tiba, { ...coming, slotStart: today(30) });
  addBooking(writer, mazin, { ...coming, slotStart: today(90) });
  // visitIntent stands after the spread and so replaces the "follow_up" of `coming`: ruqayya has
  // no earlier visit. Placed before the spread, it would be overwritten.
  addBooking(writer, ruqayya, { ...coming, slotStart: on(1, "17:00"), visitIntent: "new_patient" });
}
