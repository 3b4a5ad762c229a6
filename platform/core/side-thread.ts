// Long work is done beside the server's one thread, so that nobody else waits meanwhile: documents, reads of a large clinic.
import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { ownCode } from "./own-code.ts";

/**
 * The thread stays that long without work, because the packages that it needs take longer to load than to use. Then it
 * gives its memory back, which large pictures have filled.
 */
const REST_MS = 60_000;
/** Far longer than any document takes. A small picture can be made so that it takes hours. */
const LIMIT_MS = 30_000;
/** Far more than any document takes besides its pictures. A small file can be made so that it takes all there is. */
const MEMORY = { maxOldGenerationSizeMb: 1024 };

type Beside<Task, Result> = {
  (task: Task, limitMs?: number): Promise<Result>;
  /** Ends the thread, whatever it does. The next task begins another. */
  end(): Promise<void>;
};

/** The script answers every message with one. Its tasks are done one after another, so that they don't fill the memory. */
export function besideServer<Task, Result>(script: URL, restMs = REST_MS): Beside<Task, Result> {
  let thread: Worker | null = null;
  let rest: NodeJS.Timeout | undefined;
  let last: Promise<unknown> = Promise.resolve();

  /** A task that fails, or takes too long, ends its thread. */
  function startThread(): Worker {
    const started = new Worker(ownCode(script), { resourceLimits: MEMORY });
    started.on("error", endThread);
    // It must not keep a platform that was closed from ending.
    started.unref();
    return started;
  }

  async function endThread(): Promise<void> {
    const ended = thread;
    thread = null;
    await ended?.terminate();
  }

  async function doBeside(task: Task, limitMs: number): Promise<Result> {
    clearTimeout(rest);
    thread ??= startThread();
    thread.postMessage(task);
    try {
      const [result] = await once(thread, "message", { signal: AbortSignal.timeout(limitMs) });
      rest = setTimeout(endThread, restMs).unref();
      return result;
    } catch (error) {
      void endThread();
      throw error;
    }
  }

  const beside = (task: Task, limitMs = LIMIT_MS) => {
    const done = last.then(() => doBeside(task, limitMs));
    last = done.catch(() => {});
    return done;
  };
  return Object.assign(beside, { end: endThread });
}

/** A thread for each name, for work that may take long and must not keep that of others waiting. */
export function besideOthers<Task, Result>(
  script: URL,
  restMs = REST_MS,
): (name: string) => Beside<Task, Result> {
  const threads = new Map<string, Beside<Task, Result>>();
  return (name) => {
    const thread = threads.get(name) ?? besideServer<Task, Result>(script, restMs);
    threads.set(name, thread);
    return thread;
  };
}
