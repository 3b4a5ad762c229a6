/*
 * Checks how the length of an earlier booking is fitted to the list and how a prefill becomes the
 * form.
 */
import { expect, test } from "vitest";
import { formOf, snapSlotMinutes } from "./prefill.ts";

// 52.5 is 7.5 away from both 45 and 60 and takes the longer. The text "45" isn't a number, so it
// gets the default.
test.each([
  [50, 45],
  [52.5, 60],
  [7, 15],
  [200, 120],
  ["45", 30],
  [Number.NaN, 30],
  [null, 30],
])("a booking of %s minutes can be repeated with %i", (asked, minutes) => {
  expect(snapSlotMinutes(asked)).toBe(minutes);
});

test("a missed visit is booked again with its own length, dentist and patient", () => {
  const missed = { patientId: "p1", name: "Sara", rebookedFromId: "b1", assignedClinicianId: "d1" };
  expect(formOf({ ...missed, slotMinutes: 50 }, "2026-03-09")).toMatchObject({
    ...{ patientId: "p1", name: "Sara", visitIntent: "follow_up", day: "2026-03-09", minutesAsked: 50 },
    slot: { minutes: 45, clinicianId: "d1" },
  });
  // `shared` wins over the dentist in the prefill.
  expect(formOf({ ...missed, slotMinutes: 45, shared: true }, "2026-03-09")).toMatchObject({
    ...{ minutesAsked: null, slot: { clinicianId: "" } },
  });
});
