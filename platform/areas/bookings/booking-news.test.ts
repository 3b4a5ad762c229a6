import { expect, test } from "vitest";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { alertStaff, type BookingEvent } from "./booking-news.ts";
import { bookingRecords } from "./booking-records.ts";

test("reception is told what patients do with their bookings, and urgently when it changes today", async () => {
  const { platform, as } = openClinic();
  const clinicId = clinics.nakhla.id;
  const tomorrow = { slotStart: "2025-03-10T08:00:00.000Z", dayKey: "2025-03-10" };
  const cases: [BookingEvent, Record<string, string | null>, audience: string[], urgent: boolean][] = [
    ["requested", {}, ["owner", "dentist", "secure", "reception"], false],
    ["canceled", {}, ["owner", "dentist", "reception"], true],
    ["moved", tomorrow, ["owner", "dentist", "reception"], false],
    ["canceled", { assignedClinicianId: null }, ["owner", "reception"], true],
  ];
  const refs = cases.map(([event, row]) => {
    const id = putBooking(platform, row);
    alertStaff(platform, clinicId, null, event, bookingRecords.find(platform, clinicId, id) as Reservation);
    return id;
  });
  const heard = cases.map((): string[] => []);
  for (const person of ["owner", "dentist", "secure", "reception"] as const) {
    for (const { ref, urgent, toStaffId } of (await as(person)("GET", "/api/staff/notifications")).body) {
      const index = refs.indexOf(ref);
      heard[index]?.push(person);
      expect([index, urgent]).toEqual([index, cases[index]?.[3]]);
      expect(toStaffId).toBe(index === 3 ? seats.owner.id : seats.dentist.id);
    }
  }
  expect(heard).toEqual(cases.map(([, , audience]) => audience));
});
