import { PENDING_PREFIX } from "../../read-policy.ts";

/** The id of a record made on this device, until the server gives it its own. */
export function newPendingId(): string {
  return PENDING_PREFIX + (crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`);
}
