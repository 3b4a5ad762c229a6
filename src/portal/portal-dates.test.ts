/*
 * Pins how days, clock times, visits and messages are written in both languages. The tests set the
 * phone's zone, the clinic's zone and the present moment themselves, so the results don't hang on
 * the machine that runs them.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { noonOf } from "../data/tables/day-keys.ts";
import {
  dayChipParts,
  formatClockTime,
  formatDayFull,
  formatDayLong,
  formatSentAt,
  visitMetaLine,
} from "./portal-dates.ts";

// Noon in UTC is already the next day in Kiritimati, so a format in the phone's own zone would
// show 10 March there.
test.each(["Pacific/Kiritimati", "Pacific/Pago_Pago", "Asia/Baghdad"])(
  "a day keeps its date on a phone in %s",
  (zone) => {
    vi.stubEnv("TZ", zone);
    expect(formatDayLong("2025-03-09", false)).toMatch(/Sunday.* 9 March/);
    expect(formatDayFull("2025-03-09", true)).toContain("٩");
    expect(dayChipParts(noonOf("2025-03-09"), false)).toEqual({ dow: "Sun", day: "9", mon: "Mar" });
    vi.unstubAllEnvs();
  },
);

// "25:99" looks like a time but makes no valid date, while "noon" already fails the pattern. Both
// come back unchanged.
test.each([
  ["9:30", false, "09:30"],
  [" 14:05 ", false, "14:05"],
  ["0:15", false, "00:15"],
  ["9:30", true, "٠٩:٣٠"],
  ["25:99", false, "25:99"],
  ["noon", true, "noon"],
  ["", false, ""],
])("the time %j reads %s, %j", (time, isAr, text) => {
  expect(formatClockTime(time, isAr)).toBe(text);
});

test("a visit names its clinician only in the language that it has the name in", () => {
  const visit = { dateKey: "2025-03-09", time: "9:30", withAr: "", withEn: "Dr Sara" };
  expect(visitMetaLine(visit, false)).toMatch(/ · 09:30 · Dr Sara$/);
  expect(visitMetaLine(visit, true)).toMatch(/ · ٠٩:٣٠$/);
});

test.each([
  ["2025-03-09T11:05:00Z", "9 Mar · 14:05", "٩ آذار · ١٤:٠٥"],
  // In Baghdad the year begins three hours before this.
  ["2024-12-31T21:00:00Z", "1 Jan · 00:00", "١ كانون الثاني · ٠٠:٠٠"],
  ["2024-12-31T20:59:00Z", "31 Dec 2024 · 23:59", "٣١ كانون الأول ٢٠٢٤، ٢٣:٥٩"],
])("a message of %s has a visit's clock, and its year if it isn't this one: %s", (sentAt, en, ar) => {
  // In Baghdad it is 23:30 on 31 December, so this year is still 2025.
  vi.useFakeTimers({ now: Date.parse("2025-12-31T20:30:00Z") });
  onTestFinished(() => void vi.useRealTimers());
  expect([false, true].map((isAr) => formatSentAt(sentAt, isAr, "Asia/Baghdad"))).toEqual([en, ar]);
});
