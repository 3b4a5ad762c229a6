/*
 * Checks whom the queue lists and in which order, with a fixed moment as "now". Each case goes
 * through `listed`, which runs `queueRows` over the same four patients and keeps just the names.
 */
import { expect, test } from "vitest";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Patient } from "../../data/records/patients.ts";
import { queueDays, queueRows } from "./queue-rows.ts";

const NOW = new Date(2026, 2, 5, 13);
const days = queueDays(NOW);

/**
 * Neither in alphabetical order nor in an expected one, so a list that came back unsorted would
 * fail. The name doubles as the id by which `booking` refers to a patient.
 */
const patients = ["Zaid", "Ali", "Mona", "Noor"].map((fullName) => ({ id: fullName, fullName }) as Patient);

/** On the device's clock; day 5 is today. */
const booking = (patientId: string, day: number, time: string, status = "arrived") =>
  ({
    patientId,
    status,
    slotStart: new Date(2026, 2, day, ...(time.split(":").map(Number) as [number, number])).toISOString(),
  }) as Reservation;

const listed = (bookings: Reservation[], isSearch = false) =>
  queueRows({ patients, bookings, isSearch, isAr: false }, days).map(({ name }) => name);

const yesterday = booking("Mona", 4, "23:30");
/**
 * Day -1 of March counts back past its start to 27 February, six days before `NOW`.
 */
const lastMonth = booking("Noor", -1, "9:00", "completed");

test.each([
  [
    "those who arrived today, the earliest first",
    [booking("Ali", 5, "10:30"), booking("Zaid", 5, "9:00", "completed"), yesterday],
    ["Zaid", "Ali"],
  ],
  [
    "those of the last 30 days, the latest first, while nobody has arrived",
    [booking("Ali", 5, "9:00", "booked"), lastMonth, booking("Mona", 2, "9:00"), yesterday],
    ["Mona", "Noor"],
  ],
  ["nobody who last came 31 days ago", [booking("Ali", -27, "23:59")], []],
  ["nobody who comes tomorrow", [booking("Ali", 6, "0:00")], []],
])("lists %s", (_what, bookings, expected) => {
  // In the second case Mona has two visits but one row, and Ali, merely booked, has none.
  expect(listed(bookings)).toEqual(expected);
});

test("a search lists everybody found: today's arrivals, then recent visitors, then the rest by name", () => {
  expect(listed([booking("Zaid", 5, "9:00"), yesterday], true)).toEqual(["Zaid", "Mona", "Ali", "Noor"]);
});
