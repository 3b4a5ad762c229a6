// The bookings of some days or of one patient, or those that wait for an answer, from this device. The days that screens ask
// for move on with the calendar, so the copies are of other spans of time than the one that is asked for.
import type { WantedBookings } from "../../api/clinic/bookings.ts";
import type { Reservation } from "../../records/bookings.ts";
import type { Iso } from "../../records/session.ts";
import { cacheList } from "../device/stored-cache.ts";
import type { OfflineScope } from "../scope.ts";

export const BOOKINGS_GROUP = "listReservations";

type Span = { from: number; to: number };
type Bookings = { value: Reservation[]; ts: number };

/** Null unless the copies hold all that is asked for. Without days that is every booking of the patient or in this state. */
export async function findBookingsHere(
  scope: OfflineScope,
  method: string,
  [wanted]: unknown[],
): Promise<Bookings | null> {
  if (method !== BOOKINGS_GROUP) return null;
  const { from, to, ...only } = (wanted ?? {}) as WantedBookings;
  return joinCopies(await copiesOf(scope, only), spanOf(from, to));
}

/** A span without an end has all bookings. */
const spanOf = (from?: string, to?: string): Span => ({
  from: from ? Date.parse(from) : Number.NEGATIVE_INFINITY,
  to: to ? Date.parse(to) : Number.POSITIVE_INFINITY,
});

type Copy = Span & Bookings;

/** The clinic's copies, and those of the same patient or state. */
async function copiesOf(
  scope: OfflineScope,
  { patientId, status }: Pick<WantedBookings, "patientId" | "status">,
): Promise<Copy[]> {
  const copies = await cacheList(scope, BOOKINGS_GROUP);
  return copies.flatMap(({ key, value, ts }) => {
    const [, from, to, ...only] = key.split("|");
    if (only.some((each) => each !== patientId && each !== status)) return [];
    const bookings = value as Reservation[];
    const isWanted = (booking: Reservation) =>
      (!patientId || booking.patientId === patientId) && (!status || booking.status === status);
    return [{ ...spanOf(from, to), value: bookings.filter(isWanted), ts }];
  });
}

/** Joins as few copies as possible, because each shows another moment. Of those that would do, it takes the newest. */
function joinCopies(copies: Copy[], asked: Span): Bookings | null {
  const newestFirst = copies.toSorted((one, other) => other.ts - one.ts);
  const parts: Bookings[] = [];
  let { from } = asked;
  while (from < asked.to) {
    const reach = (copy: Copy | null) => (copy && copy.from <= from ? Math.min(copy.to, asked.to) : from);
    const next = newestFirst.reduce<Copy | null>(
      (best, copy) => (reach(copy) > reach(best) ? copy : best),
      null,
    );
    if (!next) return null;
    const part = { from, to: reach(next) };
    parts.push({ value: next.value.filter(({ slotStart }) => isIn(part, slotStart)), ts: next.ts });
    from = part.to;
  }
  // A booking that was moved between two reads may be in two parts.
  const oldestFirst = parts.toSorted((one, other) => one.ts - other.ts);
  const found = new Map(oldestFirst.flatMap(({ value }) => value.map((booking) => [booking.id, booking])));
  return { value: [...found.values()].sort(byStart), ts: Math.min(...parts.map(({ ts }) => ts)) };
}

const isIn = ({ from, to }: Span, time: Iso) => from <= Date.parse(time) && Date.parse(time) < to;

const byStart = (one: Reservation, other: Reservation) =>
  Date.parse(one.slotStart) - Date.parse(other.slotStart);
