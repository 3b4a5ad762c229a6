/*
 * Joins two signs of a lost connection, the browser's network state and the app's own
 * `useIsOnline`; either one is enough to count as offline.
 */
import { useSyncExternalStore } from "react";
import { likelyOnline } from "../../../data/offline/sync-status.ts";
import { useIsOnline } from "../reads/use-sync-status.ts";

/** Whether the browser has no network or the server doesn't answer. */
export function useShellOffline(): boolean {
  const hasNetwork = useSyncExternalStore(watchNetwork, likelyOnline);
  // `useIsOnline` stands on the left of `||` so that it runs in every render, as hooks must.
  return !useIsOnline() || !hasNetwork;
}

/**
 * Defined outside the hook: a new function in each render would make React subscribe anew each
 * time.
 */
function watchNetwork(onChange: () => void): () => void {
  window.addEventListener("online", onChange);
  window.addEventListener("offline", onChange);
  return () => {
    window.removeEventListener("online", onChange);
    window.removeEventListener("offline", onChange);
  };
}
