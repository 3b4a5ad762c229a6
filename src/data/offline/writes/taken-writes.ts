// What the clinic has taken goes into the copies, because no read adds it any more.
import { cachePatch, cachePut } from "../device/stored-cache.ts";
import type { QueuedWrite } from "../queued-write.ts";
import { isPendingId } from "../read-policy.ts";
import { changesOf, withChanges } from "../reads/waiting-here.ts";
import type { OfflineScope } from "../scope.ts";

/** `writes` in their order. Those that waited are given before they leave the queue, so that no read misses them. */
export async function keepTaken(scope: OfflineScope, writes: QueuedWrite[]): Promise<void> {
  const changes = await changesOf(scope, writes);
  const isFromQueue = writes.some(({ pendingId }) => isPendingId(pendingId));
  for (const group of new Set(changes.map((change) => change.group))) {
    const ofGroup = changes.filter((change) => change.group === group);
    const single = ofGroup.filter(({ meant }) => typeof meant === "string");
    const others = ofGroup.filter((change) => !single.includes(change));
    for (const key of new Set(single.map(({ meant }) => meant as string))) {
      const change = (copy?: unknown) => withChanges(single, { group, key }, copy);
      const isKept = (await cachePatch(scope, group, key, change)) > 0;
      // The file of a patient who waited here: without a network it can still be opened.
      const first = isKept || !isFromQueue ? undefined : change();
      if (first !== undefined) await cachePut(scope, group, key, first, writes[0]?.createdAt);
    }
    if (others.length > 0)
      await cachePatch(
        scope,
        group,
        () => true,
        (copy, key) => withChanges(others, { group, key }, copy),
      );
  }
}
