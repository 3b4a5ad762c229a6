import { ApiNetworkError } from "../../requests/api-fetch.ts";
import { checkPerson } from "../check-person.ts";
import { workingScope } from "../scope.ts";
import { getSyncSnapshot, isAnswering, likelyOnline } from "../sync-status.ts";
import { sendOlderFirst } from "../writes/drain.ts";
import { hasUnresolvedPending, toServerIds } from "../writes/id-map.ts";

/**
 * The request names a record that only this device has, so it was not sent: the server would answer that there is no such
 * record, which for a deletion counts as done. It fails like a request without an answer.
 */
export class OnlyHereError extends ApiNetworkError {
  constructor(what: string) {
    super(what, !likelyOnline(), new Error("the server does not know the record yet"));
  }
}

/**
 * To be called before a read that this device may answer too. Sends what waits first, if that works now, so that the
 * answer includes it. Returns the arguments with the server's ids, as far as they are known.
 */
export async function catchUp<Args extends unknown[]>(args: Args): Promise<Args> {
  const scope = workingScope();
  if (scope && isAnswering() && getSyncSnapshot().queued > 0) await sendOlderFirst(scope);
  return toServerIds(scope, args);
}

/** The same for a request that only the server can answer. Fails when it does not know one of the records. */
export async function catchUpFully<Args extends unknown[]>(what: string, args: Args): Promise<Args> {
  const check = checkPerson();
  const known = await catchUp(args);
  check(what);
  if (hasUnresolvedPending(known)) throw new OnlyHereError(what);
  return known;
}
