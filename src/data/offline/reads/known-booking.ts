import type { Reservation } from "../../records/bookings.ts";
import type { Id } from "../../records/session.ts";
import { cacheList } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";
import { BOOKINGS_GROUP } from "./bookings-here.ts";

/** The booking as this device has it, which may be an old copy. Null when it has none. */
export async function knownBooking(id: Id): Promise<Reservation | null> {
  const scope = workingScope();
  const copies = scope ? await cacheList(scope, BOOKINGS_GROUP) : [];
  return copies.flatMap(({ value }) => value as Reservation[]).find((booking) => booking.id === id) ?? null;
}
