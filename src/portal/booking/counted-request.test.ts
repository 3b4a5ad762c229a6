/*
 * Checks earlierCounts with one table, whose rows give the booking that was answered, the last
 * draft, the drafts with lost answers and the expected verdict. A booking shows only its day and
 * time, so a draft that differs in anything else can give no more than "maybe".
 */
import { expect, test } from "vitest";
import { earlierCounts } from "./counted-request.ts";

const first = {
  serviceId: "check",
  teamId: null,
  dateKey: "2025-03-09",
  time: "10:00",
  note: "ألم",
  clientRef: "b1",
};
const later = { ...first, time: "10:15" };
const booked = (time: string) => ({ id: "b", ref: "BK-7", dateKey: "2025-03-09", time });

// In the fourth row the lost draft was for 10:00 but 10:15 is booked, so its other note doesn't
// matter.
test.each([
  ["nothing was lost", booked("10:00"), first, [], "no"],
  ["the same was sent again", booked("10:00"), first, [first], "no"],
  ["another time was chosen, and the first one is booked", booked("10:00"), later, [first], "yes"],
  ["another time was chosen and booked", booked("10:15"), later, [{ ...first, note: "فحص" }], "no"],
  ["the reason changed", booked("10:00"), first, [{ ...first, note: "فحص" }], "maybe"],
  ["the service changed", booked("10:00"), first, [{ ...first, serviceId: "filling" }], "maybe"],
  ["the dentist changed", booked("10:00"), first, [{ ...first, teamId: "sara" }], "maybe"],
])("an earlier request counts when %s", (_, booking, latest, unclear, answer) => {
  expect(earlierCounts(booking, latest, unclear)).toBe(answer);
});
