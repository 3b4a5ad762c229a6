// One write at a time: whoever presses twice has asked for one thing.
import { useCallback, useRef, useState } from "react";

export function useOneWrite() {
  const [busy, setBusy] = useState(false);
  // the second press may come before the screen shows the first
  const isRunning = useRef(false);

  /** Does nothing and gives undefined while another one runs. */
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
