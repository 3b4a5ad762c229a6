/*
 * Checks how the clinic's answers become bookable days, from parsing through dating and caching to
 * the reason why none can be chosen. The reading tests pass their own `read` function and their
 * own `known` map, so nothing goes over the network and each test decides what counts as read
 * before. Those about dates set a fake clock near midnight in Baghdad, which is three hours ahead
 * of UTC, and the real one is restored after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { SlotSpanUnsupportedError } from "../../data/api/portal/booking.ts";
import type { SlotDay } from "../../data/records/portal.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { type BookingDay, parseSlotDays, readBookingDays, whyNoDays } from "./free-times.ts";

afterEach(() => vi.useRealTimers());

test("the groups of a day become one list, and what is no time is left out", () => {
  const quarters = [
    { t: "09:30", taken: false },
    { t: "soon", taken: false },
  ];
  const evening = { key: "2025-03-09T18", quarters: [{ t: "18:00", taken: true }] };
  // It has no `quarters` at all, which must count as no times rather than throw.
  const broken = { key: "2025-03-09" } as SlotDay;
  expect(parseSlotDays([{ key: "2025-03-09", quarters }, evening, broken])).toEqual([
    { key: "2025-03-09T09:30", time: "09:30", taken: false, hour: 9, minute: 30 },
    { key: "2025-03-09T18:00", time: "18:00", taken: true, hour: 18, minute: 0 },
  ]);
  expect(parseSlotDays(null)).toEqual([]);
});

const nine = (key: string): SlotDay[] => [{ key, quarters: [{ t: "09:00", taken: false }] }];
/**
 * A rejection with status 429 is what is expected to come out as "rate_limited".
 */
const refused = () => Promise.reject(Object.assign(new Error("refused"), { status: 429 }));

test.each([
  ["is right", "2025-03-08T22:30:00Z"],
  ["is days behind", "2025-03-01T22:30:00Z"],
])("days are those of the clinic when the phone's clock %s", async (_, now) => {
  vi.useFakeTimers({ now: new Date(now) });
  // In Baghdad it is 9 March already. The second day is closed.
  const read = async (offset: number) => (offset === 1 ? [] : nine(addDays("2025-03-09", offset)));
  // In the second row the phone believes it is 2 March in Baghdad, while the clinic's first answer
  // is for 9 March. The closed day at offset 1 has no slot to take a date from, so it has to get
  // 10 March from its neighbours and not 3 March from the phone.
  const days = await readBookingDays(read, "Asia/Baghdad", "15|", new Map());
  expect(days.map(({ dateKey }) => dateKey)).toEqual(days.map(({ offset }) => addDays("2025-03-09", offset)));
  expect(days).toHaveLength(14);
});

test("days that were read aren't asked for again, those that failed are, and after midnight all", async () => {
  vi.useFakeTimers({ now: new Date("2025-03-09T20:30:00Z") });
  const known = new Map();
  const asked: number[] = [];
  let today = "2025-03-09";
  const read = async (offset: number) => {
    asked.push(offset);
    // `asked` already holds the current call. Offset 3 fails within the first 14 calls and
    // succeeds as the 15th, which is the one repeated request.
    return offset === 3 && asked.length < 15 ? refused() : nine(addDays(today, offset));
  };
  const first = await readBookingDays(read, "Asia/Baghdad", "15|", known);
  expect(first[3]).toEqual({ offset: 3, dateKey: "2025-03-12", slots: [], failure: "rate_limited" });
  await readBookingDays(read, "Asia/Baghdad", "15|", known);
  expect(asked.slice(14)).toEqual([3]);

  // Now 00:30 on 10 March in Baghdad. The names in `known` begin with the date, so offset 0 no
  // longer finds the times of 9 March.
  vi.setSystemTime(new Date("2025-03-09T21:30:00Z"));
  today = "2025-03-10";
  const [tomorrow] = await readBookingDays(read, "Asia/Baghdad", "15|", known);
  expect(tomorrow?.dateKey).toBe("2025-03-10");
  // With every day closed there is no slot to count from, so the dates fall back on the clock.
  const [closed] = await readBookingDays(async () => [], "Asia/Baghdad", "15|", new Map());
  expect(closed?.dateKey).toBe("2025-03-10");
});

const open = { slots: parseSlotDays(nine("2025-03-09")) };
const full = { slots: open.slots.map((slot) => ({ ...slot, taken: true })) };
const failed = (failure: BookingDay["failure"]) => ({ slots: [], failure });
// The last column is `isMove`. The same two days, one open and one refused for too many requests,
// block a new booking but not a move. "span" wins over everything else.
test.each([
  ["one is open", [full, open, failed("unread")], null],
  ["one may be open", [full, failed("unread")], null],
  ["all are taken or closed", [full, { slots: [] }], "full"],
  ["none could be read", [failed("unread"), failed("unread")], "unread"],
  ["there were too many requests", [open, failed("rate_limited")], "rate_limited"],
  ["a booking is moved meanwhile", [open, failed("rate_limited")], null, true],
  ["there were too many for all of them", [failed("unread"), failed("rate_limited")], "rate_limited", true],
  ["the visit is too long", [failed("rate_limited"), failed("span")], "span"],
])("why no day can be chosen when %s", (_, days, reason, isMove?: boolean) => {
  expect(
    whyNoDays(
      days.map((day, offset) => ({ offset, dateKey: "", ...day })),
      isMove,
    ),
  ).toBe(reason);
});

test("a length that can't be booked online is told apart", async () => {
  // It has to be this error class: failureOf looks for it first, and other errors end as
  // "rate_limited" or "unread".
  const read = () => Promise.reject(new SlotSpanUnsupportedError(500));
  const days = await readBookingDays(read, "Asia/Baghdad", "500|", new Map());
  expect(whyNoDays(days)).toBe("span");
});
