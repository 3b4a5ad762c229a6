// What a traced page notes about each read: where its answer comes from, and why.
import { lastMutationMs } from "../../requests/api-fetch.ts";
import { idbSupported } from "../device/indexed-db.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { READ_POLICY } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { likelyOnline } from "../sync-status.ts";
import { isTracing, traceRead } from "./revalidation.ts";
import type { Place } from "./waiting-here.ts";

/** For a read that is not kept on this device. */
export const traceUnkept = (name: string) =>
  traceRead({ ev: "read", name, branch: "no-policy", policy: name in READ_POLICY, idb: idbSupported() });

/** Looks for the copy, for the trace alone, even when the read itself does not need it. */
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
