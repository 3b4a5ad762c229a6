// How a transfer stops in the middle of its work: whatever it waits for fails with an abort error.

export class Aborted extends Error {
  override name = "Aborted";
  constructor() {
    super("aborted");
  }
}

export const isAbort = (error: unknown): boolean =>
  error instanceof Aborted || (error instanceof Error && error.name === "AbortError");

/** Fails as soon as the signal fires. What the promise brings later is ignored. */
export function untilAborted<Value>(promise: Promise<Value>, signal: AbortSignal): Promise<Value> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(new Aborted());
    if (signal.aborted) stop();
    signal.addEventListener("abort", stop, { once: true });
    promise.then(resolve, reject).finally(() => signal.removeEventListener("abort", stop));
  });
}

export async function abortableWait(ms: number, signal: AbortSignal): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const pause = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, ms);
  });
  await untilAborted(pause, signal).finally(() => clearTimeout(timer));
}
