// What waited and has been taken by the clinic goes into the copies, because from then on no read adds it any more.
import { cachePatch, cachePut } from "../device/stored-cache.ts";
import type { QueuedWrite } from "../queued-write.ts";
import { changesOf, lay } from "../reads/waiting-here.ts";
import type { OfflineScope } from "../scope.ts";

/** `writes` in their order. To be called before they leave the queue, so that no read misses them. */
export async function keepTaken(scope: OfflineScope, writes: QueuedWrite[]): Promise<void> {
  const changes = await changesOf(scope, writes);
  for (const group of new Set(changes.map((change) => change.group))) {
    const ofGroup = changes.filter((change) => change.group === group);
    const single = ofGroup.filter(({ meant }) => typeof meant === "string");
    const others = ofGroup.filter((change) => !single.includes(change));
    for (const key of new Set(single.map(({ meant }) => meant as string))) {
      const change = (copy?: unknown) => lay(single, { group, key }, copy);
      const isKept = (await cachePatch(scope, group, key, change)) > 0;
      // The file of a patient who was added here: without a network it can still be opened.
      const first = isKept ? undefined : change();
      if (first !== undefined) await cachePut(scope, group, key, first, writes[0]?.createdAt);
    }
    if (others.length > 0)
      await cachePatch(
        scope,
        group,
        () => true,
        (copy, key) => lay(others, { group, key }, copy),
      );
  }
}
