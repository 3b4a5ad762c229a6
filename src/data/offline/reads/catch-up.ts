import { workingScope } from "../scope.ts";
import { getSyncSnapshot, likelyOnline } from "../sync-status.ts";
import { sendOlderFirst } from "../writes/drain.ts";
import { toServerIds } from "../writes/id-map.ts";

/**
 * Before a request that does not go through the queue: what waits is sent first, as far as that works now, so that
 * the answer knows of it. Gives the arguments with the ids that the server knows.
 */
export async function catchUp<Args extends unknown[]>(args: Args): Promise<Args> {
  const scope = workingScope();
  if (scope && likelyOnline() && getSyncSnapshot().queued > 0) await sendOlderFirst(scope);
  return toServerIds(scope, args);
}
