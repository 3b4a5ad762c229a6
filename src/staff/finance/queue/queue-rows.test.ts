/*
 * Checks whom queueRows lists, and in what order, for a fixed "today" in a clinic far ahead of
 * UTC. Bookings are made by day offset and clinic time, turned into instants, and compared with
 * the bounds from queueDays, which all tests share. Most cases compare just the names, so a wrong
 * order fails as much as a wrong patient.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { localInputToISO } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { patientsAsBooked, queueDays, queueRows } from "./queue-rows.ts";

// It is still the 4th where this test runs.
const zone = "Pacific/Auckland";
/**
 * Midnight of the 5th in Auckland is 11:00 UTC on the 4th, so bounds taken from UTC days would
 * fail here.
 */
const days = queueDays("2026-03-05", zone);

/**
 * Ids equal names, so a booking can point at its patient by name. The order isn't alphabetical,
 * which shows that rows get sorted.
 */
const patients = ["Zaid", "Ali", "Mona", "Noor"].map((fullName) => ({ id: fullName, fullName }) as Patient);

/** By the clinic's clock, so many days from today. */
const booking = (patientId: string, ahead: number, time: string, status = "arrived") => {
  const slotStart = localInputToISO(`${addDays("2026-03-05", ahead)}T${time}`, zone);
  return { patientId, status, slotStart } as Reservation;
};

const listed = (bookings: Reservation[], isSearch = false) =>
  queueRows({ patients, bookings, isSearch, isAr: false }, days).map(({ name }) => name);

const yesterday = booking("Mona", -1, "23:30");
const lastMonth = booking("Noor", -6, "09:00", "completed");

// The cases sit on the bounds: 00:00 today counts, 00:00 tomorrow doesn't. Mona's two visits give
// one row.
test.each([
  [
    "those who arrived today, the earliest first",
    [booking("Ali", 0, "10:30"), booking("Zaid", 0, "00:00", "completed"), yesterday],
    ["Zaid", "Ali"],
  ],
  [
    "those of the last 30 days, the latest first, while nobody has arrived",
    [booking("Ali", 0, "09:00", "booked"), lastMonth, booking("Mona", -3, "09:00"), yesterday],
    ["Mona", "Noor"],
  ],
  ["nobody who last came 31 days ago", [booking("Ali", -31, "23:59")], []],
  ["nobody who comes tomorrow", [booking("Ali", 1, "00:00")], []],
])("lists %s", (_what, bookings, expected) => {
  expect(listed(bookings)).toEqual(expected);
});

// toMatchObject also compares the array's length, so two bookings of one patient must give one
// row.
test("whoever has arrived under another name is listed by the name on the file, which says whose the bill is", () => {
  const mazin = { ...booking("Ali", 0, "10:00"), name: "Mazin", nameAr: "", fileName: "Ali", fileNameAr: "" };
  const bookings = [{ ...booking("Ali", 0, "09:00"), name: "Ali", nameAr: "" }, mazin];
  for (const known of [patients, patientsAsBooked(bookings)]) {
    const rows = queueRows({ patients: known, bookings, isSearch: false, isAr: false }, days);
    expect(rows).toMatchObject([{ name: "Ali", bookedAs: "Mazin" }]);
  }
});

// Ali and Noor have no booking, so both tie on the times and their names decide.
test("a search lists everybody found: today's arrivals, then recent visitors, then the rest by name", () => {
  expect(listed([booking("Zaid", 0, "09:00"), yesterday], true)).toEqual(["Zaid", "Mona", "Ali", "Noor"]);
});
