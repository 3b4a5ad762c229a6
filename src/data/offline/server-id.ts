// Tells a screen under which id the server knows a record that was made on this device. This tab may have sent it, or
// another one, or it has still to be sent.
import type { Id } from "../records/session.ts";
import { isPendingId } from "./read-policy.ts";
import { workingScope } from "./scope.ts";
import { subscribeSync } from "./sync-status.ts";
import { toServerIds } from "./writes/id-map.ts";

/** `tell` is called once, when the id is known. Nobody is told any more after the function that this gives. */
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
    tell(id);
  };
  // whatever was sent, here or in another tab, shows in what waits
  const unsubscribe = subscribeSync(() => void look());
  void look();
  return stop;
}
