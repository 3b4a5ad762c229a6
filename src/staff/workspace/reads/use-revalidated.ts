// A screen shows this device's copies at once and the fresh values when they come.
import { useCallback, useEffect, useRef } from "react";
import {
  accepts,
  type KeyMatcher,
  readAsRepainter,
  subscribeRevalidated,
} from "../../../data/offline/reads/revalidation.ts";

/**
 * `match` accepts the keys of what the screen shows. Reads must be started inside the returned function, before its
 * first `await`. Only those may be answered by a copy at once.
 */
export function useRevalidated(
  match: KeyMatcher,
  onValue: (key: string, value: unknown) => void,
  onError?: (key: string, error: unknown) => void,
): <Result>(read: () => Result) => Result {
  const latest = useRef({ match, onValue, onError });
  latest.current = { match, onValue, onError };

  const matches = useCallback((key: string) => accepts(latest.current.match, key), []);

  useEffect(
    () =>
      subscribeRevalidated(matches, (key, result) => {
        const { onValue, onError } = latest.current;
        if (result.ok) onValue(key, result.value);
        else onError?.(key, result.error);
      }),
    [matches],
  );

  return useCallback((read) => readAsRepainter(matches, read), [matches]);
}
