// What became of the reads lately, so that a list can say whether it is fresh, a copy, or unknown; and what a
// failed read means: that nobody answered, or that the server refused.
import { isApiNetworkError } from "../../requests/api-fetch.ts";

export type ReadSignals = {
  /** A read failed for want of a network. */
  transportFailed: boolean;
  /** A read was answered from the device's copy. */
  servedFromCache: boolean;
};

export const NO_READ_SIGNALS: ReadSignals = Object.freeze({ transportFailed: false, servedFromCache: false });

/** Neither the network nor this device has the value. Of the kind of the browser's own network failures. */
export class OfflineReadUnavailableError extends TypeError {
  override readonly name = "OfflineReadUnavailableError";
  readonly method: string;

  constructor(method: string, cause: unknown) {
    super(
      `"${method}" could not be read: the network did not answer and this device has no cached copy — the value is unknown, not empty`,
      { cause },
    );
    this.method = method;
  }
}

let transportFailures = 0;
let cacheServes = 0;

export function noteTransportFailure(): void {
  transportFailures += 1;
}

export function noteCacheServe(): void {
  cacheServes += 1;
}

/** Taken before a read; the function it gives tells what has happened in this page since. */
export function sampleReadSignals(): () => ReadSignals {
  const failuresBefore = transportFailures;
  const servesBefore = cacheServes;
  return () => ({
    transportFailed: transportFailures !== failuresBefore,
    servedFromCache: cacheServes !== servesBefore,
  });
}

/** What browsers say when a request got no answer. */
const NETWORK_FAILURE =
  /failed to fetch|networkerror|load failed|network connection was lost|network request failed/i;

export function isOfflineReadFailure(error: unknown): boolean {
  if (error instanceof OfflineReadUnavailableError || isApiNetworkError(error)) return true;
  return error instanceof TypeError && NETWORK_FAILURE.test(error.message);
}

export function isServerRefusal(error: unknown): boolean {
  return Boolean(error) && !isOfflineReadFailure(error);
}
