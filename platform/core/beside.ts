// Long work on a thread beside the server's one, so that nobody else waits for it.
import { Worker } from "node:worker_threads";

/**
 * The module does one task, its `workerData`, and posts the result. One task follows another, so that several don't fill
 * the memory.
 */
export function besideServer<Task, Result>(module: URL): (task: Task) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(() => runThread<Result>(module, task));
    last = result.catch(() => {});
    return result;
  };
}

const runThread = <Result>(module: URL, workerData: unknown): Promise<Result> =>
  new Promise((resolve, reject) => {
    const thread = new Worker(module, { workerData });
    thread.once("message", resolve);
    thread.once("error", reject);
    thread.once("exit", () => reject(new Error("the thread ended without an answer")));
  });
