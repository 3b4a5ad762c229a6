// A write that lies in the device's queue is safe: if the page is closed before its answer, it is sent again. So its requests
// don't count as unsent, unlike those of all other writes.
import type { ApiRequest } from "./api-fetch.ts";

let isFromQueue = false;

/** For a write that lies in the queue. Counts for the request that `send` begins before its first `await`. */
export function fromQueue<Answer>(send: () => Answer): Answer {
  isFromQueue = true;
  try {
    return send();
  } finally {
    isFromQueue = false;
  }
}

export const withSafety = (init?: ApiRequest): ApiRequest | undefined =>
  isFromQueue ? { ...init, isSafe: true } : init;
