// Which of this device's copies answers a read. Several may: the copy of the very same read, bookings from copies of other
// days, and patients from the list of all. What the device learned last counts.
import { cacheGet } from "../device/stored-cache.ts";
import { LEDGER_GROUP } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { BOOKINGS_GROUP, findBookingsHere } from "./bookings-here.ts";
import { ledgerHere } from "./ledger-here.ts";
import { EVERYBODY, everybodyHere, findPatientsHere } from "./patients-here.ts";
import { type Copy, copyWithWaiting, type Place } from "./waiting-here.ts";

/** `args`: those of the read, with the server's ids. */
export async function newestCopy(
  scope: OfflineScope | null,
  place: Place,
  args: unknown[],
): Promise<Copy | null> {
  if (!scope) return null;
  if (place.group === BOOKINGS_GROUP)
    return copyWithWaiting(scope, place, () => findBookingsHere(scope, args));
  const same = await sameCopy(scope, place);
  return (await findPatientsHere(scope, place.group, args, same?.ts)) ?? same;
}

/** The copy of the very same read. */
export async function sameCopy(scope: OfflineScope | null, place: Place): Promise<Copy | null> {
  if (!scope) return null;
  const { group, key } = place;
  const copy = await copyWithWaiting(scope, place, () =>
    key === EVERYBODY ? everybodyHere(scope) : cacheGet(scope, group, key),
  );
  return copy && group === LEDGER_GROUP ? { ...copy, value: await ledgerHere(scope, copy.value) } : copy;
}
