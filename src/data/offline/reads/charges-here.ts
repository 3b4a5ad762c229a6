import type { MxItem } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { cacheGetChanged } from "../device/stored-cache.ts";
import { queueList } from "../device/stored-queue.ts";
import { isPendingId, PATIENT_READS } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { learnServerIds, readIdMap, toServerIds } from "../writes/id-map.ts";
import { type Charge, chargesIn, idsOfLost, itemsOf, ledgerWith } from "../writes/policy/charges.ts";

export const LEDGER_GROUP = "getMx";

/** The charges that wait on this device, oldest first. */
export const chargesHere = async (scope: OfflineScope): Promise<Charge[]> =>
  toServerIds(scope, chargesIn((await queueList(scope)).map(({ write }) => write)));

/**
 * The clinic's ledger with the charges that wait here. `earlier`: those that waited when it was asked for. One of them may
 * have been sent since, too late for this answer.
 */
export async function withChargesHere(
  scope: OfflineScope,
  ledgerKey: string,
  told: unknown,
  earlier: Charge[],
): Promise<unknown> {
  const charges = [...earlier, ...(await chargesHere(scope))];
  return ledgerWith(told, await knowingLost(scope, ledgerKey, itemsOf(told), charges));
}

/** The same charges. Items that the clinic has, although its answer was lost, get their ids. */
export async function knowingLost(
  scope: OfflineScope,
  ledgerKey: string,
  told: MxItem[],
  charges: Charge[],
): Promise<Charge[]> {
  const known = await toServerIds(scope, charges);
  const unanswered = known.filter(({ id, added }) => added && isPendingId(id));
  const copy = unanswered.length > 0 && (await cacheGetChanged(scope, LEDGER_GROUP, ledgerKey));
  if (!copy) return known;
  const old = new Set([...itemsOf(copy.before).map(({ id }) => id), ...(await readIdMap(scope)).values()]);
  const lost = idsOfLost(unanswered, told, (id) => old.has(id));
  if (lost.length === 0) return known;
  await learnServerIds(scope, lost);
  return toServerIds(scope, known);
}

export const ledgerKeyOf = (patientId: Id): string => PATIENT_READS[LEDGER_GROUP](patientId);
