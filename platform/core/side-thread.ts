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

/** With a large photo each fills half a gigabyte, and more threads would also slow each other down. */
const MOST_THREADS = 3;

type DoBeside<Task, Result> = (task: Task, limitMs?: number) => Promise<Result>;

type Beside<Task, Result> = DoBeside<Task, Result> & {
  /** Ends the thread, whatever it does. The next task begins another. */
  end(): Promise<void>;
};

type Rules<Task> = {
  restMs?: number;
  /** A new thread does this task first. On a busy machine its start may take long, which must not count for the next one. */
  warmUp?: Task;
};

/** The script answers every message with one. Its tasks are done one after another, so that they don't fill the memory. */
export function besideServer<Task, Result>(
  script: URL,
  { restMs = REST_MS, warmUp }: Rules<Task> = {},
): Beside<Task, Result> {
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
    const isNew = !thread;
    thread ??= startThread();
    const worker = thread;
    try {
      if (isNew && warmUp !== undefined) await answerOf(worker, warmUp, LIMIT_MS);
      const result = await answerOf(worker, task, limitMs);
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

async function answerOf(worker: Worker, task: unknown, limitMs: number) {
  worker.postMessage(task);
  const [answer] = await once(worker, "message", { signal: AbortSignal.timeout(limitMs) });
  return answer;
}

const noAnswer = () => {};

/**
 * For work that may take long and must not keep that of others waiting. All share a few threads, and each name has one task
 * done at a time.
 */
export function besideOthers<Task, Result>(
  script: URL,
  rules?: Rules<Task>,
): (name: string) => DoBeside<Task, Result> {
  type Thread = Beside<Task, Result>;
  const free = Array.from({ length: MOST_THREADS }, (): Thread => besideServer(script, rules));
  const waiting: ((thread: Thread) => void)[] = [];
  /** The last task of each name. */
  const last = new Map<string, Promise<void>>();

  async function doOnFree(task: Task, limitMs?: number): Promise<Result> {
    // The one that was busy last has already started.
    const thread = free.pop() ?? (await new Promise<Thread>((take) => waiting.push(take)));
    try {
      return await thread(task, limitMs);
    } finally {
      const next = waiting.shift();
      if (next) next(thread);
      else free.push(thread);
    }
  }

  return (name) => (task, limitMs) => {
    const done = Promise.resolve(last.get(name)).then(() => doOnFree(task, limitMs));
    // Not the result itself, which would stay in the memory.
    last.set(name, done.then(noAnswer, noAnswer));
    return done;
  };
}
