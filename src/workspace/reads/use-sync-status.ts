import { useSyncExternalStore } from "react";
import { getSyncSnapshot, type SyncSnapshot, subscribeSync } from "../../data/offline/sync-status.ts";

export const useSyncStatus = (): SyncSnapshot =>
  useSyncExternalStore(subscribeSync, getSyncSnapshot, getSyncSnapshot);

/** Draws nothing again for what else there is to tell of the synchronisation. */
export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribeSync, () => getSyncSnapshot().connectivity === "online");
