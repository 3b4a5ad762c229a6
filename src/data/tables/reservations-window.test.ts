import { afterEach, expect, test, vi } from "vitest";
import { reservationsWindow } from "./reservations-window.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  // 31 January 2025 is a Friday, the last day of its week; 1 February is a Saturday
  ["2025-01-31T23:30", 0, "2024-12-21", "2025-02-22"],
  ["2025-01-31T23:30", 1, "2025-01-18", "2025-03-22"],
  ["2025-02-01T00:00", 0, "2025-01-25", "2025-03-22"],
  ["2025-02-02T08:00", 12, "2025-01-25", "2026-03-21"],
  ["2025-02-02T08:00", -13, "2023-12-23", "2025-03-01"],
])("on %s, month %i is read from %s to %s", (now, offset, from, to) => {
  vi.useFakeTimers({ now: new Date(now) });
  expect(reservationsWindow(offset)).toEqual({
    from: `${from}T00:00:00.000Z`,
    to: `${to}T00:00:00.000Z`,
  });
});

test("it begins and ends at midnight on a Saturday also where the clocks change in between", () => {
  vi.stubEnv("TZ", "Europe/Berlin");
  vi.useFakeTimers({ now: new Date("2025-03-31T12:00:00") });
  for (let offset = -12; offset <= 12; offset++) {
    for (const instant of Object.values(reservationsWindow(offset))) {
      const day = new Date(instant);
      expect([day.getDay(), day.getHours(), day.getMinutes()]).toEqual([6, 0, 0]);
    }
  }
});
