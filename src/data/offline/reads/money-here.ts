// The payments and charges that wait on this device. The copies of ledgers and invoices hold only what the clinic has, so
// every read of them gets what waits anew: a refused write leaves the sums by itself, and what colleagues have taken and
// billed stays in.
import { isSame } from "../../is-same.ts";
import type { MxItem, Payment } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { queueList, queueListAll } from "../device/stored-queue.ts";
import { isPendingId, LEDGER_GROUP, PATIENT_READS } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { learnServerIds, readIdMap, toServerIds } from "../writes/id-map.ts";
import { type Charge, chargesIn, idsOfLost, itemsOf } from "../writes/policy/charges.ts";
import { paymentsIn } from "../writes/policy/payments.ts";

export type Money = {
  /** Newest first, as the clinic lists them. */
  payments: Payment[];
  /** Oldest first. */
  charges: Charge[];
};

export async function moneyHere(scope: OfflineScope): Promise<Money> {
  const writes = (await queueList(scope)).map(({ write }) => write);
  const money = { payments: paymentsIn(writes, scope.userId), charges: chargesIn(writes) };
  const [known] = await toServerIds(scope, [money]);
  return known;
}

/**
 * Asks the clinic, or else the device's copy, and shows the answer with what waits. When something was made, sent or
 * refused meanwhile, nobody knows whether the answer includes it: then this asks again.
 */
export async function withMoney<Told, Shown>(
  scope: OfflineScope,
  ask: () => Promise<Told>,
  show: (told: Told, waiting: Money) => Shown,
): Promise<{ told: Told; shown: Shown }> {
  for (;;) {
    const before = await moneyHere(scope);
    const told = await ask();
    const shown = show(told, await moneyHere(scope));
    if (isSame(shown, show(told, before))) return { told, shown };
  }
}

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
