// Sends the requests of the staff's pages, and notes the clinic's answers. A read that a bad line has lost is sent again.
import { isWrite, setSender } from "./api-fetch.ts";
import { signedInPerson } from "./held-session.ts";
import { isPlatformAway } from "./request-errors.ts";
import { isSilent, noteAnswer, patience, watchSilence } from "./silence.ts";

/** Each lost read keeps one of the browser's few connections until then. */
const SEND_AGAIN_MS = [15_000, 15_000, 30_000, 30_000, 30_000];

setSender(async (address, init) => {
  const sentAt = performance.now();
  const response = await (isWrite(init) ? fetch(address, init) : fetchUntilAnswered(address, init));
  // Without a session the clinic tells nobody anything.
  if (!isPlatformAway(response.status) && response.status !== 401) noteAnswer(performance.now() - sentAt);
  return response;
});

async function fetchUntilAnswered(address: string, init?: RequestInit): Promise<Response> {
  const person = signedInPerson();
  for (const waitMs of SEND_AGAIN_MS) {
    const lost = new AbortController();
    const signal = init?.signal ? AbortSignal.any([init.signal, lost.signal]) : lost.signal;
    const stopWatching = whenLost(() => lost.abort(new TypeError("lost")), waitMs);
    try {
      return await fetch(address, { ...init, signal });
    } catch (error) {
      // Never in the name of somebody who has signed in meanwhile.
      const isTheirs = lost.signal.aborted && !init?.signal?.aborted && signedInPerson() === person;
      if (!isTheirs) throw error;
    } finally {
      stopWatching();
    }
  }
  throw new TypeError("sent several times without an answer");
}

/**
 * Calls `run` when a request that is sent now is probably lost: the clinic has been silent since, and answers others. After `ms`
 * also while it still is.
 */
function whenLost(run: () => void, ms: number): () => void {
  const sentAt = performance.now();
  const stopWatching = watchSilence(() => !isSilent() && performance.now() - sentAt > patience() && run());
  const timer = setTimeout(() => isSilent() && run(), ms);
  return () => {
    stopWatching();
    clearTimeout(timer);
  };
}
