// Makes documents beside the server's one thread, so that nobody else waits meanwhile. The thread stays, because the
// packages that it needs take longer to load than an invoice takes to make.
import { once } from "node:events";
import { Worker } from "node:worker_threads";
import type { DocumentTask } from "./document-thread.ts";

let thread: Worker | null = null;
let last: Promise<unknown> = Promise.resolve();

/** One after another, so that several don't fill the memory. */
export function makeDocument(task: DocumentTask): Promise<Uint8Array<ArrayBuffer>> {
  const made = last.then(() => makeBeside(task));
  last = made.catch(() => {});
  return made;
}

async function makeBeside(task: DocumentTask): Promise<Uint8Array<ArrayBuffer>> {
  thread ??= startThread();
  thread.postMessage(task);
  const [bytes] = await once(thread, "message");
  return bytes;
}

/** A document that fails ends its thread. */
function startThread(): Worker {
  const started = new Worker(new URL("./document-thread.ts", import.meta.url));
  started.on("error", () => {
    thread = null;
  });
  // It must not keep a platform that was closed from ending.
  started.unref();
  return started;
}
