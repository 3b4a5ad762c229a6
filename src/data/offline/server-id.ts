// Tells a screen the server's id of a record that was made on this device, as soon as this tab or another one has sent
// it.
import type { Id } from "../records/session.ts";
import { isPendingId } from "./read-policy.ts";
import { workingScope } from "./scope.ts";
import { subscribeSync } from "./sync-status.ts";
import { toServerIds } from "./writes/id-map.ts";

const firstIds = new Map<Id, Id>();

/** Stays the same when a record gets its server's id while a screen watches for that, so it is a React key for it. */
export const firstIdOf = (id: Id): Id => firstIds.get(id) ?? id;

/** Calls `tell` once, when the id is known. The returned function cancels that. */
export function watchServerId(pendingId: Id, tell: (serverId: Id) => void): () => void {
  let isWanted = true;
  const stop = () => {
    isWanted = false;
    unsubscribe();
  };
  const look = async () => {
    const [id] = await toServerIds(workingScope(), [pendingId]);
    if (!isWanted || isPendingId(id)) return;
    stop();
    firstIds.set(id, pendingId);
    tell(id);
  };
  // the number of waiting writes changes when one is sent, here or in another tab
  const unsubscribe = subscribeSync(() => void look());
  void look();
  return stop;
}
