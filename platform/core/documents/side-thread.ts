// Makes documents beside the server's one thread, so that nobody else waits meanwhile.
import { once } from "node:events";
import { Worker } from "node:worker_threads";

/**
 * The thread stays that long without work, because the packages that it needs take longer to load than to use. Then it
 * gives its memory back, which large pictures have filled.
 */
const REST_MS = 60_000;
/** Far longer than any document takes. A small picture can be made so that it takes hours. */
const LIMIT_MS = 30_000;
/** Far more than any document takes besides its pictures. A small file can be made so that it takes all there is. */
const MEMORY = { maxOldGenerationSizeMb: 1024 };

/** The script answers every message with one. Its tasks are done one after another, so that they don't fill the memory. */
export function besideServer<Task, Result>(script: URL, limitMs = LIMIT_MS): (task: Task) => Promise<Result> {
  let thread: Worker | null = null;
  let rest: NodeJS.Timeout | undefined;
  let last: Promise<unknown> = Promise.resolve();

  /** A task that fails, or takes too long, ends its thread. */
  function startThread(): Worker {
    const started = new Worker(script, { resourceLimits: MEMORY });
    started.on("error", endThread);
    // It must not keep a platform that was closed from ending.
    started.unref();
    return started;
  }

  function endThread(): void {
    void thread?.terminate();
    thread = null;
  }

  async function doBeside(task: Task): Promise<Result> {
    clearTimeout(rest);
    thread ??= startThread();
    thread.postMessage(task);
    try {
      const [result] = await once(thread, "message", { signal: AbortSignal.timeout(limitMs) });
      rest = setTimeout(endThread, REST_MS).unref();
      return result;
    } catch (error) {
      endThread();
      throw error;
    }
  }

  return (task) => {
    const done = last.then(() => doBeside(task));
    last = done.catch(() => {});
    return done;
  };
}
