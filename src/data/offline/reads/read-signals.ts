// Tells a screen whether its reads were answered by the server or from this device's copies, and whether a failed read
// got no answer or a refusal.
import { isApiNetworkError } from "../../requests/api-fetch.ts";

export type ReadSignals = {
  /** A read got no answer from the server. */
  transportFailed: boolean;
  /** A read was answered from the device's copy. */
  servedFromCache: boolean;
};

export const NO_READ_SIGNALS: ReadSignals = Object.freeze({ transportFailed: false, servedFromCache: false });

/** Neither the network nor this device has the value. It is a `TypeError`, like the browser's own network failures. */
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

/** To be called before a read. The returned function tells what has happened in this page since. */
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
