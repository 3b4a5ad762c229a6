// For whatever failed only because the server was out of reach, and should be asked for again by itself.
import { isSilent, watchSilence } from "../requests/silence.ts";
import { getSyncSnapshot, subscribeSync } from "./sync-status.ts";

/** Requests that were cut off get this time to fail, so that they are repeated too. */
const SETTLED_MS = 500;
/** The least time between two calls. When only one request always fails, the server seems to come back all the time. */
const REST_MS = 10_000;

const isAway = () => getSyncSnapshot().connectivity === "offline" || isSilent();

/** Calls `run` when the server can be reached again. The returned function ends that. */
export function onBackOnline(run: () => void): () => void {
  let wasAway = isAway();
  let restsUntil = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    if (isAway() === wasAway) return;
    wasAway = !wasAway;
    clearTimeout(timer);
    if (wasAway) return;
    const runNow = () => {
      restsUntil = performance.now() + REST_MS;
      run();
    };
    timer = setTimeout(runNow, Math.max(SETTLED_MS, restsUntil - performance.now()));
  };
  const ends = [subscribeSync(look), watchSilence(look)];
  return () => {
    clearTimeout(timer);
    for (const end of ends) end();
  };
}
