import { useSyncExternalStore } from "react";
import { getSyncSnapshot, type SyncSnapshot, subscribeSync } from "../../data/offline/sync-status.ts";

export const useSyncStatus = (): SyncSnapshot =>
  useSyncExternalStore(subscribeSync, getSyncSnapshot, getSyncSnapshot);

/** Calls `run` whenever the server is back after a time without it. Returns the function that ends it. */
export function onBackOnline(run: () => void): () => void {
  let { connectivity } = getSyncSnapshot();
  return subscribeSync(() => {
    const before = connectivity;
    connectivity = getSyncSnapshot().connectivity;
    if (before === "offline" && connectivity === "online") run();
  });
}

/** Draws nothing again for what else there is to tell of the synchronisation. */
export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribeSync, () => getSyncSnapshot().connectivity === "online");
