import "../../../shell/boot/global.css";
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { json, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { addDays, noonOf } from "../../../data/tables/day-keys.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { slotGrid } from "../../staff-kit/slot-grid/slot-grid-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { MoveForm, timeOf } from "./MoveForm.tsx";

// It is Tuesday in the clinic already, while the device still has Monday.
const NOW = Date.parse("2026-03-09T21:30:00.000Z");
const TODAY = "2026-03-10";
const ZONE = "Asia/Baghdad";

beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ["Date"] });
  scriptFetch(() => status(503));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function Form({ booking }: { booking: Reservation }) {
  const [value, setValue] = useState(timeOf(booking, ZONE));
  const nothing = () => {};
  return (
    <MoveForm
      {...{ booking, value, zone: ZONE, scope: "res-edit", onSubmit: nothing, onBack: nothing }}
      onChange={setValue}
    />
  );
}

const open = (day: DayKey) => {
  const booking = { slotStart: `${day}T09:00:00.000Z`, assignedClinicianId: "d1" } as Reservation;
  return renderStaff(<Form booking={booking} />);
};

const list = page.getByRole("combobox", { name: "Day" });
const options = () => [...(list.element() as HTMLSelectElement).options].map(({ value }) => value);
const days = (first: DayKey, last: DayKey): DayKey[] =>
  first > last ? [] : [first, ...days(addDays(first, 1), last)];
const NEXT = days(TODAY, "2026-03-23");

test.each([
  ["in two months", "2026-05-12", [...NEXT, ...days("2026-05-05", "2026-05-26")]],
  ["in 15 days", "2026-03-25", days(TODAY, "2026-04-08")],
  ["in 14 days", "2026-03-24", days(TODAY, "2026-04-07")],
  ["in 13 days", "2026-03-23", NEXT],
  ["yesterday", "2026-03-09", ["2026-03-09", ...NEXT]],
])(
  "a visit %s can be moved to the next two weeks, and a later one also to a day near it",
  async (_, day, all) => {
    await open(day);
    await expect.element(list).toHaveValue(day);
    expect(options()).toEqual(all);
  },
);

test("a visit in a year can't be moved to the same date of this year by mistake", async () => {
  await open("2027-03-12");
  const labels = [...(list.element() as HTMLSelectElement).options].map(({ label }) => label);
  expect(new Set(labels).size).toBe(labels.length);
  expect(labels).toContain("Fri 13/3");
  await expect.element(list).toHaveDisplayValue("Fri 12/3/2027");
});

test("after midnight the list has the new days, and still shows the chosen one", async () => {
  await open("2026-03-12");
  await list.selectOptions("Today");
  vi.setSystemTime(NOW + 24 * 60 * 60_000);
  comeBack();
  await expect.poll(options).toEqual(days(TODAY, "2026-03-24"));
  await expect.element(list).toHaveDisplayValue("Tue 10/3");
});

test("a new time that has passed says so and moves nothing, and the booking's own time doesn't", async () => {
  const passed = page.getByText("This time has already passed.");
  await open("2026-03-09");
  const hour = page.getByRole("combobox", { name: "Hour" });
  await expect.element(hour).toHaveDisplayValue("12:00 PM");
  expect(passed.elements()).toEqual([]);
  const heightOf = () => page.getByRole("button", { name: "Confirm" }).element().getBoundingClientRect().top;
  const before = heightOf();
  await hour.selectOptions("11:00 AM");
  await expect.element(passed).toBeVisible();
  expect(heightOf()).toBe(before);
});

test("a closed weekday is told once that is known, however far away the day is, and can be chosen all the same", async () => {
  const closed = page.getByText("The booking hours are closed on this weekday.");
  const slow = Promise.withResolvers<void>();
  const sent = scriptFetch(async ({ url }) => {
    const ahead = Number(new URL(url, location.href).searchParams.get("dayOffset"));
    const weekday = noonOf(addDays(todayKeyInTz(ZONE), ahead)).getUTCDay();
    if (weekday === 6) await slow.promise;
    return json(weekday === 5 ? slotGrid("", "closed") : slotGrid("09:00"));
  });
  await open("2026-05-12");
  const confirm = page.getByRole("button", { name: "Confirm" });
  const height = () => confirm.element().getBoundingClientRect().top;
  const before = height();
  for (const friday of ["2026-03-13", "2026-03-20", "2026-05-08"]) {
    await list.selectOptions(friday);
    await expect.element(closed).toBeVisible();
    // Whoever goes on to the hour meanwhile must not hit something else.
    expect(height()).toBe(before);
    await list.selectOptions("2026-05-09");
    await expect.element(closed).not.toBeInTheDocument();
  }
  slow.resolve();
  await list.selectOptions("2026-05-22");
  await expect.element(closed).toBeVisible();
  await expect.element(confirm).toBeEnabled();
  expect(sent.at(-1)?.url).toBe("/api/staff/slots?dayOffset=10&minutes=30&clinician=d1");

  vi.setSystemTime(NOW + 24 * 60 * 60_000);
  comeBack();
  await expect.poll(() => sent.at(-1)?.url).toContain("dayOffset=9&");
  await expect.element(closed).toBeVisible();
});
