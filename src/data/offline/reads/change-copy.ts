import type { Reservation } from "../../records/bookings.ts";
import type { Id } from "../../records/session.ts";
import { cachePatch } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { BOOKINGS_GROUP } from "./bookings-here.ts";

/**
 * Changes this device's copy of a read as the clinic has just changed the records. Otherwise somebody who loses the
 * network before the next read would see the old ones.
 */
export async function changeCopy<Value>(key: string, change: (value: Value) => Value): Promise<void> {
  const scope = workingScope();
  const [group = ""] = key.split("|");
  if (scope) await cachePatch(scope, group, key, (copy) => change(copy as Value));
}

/**
 * For a screen that shows what somebody has written. While writes wait on this device, this one may be among them:
 * then it shows by itself, and the clinic may still refuse it.
 */
export async function changeCopyIfTaken<Value>(key: string, change: (value: Value) => Value): Promise<void> {
  if (getSyncSnapshot().queued === 0) await changeCopy(key, change);
}

/** Changes a booking as the clinic has just changed it. It lies in the copies of several spans of days. */
export async function changeBookingInCopies(id: Id, changes: Partial<Reservation>): Promise<void> {
  const scope = workingScope();
  const change = (copy: unknown) => {
    const bookings = copy as Reservation[];
    const isIn = bookings.some((booking) => booking.id === id);
    return isIn ? bookings.map((each) => (each.id === id ? { ...each, ...changes } : each)) : bookings;
  };
  if (scope) await cachePatch(scope, BOOKINGS_GROUP, () => true, change);
}
