// A screen may be shown a kept copy at once and the fresh value when it comes. It reads as a "repainter" of the keys
// it shows, and subscribes to them.

/** A key, or a test of keys. */
export type KeyMatcher = string | ((key: string) => boolean);

export type RevalidationResult = { ok: true; value: unknown } | { ok: false; error: unknown };

type Subscriber = { matcher: KeyMatcher; tell: (key: string, result: RevalidationResult) => void };

const subscribers = new Set<Subscriber>();
let repainter: KeyMatcher | null = null;

export const accepts = (matcher: KeyMatcher | null, key: string): boolean =>
  typeof matcher === "function" ? matcher(key) : matcher === key;

/** Only reads that `run` starts before it first waits are such reads. */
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
      // a screen's fault must not keep the others from hearing it
    }
  }
}

const pageMark = Math.random().toString(36).slice(2, 8);

const page = globalThis as { __O3_TRACE?: unknown; __O3?: unknown[] };

export const isTracing = () => Boolean(page.__O3_TRACE);

/** For finding a fault on somebody's device: a page with the flag `__O3_TRACE` keeps what was decided in `__O3`. */
export function traceRead(event: Record<string, unknown>): void {
  if (!isTracing()) return;
  page.__O3 ??= [];
  page.__O3.push({ ...event, inst: pageMark, listeners: subscribers.size, t: Date.now() });
}
