import { useSyncExternalStore } from "react";
import { getSyncSnapshot, type SyncSnapshot, subscribeSync } from "../../data/offline/sync-status.ts";

export const useSyncStatus = (): SyncSnapshot =>
  useSyncExternalStore(subscribeSync, getSyncSnapshot, getSyncSnapshot);

/** Time for what the network has cut off to fail, so that it is read again too. */
const SETTLED_MS = 500;
/** Where one request always fails and others don't, the server seems to go and come back all the time. */
const REST_MS = 10_000;

/** Calls `run` when the server is back after a time without it. Returns the function that ends it. */
export function onBackOnline(run: () => void): () => void {
  let { connectivity } = getSyncSnapshot();
  let restsUntil = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = subscribeSync(() => {
    const before = connectivity;
    connectivity = getSyncSnapshot().connectivity;
    if (connectivity === before) return;
    clearTimeout(timer);
    if (connectivity === "offline") return;
    const runNow = () => {
      restsUntil = performance.now() + REST_MS;
      run();
    };
    timer = setTimeout(runNow, Math.max(SETTLED_MS, restsUntil - performance.now()));
  });
  return () => {
    clearTimeout(timer);
    end();
  };
}

/** Draws nothing again for what else there is to tell of the synchronisation. */
export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribeSync, () => getSyncSnapshot().connectivity === "online");
