/*
 * Collects the bookings in this device's queue that have an approval or a decline without an
 * answer yet, both kinds in one set.
 */
import type { Id } from "../../records/session.ts";
import { queueList } from "../device/stored-queue.ts";
import { workingScope } from "../scope.ts";
import { isAnswered } from "../writes/answered-writes.ts";
import type { LaneWrite } from "../writes/replay-lanes.ts";

const DECISIONS: readonly string[] = ["booking:approve", "booking:decline"] satisfies LaneWrite[];

/** The booking requests whose approval or refusal waits on this device. */
export async function waitingDecisions(): Promise<Set<Id>> {
  const scope = workingScope();
  if (!scope) return new Set();
  const rows = await queueList(scope);
  const waiting = rows.filter((row) => DECISIONS.includes(row.write.op) && !isAnswered(scope, row));
  // A booking with both kinds waiting counts once, by the id in the first argument.
  return new Set(waiting.map(({ write }) => write.args[0] as Id));
}
