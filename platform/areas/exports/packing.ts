// Packs exports beside the server's one thread, so that nobody waits while gigabytes are read, compressed and sealed.
import { Worker } from "node:worker_threads";
import type { Platform } from "../../core/platform.ts";
import { type Member, type Order, pack } from "./pack.ts";
import type { PackingTask } from "./pack-thread.ts";

/** By job. A client that got no answer asks again, and then waits for the same files. */
const running = new Map<string, Promise<Member[]>>();
/** One export after another, so that several don't fill the memory. */
let last: Promise<unknown> = Promise.resolve();

export const isBeingPacked = (jobId: string): boolean => running.has(jobId);

export function packOnce(platform: Platform, order: Order): Promise<Member[]> {
  const { id } = order.job;
  const before = running.get(id);
  if (before) return before;
  const packing = last.then(() => packBeside(platform, order)).finally(() => running.delete(id));
  running.set(id, packing);
  last = packing.catch(() => {});
  return packing;
}

function packBeside(platform: Platform, order: Order): Member[] | Promise<Member[]> {
  const { dataFolder } = platform.settings;
  // Another thread can't reach what is only in this one's memory.
  if (!dataFolder) return pack(platform, order);
  const workerData: PackingTask = { dataFolder, now: platform.clock.now(), order };
  return new Promise((resolve, reject) => {
    const thread = new Worker(new URL("./pack-thread.ts", import.meta.url), { workerData });
    thread.once("message", resolve);
    thread.once("error", reject);
    thread.once("exit", () => reject(new Error("the thread ended without an answer")));
  });
}
