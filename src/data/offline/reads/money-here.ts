// The payments and charges that wait on this device. The copies of ledgers and invoices hold only what the clinic has, so
// every read of them gets what waits anew: a refused write leaves the sums by itself, and what colleagues have taken and
// billed stays in.
import { isSame } from "../../is-same.ts";
import type { Payment } from "../../records/billing.ts";
import { queueList } from "../device/stored-queue.ts";
import type { OfflineScope } from "../scope.ts";
import { toServerIds } from "../writes/id-map.ts";
import { type Charge, chargesIn } from "../writes/policy/charges.ts";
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
