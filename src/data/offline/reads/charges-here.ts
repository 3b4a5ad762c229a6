// The charges that wait on this device. The copies of ledgers and invoices hold only what the clinic has, so every read of
// them gets the charges anew.
import type { MxItem } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { queueList, queueListAll } from "../device/stored-queue.ts";
import { isPendingId, LEDGER_GROUP, PATIENT_READS } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { learnServerIds, readIdMap, toServerIds } from "../writes/id-map.ts";
import { type Charge, chargesIn, idsOfLost, itemsOf } from "../writes/policy/charges.ts";

/** Oldest first. */
export const chargesHere = async (scope: OfflineScope): Promise<Charge[]> =>
  toServerIds(scope, chargesIn((await queueList(scope)).map(({ write }) => write)));

/**
 * To be called with every answer of the clinic before the ledger's copy is replaced. An item may be there although the
 * answer to its addition was lost, or is still on its way. This device then learns the item's id.
 */
export async function learnLost(scope: OfflineScope, patientId: Id, told: MxItem[]): Promise<void> {
  const writes = ((await queueListAll(scope)) ?? []).map(({ write }) => write);
  const charges = await toServerIds(scope, chargesIn(writes));
  const unanswered = charges.filter(({ id, added }) => added && isPendingId(id));
  const copy = unanswered.length > 0 && (await cacheGet(scope, LEDGER_GROUP, PATIENT_READS.getMx(patientId)));
  if (!copy) return;
  const old = new Set([...itemsOf(copy.value).map(({ id }) => id), ...(await readIdMap(scope)).values()]);
  const lost = idsOfLost(unanswered, told, (id) => old.has(id));
  if (lost.length > 0) await learnServerIds(scope, lost);
}
