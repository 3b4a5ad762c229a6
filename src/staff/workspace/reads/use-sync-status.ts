import { useSyncExternalStore } from "react";
import { getSyncSnapshot, type SyncSnapshot, subscribeSync } from "../../../data/offline/sync-status.ts";

export const useSyncStatus = (): SyncSnapshot =>
  useSyncExternalStore(subscribeSync, getSyncSnapshot, getSyncSnapshot);

/** Renders again only when the connection changes, not with the rest of the sync status. */
export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribeSync, () => getSyncSnapshot().connectivity === "online");
