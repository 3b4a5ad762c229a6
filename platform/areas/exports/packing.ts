// Packs exports beside the server's one thread, so that nobody waits while gigabytes are read, compressed and sealed.
import { besideServer } from "../../core/beside.ts";
import type { Platform } from "../../core/platform.ts";
import { type Member, type Order, pack } from "./pack.ts";
import type { PackingTask } from "./pack-thread.ts";

/** By job. A client that got no answer asks again, and then waits for the same files. */
const running = new Map<string, Promise<Member[]>>();

const packBeside = besideServer<PackingTask, Member[]>(new URL("./pack-thread.ts", import.meta.url));

export const isBeingPacked = (jobId: string): boolean => running.has(jobId);

export function packOnce(platform: Platform, order: Order): Promise<Member[]> {
  const { id } = order.job;
  const before = running.get(id);
  if (before) return before;
  const packing = start(platform, order).finally(() => running.delete(id));
  running.set(id, packing);
  return packing;
}

async function start(platform: Platform, order: Order): Promise<Member[]> {
  const { dataFolder } = platform.settings;
  // Another thread can't reach what is only in this one's memory.
  if (!dataFolder) return pack(platform, order);
  return packBeside({ dataFolder, now: platform.clock.now(), order });
}
