// When the server has given a record its id, the copies on this device get that id too. Otherwise a change that has to
// wait would not show on a record that was made here.
import { cacheGet, cachePatch, cachePut } from "../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey, PATIENT_READS } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { rewritePendingIds } from "./id-map.ts";
import { WRITE_POLICY } from "./write-policy.ts";

/** `ids`: the server's ids by pending id, of records that `op` has made. */
export async function renameInCopies(
  scope: OfflineScope,
  op: string,
  ids: ReadonlyMap<string, string>,
): Promise<void> {
  const groups = WRITE_POLICY[op]?.listedIn ?? [];
  const rename = (value: unknown) => rewritePendingIds(value, ids);
  for (const group of groups) await cachePatch(scope, group, () => true, rename);
  if (groups.includes("listPatients"))
    for (const [pendingId, id] of ids) await moveFile(scope, pendingId, id, ids);
}

/** Moves the copies of a patient's file to the keys with the server's id, under which screens will look for them. */
async function moveFile(
  scope: OfflineScope,
  pendingId: string,
  id: string,
  ids: ReadonlyMap<string, string>,
): Promise<void> {
  const rules = Object.entries({ ...PATIENT_READS, [INVOICES_GROUP]: invoicesKey });
  for (const [group, keyOf] of rules) {
    const copy = await cacheGet(scope, group, keyOf(pendingId));
    // a copy that is already there came from the server, and is newer
    if (!copy || (await cacheGet(scope, group, keyOf(id)))) continue;
    await cachePut(scope, group, keyOf(id), rewritePendingIds(copy.value, ids), copy.ts);
  }
}
