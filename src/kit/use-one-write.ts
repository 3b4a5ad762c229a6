// Runs one write at a time, so that a double click saves only once.
import { useCallback, useRef, useState } from "react";

/** `what` names what is being edited where that changes: each has a turn of its own. `run` can name it too. */
export function useOneWrite(what = "") {
  const [running, setRunning] = useState<readonly string[]>([]);
  // The state comes too late for a second press that follows at once.
  const latest = useRef(running);

  /** Does nothing and returns undefined while another write of the same `thing` runs. */
  const run = useCallback(
    async <Result>(write: () => Promise<Result>, thing = what): Promise<Result | undefined> => {
      const note = (next: readonly string[]) => {
        latest.current = next;
        setRunning(next);
      };
      if (latest.current.includes(thing)) return undefined;
      note([...latest.current, thing]);
      try {
        return await write();
      } finally {
        note(latest.current.filter((other) => other !== thing));
      }
    },
    [what],
  );

  const isBusy = (thing: string): boolean => running.includes(thing);
  return { busy: isBusy(what), isBusy, run };
}
