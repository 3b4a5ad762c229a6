import { workingScope } from "../scope.ts";
import { getSyncSnapshot, likelyOnline } from "../sync-status.ts";
import { sendOlderFirst } from "../writes/drain.ts";
import { toServerIds } from "../writes/id-map.ts";

/**
 * To be called before a request that does not go through the queue. Sends what waits first, if that works now, so that
 * the answer includes it. Returns the arguments with the server's ids.
 */
export async function catchUp<Args extends unknown[]>(args: Args): Promise<Args> {
  const scope = workingScope();
  if (scope && likelyOnline() && getSyncSnapshot().queued > 0) await sendOlderFirst(scope);
  return toServerIds(scope, args);
}
