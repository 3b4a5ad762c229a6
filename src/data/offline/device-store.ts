// What a sign-out has to do with the clinic's data on this device.
import { forgetPageMemory } from "../page-memory.ts";
import { unansweredWrites } from "../requests/api-fetch.ts";
import { idbSupported } from "./device/indexed-db.ts";
import { closeConnection, isStoreUnavailable } from "./device/scoped-store.ts";
import { attentionList } from "./device/stored-attention.ts";
import { queueListAll } from "./device/stored-queue.ts";
import { wipeOfflineStore } from "./device/wipe.ts";
import { leavingScope } from "./scope.ts";
import { setQueueDepth } from "./sync-status.ts";
import { isAnswered } from "./writes/answered-writes.ts";
import { drainNow } from "./writes/drain.ts";
import { __resetIdMapMemo } from "./writes/id-map.ts";
import { oneAfterAnother } from "./writes/in-turn.ts";
import { writesUnderWay } from "./writes/under-way.ts";
import { countLongWorkElsewhere } from "./writes/unkept-writes.ts";

export const deviceStore = {
  /** Counts the writes that the server refused too, because the wipe deletes them as well. */
  async waiting(): Promise<number | null> {
    const scope = leavingScope();
    const elsewhere = await countLongWorkElsewhere();
    if (!scope || !idbSupported()) return unansweredWrites().length + elsewhere;
    // a device store that failed is tried once more
    if (isStoreUnavailable()) closeConnection();
    // a write that was made a moment ago may still be on its way into the queue
    await oneAfterAnother(scope.db, async () => {});
    const rows = await queueListAll(scope);
    if (!rows) return null;
    const refused = (await attentionList(scope)).filter(({ reason }) => reason !== "stuck");
    return (
      rows.filter((row) => !isAnswered(scope, row)).length +
      refused.length +
      unansweredWrites().length +
      elsewhere
    );
  },

  async drain(): Promise<void> {
    const underWay = () => [...writesUnderWay(), ...unansweredWrites()];
    await drainNow();
    // One may be the first step of several: a booking looks for a free time, then it is sent.
    for (let steps = underWay(); steps.length > 0; steps = underWay()) {
      await Promise.allSettled(steps);
      await drainNow();
    }
  },

  async wipe(keepsUnsent = false): Promise<void> {
    await wipeOfflineStore(keepsUnsent);
    setQueueDepth(0, 0);
  },

  forgetPage(): void {
    __resetIdMapMemo();
    forgetPageMemory();
  },
};
