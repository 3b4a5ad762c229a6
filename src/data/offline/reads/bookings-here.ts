// The bookings of some days or of one patient, or those that wait for an answer, from this device. The days that screens ask
// for move on with the calendar, so the copies are of other spans of time than the one that is asked for.
import type { WantedBookings } from "../../api/clinic/bookings.ts";
import type { Reservation } from "../../records/bookings.ts";
import type { Id, Iso } from "../../records/session.ts";
import { cacheSearch } from "../device/stored-cache.ts";
import type { OfflineScope } from "../scope.ts";
import type { ReadSignals } from "./read-signals.ts";

export const BOOKINGS_GROUP = "listReservations";

type Span = { from: number; to: number };
type Bookings = { value: Reservation[]; ts: number };

/**
 * Each part of the time comes from the newest copy that has it, and so does each booking. Null when the device knows nothing of
 * what is asked for. Of some days, it may know a part. Of a patient's bookings, of those in one state and of all that there
 * are, a part would be taken for the whole, so that is null too.
 */
export async function findBookingsHere(
  scope: OfflineScope,
  [wanted]: unknown[],
): Promise<(Bookings & Pick<ReadSignals, "missing">) | null> {
  const { from, to, patientId, status } = (wanted ?? {}) as WantedBookings;
  const isWanted = (booking: Reservation) =>
    (!patientId || booking.patientId === patientId) && (!status || booking.status === status);
  let missing = [spanOf(from, to)].filter(isSome);
  let oldest: number | null = null;
  const found: Reservation[] = [];
  const known = new Set<Id>();
  await cacheSearch(scope, BOOKINGS_GROUP, ({ key, value, ts }) => {
    const [, first, end, ...only] = key.split("|");
    if (only.some((each) => each !== patientId && each !== status)) return false;
    const span = spanOf(first, end);
    const told = missing.map((part) => common(part, span)).filter(isSome);
    // A booking that was moved between two reads is in both.
    const unknown = (value as Reservation[]).filter(({ id }) => !known.has(id));
    for (const { id } of unknown) known.add(id);
    if (told.length === 0) return false;
    found.push(...unknown.filter(({ slotStart }) => told.some((part) => isIn(part, slotStart))));
    missing = missing.flatMap((part) => without(part, span));
    oldest = ts;
    return missing.length === 0;
  });
  if (oldest === null) return null;
  const bookings = { value: found.filter(isWanted).sort(byStart), ts: oldest };
  if (missing.length === 0) return bookings;
  return from && to && !patientId && !status ? { ...bookings, missing: missing.map(inIso) } : null;
}

/** A span without an end has all bookings. */
const spanOf = (from?: string, to?: string): Span => ({
  from: from ? Date.parse(from) : Number.NEGATIVE_INFINITY,
  to: to ? Date.parse(to) : Number.POSITIVE_INFINITY,
});

const inIso = ({ from, to }: Span) => ({
  from: new Date(from).toISOString(),
  to: new Date(to).toISOString(),
});

const isSome = ({ from, to }: Span) => from < to;

const common = (one: Span, other: Span): Span => ({
  from: Math.max(one.from, other.from),
  to: Math.min(one.to, other.to),
});

const without = ({ from, to }: Span, taken: Span): Span[] =>
  [
    { from, to: Math.min(to, taken.from) },
    { from: Math.max(from, taken.to), to },
  ].filter(isSome);

const isIn = ({ from, to }: Span, time: Iso) => from <= Date.parse(time) && Date.parse(time) < to;

const byStart = (one: Reservation, other: Reservation) =>
  Date.parse(one.slotStart) - Date.parse(other.slotStart);
