// Lets a screen show a kept copy at once and the fresh value when it comes. For that the screen reads as a "repainter"
// of the keys that it shows, and subscribes to them.

/** A key, or a test of keys. */
export type KeyMatcher = string | ((key: string) => boolean);

export type RevalidationResult = { ok: true; value: unknown } | { ok: false; error: unknown };

type Subscriber = { matcher: KeyMatcher; tell: (key: string, result: RevalidationResult) => void };

const subscribers = new Set<Subscriber>();
let repainter: KeyMatcher | null = null;

export const accepts = (matcher: KeyMatcher | null, key: string): boolean =>
  typeof matcher === "function" ? matcher(key) : matcher === key;

/** This holds for the reads that `run` starts before its first `await`. */
export function readAsRepainter<Result>(matcher: KeyMatcher, run: () => Result): Result {
  const outer = repainter;
  repainter = matcher;
  try {
    return run();
  } finally {
    repainter = outer;
  }
}

export const currentRepainter = () => repainter;

export function subscribeRevalidated(matcher: KeyMatcher, tell: Subscriber["tell"]): () => void {
  const subscriber = { matcher, tell };
  subscribers.add(subscriber);
  traceRead({ ev: "subscribe" });
  return () => {
    subscribers.delete(subscriber);
    traceRead({ ev: "unsubscribe" });
  };
}

export function announceRevalidated(key: string, result: RevalidationResult): void {
  traceRead({ ev: "announce", key, ok: result.ok });
  for (const { matcher, tell } of [...subscribers]) {
    try {
      if (accepts(matcher, key)) tell(key, result);
    } catch {
      // one screen's error must not keep the others from being told
    }
  }
}

const pageMark = Math.random().toString(36).slice(2, 8);

const page = globalThis as { __O3_TRACE?: unknown; __O3?: unknown[] };

export const isTracing = () => Boolean(page.__O3_TRACE);

/** Helps to find a fault on somebody's device: a page with the flag `__O3_TRACE` lists its decisions in `__O3`. */
export function traceRead(event: Record<string, unknown>): void {
  if (!isTracing()) return;
  page.__O3 ??= [];
  page.__O3.push({ ...event, inst: pageMark, listeners: subscribers.size, t: Date.now() });
}
