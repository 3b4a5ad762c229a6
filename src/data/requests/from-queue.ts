// A write that lies in the device's queue is safe: if the page is closed before its answer, it is sent again. So its requests
// don't count as unsent, unlike those of all other writes.
import type { ApiRequest } from "./api-fetch.ts";

let isQueued = false;

/** For a write that lies in the queue. Counts for the request that `send` begins before its first `await`. */
export function fromQueue<Answer>(send: () => Answer): Answer {
  isQueued = true;
  try {
    return send();
  } finally {
    isQueued = false;
  }
}

/** Whether the queue makes this call. */
export const isFromQueue = (): boolean => isQueued;

export const withSafety = (init?: ApiRequest): ApiRequest | undefined =>
  isQueued ? { ...init, isSafe: true } : init;
