// What a list shows: that it is loading, could not be read, is empty, or its rows. A list that could not be read is
// never shown as empty.
import { isOfflineReadFailure, NO_READ_SIGNALS, type ReadSignals } from "./read-signals.ts";

export type ListReadVerdict = {
  kind: "loading" | "offline" | "error" | "rows" | "empty";
  /** What is shown is this device's copy. Also when that is nothing: a colleague may have added a row since. */
  cached: boolean;
  /** It could not be read again, so what is shown is an earlier answer. */
  isOld?: boolean;
};

export type ListRead = {
  /** The read has settled. */
  loaded: boolean;
  failure?: unknown;
  /** Rows that the screen shows, after its own filters. */
  count: number;
  signals?: ReadSignals;
};

export function listReadVerdict(read: ListRead): ListReadVerdict {
  const { loaded, failure, count, signals = NO_READ_SIGNALS } = read;
  if (!loaded) return { kind: "loading", cached: false };
  if (failure) return { kind: isOfflineReadFailure(failure) ? "offline" : "error", cached: false };
  const cached = signals.servedFromCache;
  if (count > 0) return { kind: "rows", cached };
  // A copy without rows is an answer too, unless it is of a part.
  if (signals.missing) return { kind: "offline", cached: false };
  return { kind: signals.transportFailed && !cached ? "offline" : "empty", cached };
}

/** Agreed name: the same, for use inside a screen. */
export const useListRead = listReadVerdict;
