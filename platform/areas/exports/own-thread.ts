// Work on whole archives is done beside the server's one thread, so that nobody waits while gigabytes are read. It is
// done one after another, so that it doesn't fill the memory.
import { Worker } from "node:worker_threads";

let last: Promise<unknown> = Promise.resolve();

export function inTurn<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  const done = last.then(work);
  last = done.catch(() => {});
  return done;
}

/** Runs the script once, on a thread of its own, and answers the message that it sends. */
export function onOwnThread<Result>(script: URL, workerData: unknown): Promise<Result> {
  return new Promise((resolve, reject) => {
    const thread = new Worker(script, { workerData });
    thread.once("message", resolve);
    thread.once("error", reject);
    thread.once("exit", () => reject(new Error("the thread ended without an answer")));
  });
}
