// What a sign-out has to do with the clinic's data on this device.
import { forgetPageMemory } from "../page-memory.ts";
import { attentionList } from "./device/stored-attention.ts";
import { queueCount } from "./device/stored-queue.ts";
import { wipeOfflineStore } from "./device/wipe.ts";
import { leavingScope } from "./scope.ts";
import { setQueueDepth } from "./sync-status.ts";
import { drainNow } from "./writes/drain.ts";
import { __resetIdMapMemo } from "./writes/id-map.ts";

export const deviceStore = {
  /** Counts the writes that the server refused too, because the wipe deletes them as well. */
  async waiting(): Promise<number> {
    const scope = leavingScope();
    if (!scope) return 0;
    const refused = (await attentionList(scope)).filter(({ reason }) => reason !== "stuck");
    return (await queueCount(scope)) + refused.length;
  },

  drain: () => drainNow(),

  async wipe(): Promise<void> {
    await wipeOfflineStore();
    setQueueDepth(0, 0);
  },

  forgetPage(): void {
    __resetIdMapMemo();
    forgetPageMemory();
  },
};
