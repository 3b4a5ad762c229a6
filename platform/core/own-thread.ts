// Work on whole archives is done beside the server's one thread, so that nobody waits while gigabytes are read. It is
// done one after another, so that it doesn't fill the memory.
import { setImmediate } from "node:timers/promises";
import { parentPort, Worker, workerData } from "node:worker_threads";
import { Clock } from "./clock.ts";
import { DISK_FULL, diskFull, Files } from "./files.ts";
import { ownCode } from "./own-code.ts";
import type { Platform } from "./platform.ts";
import { Store, storeFile } from "./store.ts";

export type Source = Pick<Platform, "store" | "files" | "clock">;

type Work<Task, Result> = (source: Source, task: Task) => Result;

const running = new Map<string, Promise<unknown>>();
let last: Promise<unknown> = Promise.resolve();

export const isRunning = (name: string): boolean => running.has(name);

/** Whoever presses twice, or asks again because no answer came, waits for the result of the first. */
export function onceInTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const before = running.get(name);
  if (before) return before as Promise<Result>;
  const done = last.then(work).finally(() => running.delete(name));
  last = done.catch(() => {});
  running.set(name, done);
  return done;
}

/** For deleting a file that an archive may still need: one that is being made, or one that is checked and then put back. */
export const betweenArchives = (work: () => void): Promise<void> =>
  onceInTurn(crypto.randomUUID(), async () => {
    // An archive is put back right after its check, and that comes first.
    await setImmediate();
    work();
  });

/** `script` is a file that hands the same work to `answerFromThread`. */
export async function onOwnThread<Task, Result>(
  platform: Platform,
  work: Work<Task, Result>,
  script: URL,
  task: Task,
): Promise<Result> {
  const { dataFolder } = platform.settings;
  // Another thread can't reach what is only in this one's memory.
  if (!dataFolder) return work(platform, task);
  return new Promise((resolve, reject) => {
    const thread = new Worker(ownCode(script), {
      workerData: { dataFolder, now: platform.clock.now(), task },
    });
    thread.once("message", resolve);
    // An error loses its class on the way here.
    thread.once("error", (error) => reject(Object(error).code === DISK_FULL ? diskFull() : error));
    thread.once("exit", () => reject(new Error("the thread ended without an answer")));
  });
}

/** The thread's side. It opens the store and the files a second time. */
export function answerFromThread<Task>(work: Work<Task, unknown>): void {
  const { dataFolder, now, task } = workerData;
  const clock = new Clock();
  clock.set(now);
  const store = new Store(storeFile(dataFolder));
  try {
    parentPort?.postMessage(work({ store, files: new Files(dataFolder), clock }, task));
  } finally {
    store.close();
  }
}
