import type { Reservation } from "../../records/bookings.ts";
import type { Id } from "../../records/session.ts";
import { workingScope } from "../scope.ts";
import { findRecord } from "../writes/policy/copies.ts";

/** The booking as this device has it, which may be an old copy. Null when it has none. */
export async function knownBooking(id: Id): Promise<Reservation | null> {
  const scope = workingScope();
  return (scope && (await findRecord<Reservation>(scope, "listReservations", id))) ?? null;
}
