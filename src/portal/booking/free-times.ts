// The free times of the next 14 days, as the clinic answers them. Every day keeps the clinic's own date, wherever the
// phone is and whatever its clock says.
import { isSlotSpanUnsupported } from "../../data/api/portal/booking.ts";
import { isRateLimited } from "../../data/api/portal/requests.ts";
import type { SlotDay } from "../../data/records/portal.ts";
import type { DayKey } from "../../data/records/session.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { BOOKING_DAY_OFFSETS } from "../portal-dates.ts";

/** `key` is day and time: "2025-03-09T09:30". */
export type Slot = { key: string; time: string; taken: boolean; hour: number; minute: number };

/** "span": the visit is too long, or too short, to be booked online. */
export type Failure = "span" | "rate_limited" | "unread";

export type BookingDay = {
  offset: number;
  dateKey: DayKey;
  slots: Slot[];
  /** Why its times couldn't be read. */
  failure?: Failure;
  /** It is being read again. */
  isReading?: boolean;
};

export function parseSlotDays(days: SlotDay[] | null | undefined): Slot[] {
  return (days ?? []).flatMap(({ key, quarters }) =>
    (quarters ?? []).flatMap(({ t, taken }) => {
      const [, hour, minute] = /^(\d\d).(\d\d)/.exec(t) ?? [];
      if (!hour) return [];
      return { key: `${key.split("T")[0]}T${t}`, time: t, taken, hour: Number(hour), minute: Number(minute) };
    }),
  );
}

export const dayOfSlot = ({ key }: Slot): DayKey => key.slice(0, key.indexOf("T"));

export const hasFreeTime = ({ slots }: BookingDay): boolean => slots.some(({ taken }) => !taken);

/**
 * All days are asked for at once. `known` has the times of days that were read before, and gets the new ones. Its keys
 * name the day and the `wish`: after midnight, the same offset is another day.
 */
export async function readBookingDays(
  read: (offset: number) => Promise<SlotDay[]>,
  timezone: string,
  wish: string,
  known: Map<string, Slot[]>,
): Promise<BookingDay[]> {
  const today = todayKeyInTz(timezone);
  const answers = await Promise.all(
    BOOKING_DAY_OFFSETS.map(async (offset) => {
      const name = `${addDays(today, offset)}|${wish}`;
      try {
        const slots = known.get(name) ?? parseSlotDays(await read(offset));
        known.set(name, slots);
        return { offset, slots };
      } catch (error) {
        return { offset, slots: [], failure: failureOf(error) };
      }
    }),
  );
  return withDates(answers, today);
}

function failureOf(error: unknown): Failure {
  if (isSlotSpanUnsupported(error)) return "span";
  return isRateLimited(error) ? "rate_limited" : "unread";
}

/** The date of a day without times follows from the others: the phone's clock, and so `today`, may be wrong. */
function withDates(days: Omit<BookingDay, "dateKey">[], today: DayKey): BookingDay[] {
  const first = days.flatMap(({ slots: [slot], offset }) => (slot ? addDays(dayOfSlot(slot), -offset) : []));
  return days.map((day) => {
    const [slot] = day.slots;
    return { ...day, dateKey: slot ? dayOfSlot(slot) : addDays(first[0] ?? today, day.offset) };
  });
}

/** Why there is no day to choose, if there is none. A booking can be moved to any day that has come. */
export function whyNoDays(days: BookingDay[], isMove = false): Failure | "full" | null {
  const has = (failure: Failure) => days.some((day) => day.failure === failure);
  const isNoneRead = days.every(({ failure }) => failure);
  if (has("span")) return "span";
  if (has("rate_limited") && (isNoneRead || !isMove)) return "rate_limited";
  if (isNoneRead) return "unread";
  return days.some((day) => day.failure || hasFreeTime(day)) ? null : "full";
}
