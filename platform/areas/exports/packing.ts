// Packs each export once, however often somebody asks for it meanwhile.
import type { Platform } from "../../core/platform.ts";
import { inTurn, onOwnThread } from "./own-thread.ts";
import { type Member, type Order, pack } from "./pack.ts";
import type { PackingTask } from "./pack-thread.ts";

export type Packed = { members: Member[]; sealingKey: Order["sealingKey"] };

/** By job. A client that got no answer asks again, and then waits for the same files. */
const running = new Map<string, Promise<Packed>>();

export const isBeingPacked = (jobId: string): boolean => running.has(jobId);

export function packOnce(platform: Platform, order: Order): Promise<Packed> {
  const { job, sealingKey } = order;
  const { id } = job;
  const before = running.get(id);
  if (before) return before;
  const packing = inTurn(() => packBeside(platform, order))
    .then((members) => ({ members, sealingKey }))
    .finally(() => running.delete(id));
  running.set(id, packing);
  return packing;
}

function packBeside(platform: Platform, order: Order): Member[] | Promise<Member[]> {
  const { dataFolder } = platform.settings;
  // Another thread can't reach what is only in this one's memory.
  if (!dataFolder) return pack(platform, order);
  const task: PackingTask = { dataFolder, now: platform.clock.now(), order };
  return onOwnThread(new URL("./pack-thread.ts", import.meta.url), task);
}
