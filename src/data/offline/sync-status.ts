// What every screen may know about the connection to the server: whether it answers, what still waits, and when fresh
// data last came. Only the offline layer writes it, and nothing of it is stored on the device.
import { isSilent, watchSilence } from "../requests/silence.ts";

export type StoreBlock = "timeout" | "refused";

export type SyncSnapshot = {
  connectivity: "online" | "offline";
  /** The browser reports a network, but the server did not answer the last request. */
  disputed: boolean;
  /** Writes that wait. */
  queued: number;
  /** Writes that somebody must look at. */
  attention: number;
  /** When fresh data last came from the server, or it answered again after a failure; 0 for never. */
  lastSyncAt: number;
  /** Waiting writes are being sent. */
  syncing: boolean;
  /** Why the device store is not used for a while. */
  storeBlocked: StoreBlock | null;
  /** Counts the writes queued in this page. */
  queuedPulse: number;
  /** 0 for never. */
  lastQueuedAt: number;
};

let snapshot: SyncSnapshot = {
  connectivity: "online",
  disputed: false,
  queued: 0,
  attention: 0,
  lastSyncAt: 0,
  syncing: false,
  storeBlocked: null,
  queuedPulse: 0,
  lastQueuedAt: 0,
};
/** Whether the last request reached the server. Forgotten when the browser's network comes back. */
let verdict: SyncSnapshot["connectivity"] | null = null;
let isWired = false;
const listeners = new Set<() => void>();

/** The same object until something changes. */
export function getSyncSnapshot(): SyncSnapshot {
  return snapshot;
}

export function subscribeSync(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function likelyOnline(): boolean {
  return globalThis.navigator?.onLine ?? true;
}

/** The server answered, even if with a refusal. */
export function markReachable(): void {
  const isBack = verdict === "offline";
  verdict = "online";
  publish(isBack ? { lastSyncAt: Date.now() } : {});
}

/** The server gave fresh data. */
export function markSynced(): void {
  verdict = "online";
  publish({ lastSyncAt: Date.now() });
}

export function markUnreachable(): void {
  verdict = "offline";
  publish({});
}

export function pulseQueued(): void {
  publish({ queuedPulse: snapshot.queuedPulse + 1, lastQueuedAt: Date.now() });
}

export function setQueueDepth(queued: number, attention: number): void {
  publish({ queued, attention });
}

export function setSyncing(syncing: boolean): void {
  publish({ syncing });
}

export function setStoreBlocked(storeBlocked: StoreBlock | null): void {
  publish({ storeBlocked });
}

/** Whether the clinic can't be reached, as far as the app knows without asking it. */
export const isOutOfReach = (): boolean => !likelyOnline() || snapshot.connectivity === "offline";

/** Whether it makes sense to wait for an answer. */
export const isAnswering = (): boolean => likelyOnline() && !isSilent();

/** A clinic that is silent for longer than this is away, and not only slow. */
const AWAY_AFTER_MS = 7000;

/** Only the first call has an effect. */
export function wireConnectivityEvents(): void {
  if (isWired) return;
  isWired = true;
  const take = (next: typeof verdict) => () => {
    verdict = next;
    publish({});
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const followSilence = () => {
    clearTimeout(timer);
    if (isSilent()) timer = setTimeout(markUnreachable, AWAY_AFTER_MS);
    else take(null)();
  };
  watchSilence(followSilence);
  if (isSilent()) followSilence();
  addEventListener("online", take(null));
  addEventListener("offline", take("offline"));
  publish({});
}

function publish(change: Partial<SyncSnapshot>): void {
  const hasNetwork = likelyOnline();
  const next: SyncSnapshot = {
    ...snapshot,
    ...change,
    connectivity: hasNetwork ? (verdict ?? "online") : "offline",
    disputed: hasNetwork && verdict === "offline",
  };
  const fields = Object.keys(next) as (keyof SyncSnapshot)[];
  if (fields.every((field) => next[field] === snapshot[field])) return;
  snapshot = next;
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch {
      // one listener's error must not keep the others from being called
    }
  }
}
