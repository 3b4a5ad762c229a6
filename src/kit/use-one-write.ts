// Runs one write at a time, so that a double click saves only once.
import { useCallback, useRef, useState } from "react";

export function useOneWrite() {
  const [busy, setBusy] = useState(false);
  // `busy` comes too late for a second press that follows at once
  const isRunning = useRef(false);

  /** Does nothing and returns undefined while another write runs. */
  const run = useCallback(async <Result>(write: () => Promise<Result>): Promise<Result | undefined> => {
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setBusy(true);
    try {
      return await write();
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }, []);

  return { busy, run };
}
