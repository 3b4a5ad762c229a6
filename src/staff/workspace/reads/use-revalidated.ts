// A screen shows this device's copies at once and the fresh values when they come.
import { useCallback, useEffect, useRef } from "react";
import { NO_READ_SIGNALS, type ReadSignals } from "../../../data/offline/reads/read-signals.ts";
import {
  accepts,
  type KeyMatcher,
  readAsRepainter,
  subscribeRevalidated,
} from "../../../data/offline/reads/revalidation.ts";

/**
 * `match` accepts the keys of what the screen shows. Reads must be started inside the returned function, before its
 * first `await`. Only those may be answered by a copy at once. `onSignals` is an agreed name: it is told after each fresh
 * value that no copy is shown any more.
 */
export function useRevalidated(
  match: KeyMatcher,
  onValue: (key: string, value: unknown) => void,
  onSignals?: (signals: ReadSignals) => void,
  onError?: (key: string, error: unknown) => void,
): <Result>(read: () => Result) => Result {
  const latest = useRef({ match, onValue, onSignals, onError });
  latest.current = { match, onValue, onSignals, onError };

  const matches = useCallback((key: string) => accepts(latest.current.match, key), []);

  useEffect(
    () =>
      subscribeRevalidated(matches, (key, result) => {
        const { onValue, onSignals, onError } = latest.current;
        if (!result.ok) return onError?.(key, result.error);
        onValue(key, result.value);
        onSignals?.(NO_READ_SIGNALS);
      }),
    [matches],
  );

  return useCallback((read) => readAsRepainter(matches, read), [matches]);
}
