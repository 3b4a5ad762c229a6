/*
 * Looks through this device's queue for approvals, declines or arrivals that have no answer yet,
 * and gives the bookings they are about.
 */
import type { Id } from "../../records/session.ts";
import { queueList } from "../device/stored-queue.ts";
import { workingScope } from "../scope.ts";
import { isAnswered } from "../writes/answered-writes.ts";
import type { LaneWrite } from "../writes/replay-lanes.ts";

const WRITES = {
  approval: ["booking:approve"],
  decline: ["booking:decline"],
  arrival: ["arrival:markArrived"],
} as const satisfies Record<string, LaneWrite[]>;

export type BookingWrite = keyof typeof WRITES;

/** The bookings of which this waits on this device. */
export async function waitingBookings(what: BookingWrite): Promise<Set<Id>> {
  const scope = workingScope();
  // Without a scope there is no queue to read, so nothing waits.
  if (!scope) return new Set();
  const names: readonly string[] = WRITES[what];
  const waiting = (await queueList(scope)).filter(
    (row) => names.includes(row.write.op) && !isAnswered(scope, row),
  );
  // These writes name their booking in the first argument. Two writes about one booking give one
  // entry.
  return new Set(waiting.map(({ write }) => write.args[0] as Id));
}
