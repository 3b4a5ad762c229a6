// What a traced page notes of each read: from where it is answered, and why.
import { lastMutationMs } from "../../requests/api-fetch.ts";
import { idbSupported } from "../device/indexed-db.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { READ_POLICY } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { likelyOnline } from "../sync-status.ts";
import type { Place } from "./ask-server.ts";
import { isTracing, traceRead } from "./revalidation.ts";

/** The read has nothing to do with this device. */
export const traceUnkept = (name: string) =>
  traceRead({ ev: "read", name, branch: "no-policy", policy: name in READ_POLICY, idb: idbSupported() });

/** Looks for the copy also where the read itself has no need of it. */
export async function traceDecision(
  scope: OfflineScope | null,
  { group: name, key }: Place,
  served: "store" | "network",
  asked = { reader: false, consumer: false },
): Promise<void> {
  if (!isTracing()) return;
  if (!scope) return traceRead({ ev: "read", name, branch: "no-scope" });
  const copy = await cacheGet(scope, name, key);
  traceRead({
    ev: "read",
    name,
    key,
    hit: copy !== null,
    online: likelyOnline(),
    ...asked,
    age: copy ? Date.now() - copy.ts : -1,
    dirty: copy !== null && copy.ts <= lastMutationMs(),
    mutAgo: lastMutationMs() ? Date.now() - lastMutationMs() : -1,
    served,
  });
}
