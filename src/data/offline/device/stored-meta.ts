// Small values of a scope beside its copies and its waiting writes.
import type { OfflineScope } from "../scope.ts";
import { openEnvelope, sealEnvelope } from "./envelope.ts";
import { contextOf, type MetaRecord } from "./schema.ts";
import { inStore } from "./scoped-store.ts";

/**
 * The name `k` is the plain key of the row, and only the value is sealed. `k` is also the context
 * for opening, which must match the one used for sealing.
 */
export function metaGet(scope: OfflineScope, k: string): Promise<unknown> {
  return inStore<unknown>(scope, null, async (store) => {
    const row: MetaRecord | undefined = await store.read("meta", (meta) => meta.get(k));
    return openEnvelope(store.key, contextOf.meta({ k }), row?.env);
  });
}

export function metaPut(scope: OfflineScope, k: string, value: unknown): Promise<void> {
  return inStore(scope, undefined, async (store) => {
    // Sealed before the write begins, as a transaction wouldn't stay open during the encryption.
    // `put` then replaces an earlier value of the same name.
    const env = await sealEnvelope(store.key, contextOf.meta({ k }), value);
    await store.write(["meta"], (tx) => void tx.objectStore("meta").put({ k, env } satisfies MetaRecord));
  });
}
