/*
 * Moves a faked clock past midnight under a mounted page and checks which day it then shows, and
 * that the old day isn't read again. `Days` stands for a view with a choice, `ListOfToday` for one
 * that reads by today's date. Each test starts on the evening of 9 March and jumps by half days,
 * so that it lands in a morning.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { cleanup } from "vitest-browser-react";
import type { DayKey } from "../../data/records/session.ts";
import { useRead } from "./reads/use-read.ts";
import { renderStaff } from "./staff-fixture.tsx";
import { useKeptDay, useToday } from "./use-chosen-day.ts";

// 9 March in the evening.
const EVENING = Date.parse("2026-03-09T18:00:00Z");
const NIGHT_MS = 12 * 3_600_000;

beforeEach(() => {
  // A chosen day is kept in the history's state and would carry over into the next test.
  history.replaceState(null, "");
  // Only `Date` is faked: the page's timers and the waiting of `expect.element` have to run on.
  vi.useFakeTimers({ now: EVENING, toFake: ["Date"] });
});

afterEach(async () => {
  // Unmounts while the clock is still faked, so that the page isn't drawn again with the real
  // date.
  await cleanup();
  vi.useRealTimers();
});

function Days() {
  const { day, chooseDay } = useKeptDay();
  return (
    <button type="button" onClick={({ currentTarget }) => chooseDay(currentTarget.value)}>
      {day}
    </button>
  );
}

test.each([
  ["nothing", null, ["2026-03-10", "2026-03-11"]],
  ["tomorrow", "2026-03-10", ["2026-03-10", "2026-03-11"]],
  ["the day after tomorrow", "2026-03-11", ["2026-03-11", "2026-03-11", "2026-03-12"]],
  ["yesterday", "2026-03-08", ["2026-03-08", "2026-03-08"]],
])("whoever chose %s in the evening finds the right day in the mornings", async (_, chosen, mornings) => {
  await renderStaff(<Days />);
  const shown = page.getByRole("button");
  await expect.element(shown).toHaveTextContent("2026-03-09");
  if (chosen) {
    (shown.element() as HTMLButtonElement).value = chosen;
    await shown.click();
  }
  // The first jump is 12 hours, to 06:00 UTC on the 10th, and each later one adds 24. The 11th,
  // chosen on the 9th, still shows on the 10th, becomes today on the 11th, and so gives way to the
  // 12th. A chosen day that was already past stays.
  for (const [night, day] of mornings.entries()) {
    // The device sleeps, and the page stays in view.
    vi.setSystemTime(EVENING + NIGHT_MS + night * 2 * NIGHT_MS);
    await expect.element(shown).toHaveTextContent(day);
  }
});

test("a device that has slept past the chosen day shows today", async () => {
  await renderStaff(<Days />);
  const shown = page.getByRole("button");
  (shown.element() as HTMLButtonElement).value = "2026-03-10";
  await shown.click();
  await expect.element(shown).toHaveTextContent("2026-03-10");
  // That is 60 hours, to the morning of the 12th, so the page never saw the 10th as today.
  vi.setSystemTime(EVENING + 5 * NIGHT_MS);
  await expect.element(shown).toHaveTextContent("2026-03-12");
});

function ListOfToday({ asked }: { asked: DayKey[] }) {
  const today = useToday();
  const { value } = useRead(`list of ${today}`, async () => {
    asked.push(today);
    return today;
  });
  return value;
}

test("whoever comes back on another day waits for nothing that belongs to yesterday", async () => {
  const asked: DayKey[] = [];
  await renderStaff(<ListOfToday asked={asked} />);
  await expect.element(page.getByText("2026-03-09")).toBeVisible();
  vi.setSystemTime(EVENING + NIGHT_MS);
  window.dispatchEvent(new Event("focus"));
  await expect.element(page.getByText("2026-03-10")).toBeVisible();
  // A second "2026-03-09" would mean that the old list was read again before the new day was
  // drawn.
  expect(asked).toEqual(["2026-03-09", "2026-03-10"]);
});
