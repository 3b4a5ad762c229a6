/*
 * Renders a component anew when the sync status that all share changes.
 */
import { useSyncExternalStore } from "react";
import { getSyncSnapshot, type SyncSnapshot, subscribeSync } from "../../data/offline/sync-status.ts";

export const useSyncStatus = (): SyncSnapshot =>
  useSyncExternalStore(subscribeSync, getSyncSnapshot, getSyncSnapshot);
