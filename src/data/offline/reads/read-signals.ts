// Tells a screen whether its read was answered by the server or from this device's copy, and whether a failed read got
// no answer or a refusal.
import type { Iso } from "../../records/session.ts";
import { isApiNetworkError } from "../../requests/api-fetch.ts";
import { isProxysAnswer } from "../../requests/request-errors.ts";

export type ReadSignals = {
  /** The server did not answer. */
  transportFailed: boolean;
  /** The device's copy answered. */
  servedFromCache: boolean;
  /** Of bookings: the parts of the asked time that the copy knows nothing about. They are unknown, not free. */
  missing?: { from: Iso; to: Iso }[];
  /** The reader needs the clinic's own answer, however long that takes. */
  isForClinic?: true;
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

/** Of the reads that are being started. */
let current: ReadSignals = { ...NO_READ_SIGNALS };

export const currentSignals = (): ReadSignals => current;

/** Returns what `run` does, and what becomes of the reads that it starts before its first `await`. */
export function sampleReadSignals<Result>(
  run: () => Result,
  wish: Pick<ReadSignals, "isForClinic"> = {},
): [Result, ReadSignals] {
  const outer = current;
  const signals = { ...NO_READ_SIGNALS, ...wish };
  current = signals;
  try {
    return [run(), signals];
  } finally {
    current = outer;
  }
}

export function noteCacheServe(signals = current): void {
  signals.servedFromCache = true;
}

/** What browsers say when a request got no answer. */
const NETWORK_FAILURE =
  /failed to fetch|networkerror|load failed|network connection was lost|network request failed/i;

export function isOfflineReadFailure(error: unknown): boolean {
  if (error instanceof OfflineReadUnavailableError || isApiNetworkError(error)) return true;
  if (isProxysAnswer(error)) return true;
  return error instanceof TypeError && NETWORK_FAILURE.test(error.message);
}

export function isServerRefusal(error: unknown): boolean {
  return Boolean(error) && !isOfflineReadFailure(error);
}
