/*
 * Checks the rules by which a booking gets its day, its status, its exception and its doctor,
 * without drawing a row. Most tests are tables of a few fields, which `booking` turns into a
 * record for the function under test. The current time and day are passed in as fixed values, so
 * the results don't depend on when the tests run.
 */
import { expect, test, vi } from "vitest";
import type { Reservation } from "../../../data/records/bookings.ts";
import { weekdayIndex } from "../../../data/tables/day-keys.ts";
import {
  boardException,
  exceptionLabel,
  type NamedStaff,
  rowSecondary,
  statusColor,
  statusLabel,
} from "./booking-state.ts";
import { dayKeyOf, dayLabel } from "./days.ts";

/**
 * Booked unless the fields say otherwise. Whatever a test leaves out is undefined, which the cast
 * hides from the compiler.
 */
const booking = (fields: Partial<Reservation>) => ({ status: "booked", ...fields }) as Reservation;

// One zone whose clocks went forward in the night to 29 March 2026, and the two furthest from UTC.
test.each(["Europe/Berlin", "Pacific/Kiritimati", "Pacific/Pago_Pago"])(
  "days have the right names on a device in %s",
  (zone) => {
    vi.stubEnv("TZ", zone);
    // The week begins on Saturday: 28 March 2026 is one and gives 0, and Friday 3 April gives 6.
    expect(["2026-03-28", "2026-03-29", "2026-04-03"].map(weekdayIndex)).toEqual([0, 1, 6]);
    expect(dayLabel("2025-01-04", false)).toBe("Sat · 4 January");
    expect(dayLabel("2025-01-04", true)).toBe("سبت · 4 يناير");
    vi.unstubAllEnvs();
  },
);

test("a booking belongs to the day that it is at the clinic", () => {
  const slotStart = "2025-03-09T21:30:00.000Z";
  // Baghdad is three hours ahead of UTC, so 21:30 on the 9th is half past midnight on the 10th
  // there.
  expect(dayKeyOf(booking({ slotStart }), "Asia/Baghdad")).toBe("2025-03-10");
  // A `dayKey` on the booking wins over the day worked out from its start.
  expect(dayKeyOf(booking({ slotStart, dayKey: "2025-03-09" }), "Asia/Baghdad")).toBe("2025-03-09");
});

const now = Date.parse("2025-03-09T12:00:00Z");
const past = "2025-03-09T09:00:00.000Z";
const ahead = "2025-03-10T09:00:00.000Z";

// The order of the checks matters where several fit. Canceled and no-show win over a moved time,
// and so does unresolved, which needs a booked status, a past start and a day other than today. A
// request whose time has passed is therefore only rescheduled, and an arrival hides the move.
test.each([
  [{ status: "canceled", slotStart: ahead, prevSlotStart: past }, false, "canceled"],
  [{ status: "no_show", slotStart: past, prevSlotStart: past }, false, "no_show"],
  [{ slotStart: past, prevSlotStart: past }, false, "unresolved"],
  [{ slotStart: past }, true, null],
  [{ slotStart: past, prevSlotStart: past }, true, "rescheduled"],
  [{ slotStart: ahead }, false, null],
  [{ status: "requested", slotStart: past, prevSlotStart: past }, false, "rescheduled"],
  [{ status: "arrived", slotStart: past, prevSlotStart: past }, false, null],
] as const)("%j, today: %s, has the exception %s", (fields, isToday, kind) => {
  expect(boardException(booking(fields), { isToday, now })).toBe(kind);
});

test("every status has a label and a colour, and an unknown one looks booked", () => {
  const t = { resRequestedChip: "Awaiting approval" };
  expect(statusLabel("requested", false, t)).toBe("Awaiting approval");
  expect(statusLabel("canceled", true, t)).toBe("ملغى");
  expect(exceptionLabel("canceled", true)).toBe("ملغى");
  // The type doesn't allow such a status, hence the cast.
  const unknown = "paused" as Reservation["status"];
  expect([statusLabel(unknown, false, t), statusColor(unknown)]).toEqual(["Booked", "var(--info)"]);
});

const TODAY = "2026-03-09";

/**
 * Sam's blank Arabic name makes rows fall back to the English one, d3 has no name in either
 * language, and Hayder has left.
 */
const staff = [
  { id: "d1", fullName: "Rand", fullNameAr: "رند" },
  { id: "d2", fullName: "Sam", fullNameAr: " " },
  { id: "d3", fullName: "", fullNameAr: "" },
  { id: "d4", fullName: "Hayder", fullNameAr: "حيدر", hasLeft: true },
] as NamedStaff[];

// A shared booking names the pool even when it has a doctor. Hayder is still named once a visit is
// over, missed or from an earlier day, but not while the patient is booked or here today.
test.each([
  [{ assignedClinicianId: "d1", shared: false }, "رند"],
  [{ assignedClinicianId: "d1", shared: true }, "pool"],
  [{ assignedClinicianId: "d2", shared: false }, "Sam"],
  [{ assignedClinicianId: "d3", shared: false }, "nobody"],
  [{ assignedClinicianId: null, shared: false }, "nobody"],
  [{ assignedClinicianId: "d4", shared: false }, "nobody"],
  [{ assignedClinicianId: "d4", shared: false, status: "completed" }, "حيدر"],
  [{ assignedClinicianId: "d4", shared: false, status: "no_show" }, "حيدر"],
  [{ assignedClinicianId: "d4", shared: false, status: "arrived", dayKey: "2026-03-08" }, "حيدر"],
  [{ assignedClinicianId: "d4", shared: false, status: "arrived", dayKey: TODAY }, "nobody"],
] as const)("with %j an Arabic row names %s", (fields, doctor) => {
  const t = { sharedPool: "pool", resUnassigned: "nobody" };
  const row = rowSecondary(booking({ ...fields, chiefComplaint: " pain " }), staff, true, t, TODAY);
  expect(row).toEqual({ doctor, service: "pain" });
});

test("nobody reads that a booking has no dentist before the staff are known", () => {
  const t = { sharedPool: "any", resUnassigned: "none" };
  // With an id but no staff to look it up in, the name stays empty. Without an id the answer is
  // certain already.
  expect(rowSecondary(booking({ assignedClinicianId: "d1" }), [], true, t, TODAY).doctor).toBe("");
  expect(rowSecondary(booking({ assignedClinicianId: null }), [], true, t, TODAY).doctor).toBe("none");
});
