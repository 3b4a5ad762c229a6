// After the server has given a record its id, the copies on this device know it by that id too. Without this a change
// that has to wait would not show on a record that was made here.

import { cacheGet, cachePatch, cachePut } from "../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey, READ_POLICY } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { rewritePendingIds } from "./id-map.ts";

const ADD_PATIENT = "patients:addPatient";

/** The copies that list the records which an operation makes, where later writes that may wait change them. */
const LISTED_IN: Readonly<Record<string, string | undefined>> = {
  [ADD_PATIENT]: "listPatients",
  addMxItem: "getMx",
};

export const isListed = (op: string) => LISTED_IN[op] !== undefined;

/** `ids`: the server's ids by pending id, of records that `op` has made. */
export async function renameInCopies(
  scope: OfflineScope,
  op: string,
  ids: ReadonlyMap<string, string>,
): Promise<void> {
  const group = LISTED_IN[op];
  if (!group) return;
  await cachePatch(
    scope,
    group,
    () => true,
    (value) => rewritePendingIds(value, ids),
  );
  if (op === ADD_PATIENT) for (const [pendingId, id] of ids) await moveFile(scope, pendingId, id, ids);
}

/** Everything that was kept of the patient gets the key under which it will be looked for. */
async function moveFile(
  scope: OfflineScope,
  pendingId: string,
  id: string,
  ids: ReadonlyMap<string, string>,
): Promise<void> {
  const rules = Object.entries({ ...READ_POLICY, [INVOICES_GROUP]: invoicesKey });
  for (const [group, keyOf] of rules) {
    const key = keyOf?.(id);
    const oldKey = keyOf?.(pendingId);
    if (!key || !oldKey || key === oldKey) continue;
    const copy = await cacheGet(scope, group, oldKey);
    // what the server has told since is newer
    if (!copy || (await cacheGet(scope, group, key))) continue;
    await cachePut(scope, group, key, rewritePendingIds(copy.value, ids), copy.ts);
  }
}
