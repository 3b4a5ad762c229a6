// Charges that wait change no copy. Reads of ledgers and invoices add them, so one that is refused leaves the sums by
// itself.
import type { Invoice, MxItem } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { cacheList, cachePatch } from "../../device/stored-cache.ts";
import type { QueuedWrite } from "../../queued-write.ts";
import { INVOICES_GROUP, LEDGER_GROUP } from "../../read-policy.ts";
import { moneyHere } from "../../reads/money-here.ts";
import { toServerIds } from "../id-map.ts";
import { oneAfterAnother } from "../in-turn.ts";
import {
  type AddArgs,
  changesIn,
  chargesIn,
  invoicesWith,
  itemOf,
  itemsOf,
  ledgerWith,
  type UpdateArgs,
} from "./charges.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type RemoveArgs = [itemId: Id];

/**
 * To be called when the clinic has taken these writes, in their order. Those that are not about a ledger change nothing.
 * An item does not name its patient, so all copies are searched.
 */
export async function keepCharges(scope: WriteContext["scope"], writes: QueuedWrite[]): Promise<void> {
  const charges = await toServerIds(scope, chargesIn(writes));
  if (charges.length === 0) return;
  const keep = (group: string, change: (copy: unknown) => unknown) =>
    cachePatch(scope, group, () => true, change);
  await oneAfterAnother(`${scope.db} charges`, async () => {
    await keep(LEDGER_GROUP, (ledger) => ledgerWith(ledger, charges));
    await keep(INVOICES_GROUP, (invoices) => invoicesWith(invoices as Invoice[], charges));
  });
}

export const addMxItem = {
  refAt: 2,

  label: ([, , fields]: AddArgs) => `Mx · ${text(fields?.name).slice(0, 60)}`,

  answer: (args: AddArgs, { newId }: WriteContext) => itemOf(args, newId),

  realIdOf: (item: MxItem | null) => item?.id ?? null,
};

export const updateMxItem = {
  refAt: 1,

  label: ([itemId, fields]: UpdateArgs) =>
    `Mx edit · ${text(fields?.name).slice(0, 60) || text(itemId).slice(0, 12)}`,

  async answer([id, fields]: UpdateArgs, { scope }: WriteContext) {
    const { charges } = await moneyHere(scope);
    // The clinic may have the item under an id of its own.
    const reference = charges.find((charge) => charge.id === id)?.added?.clientRef;
    const ledgers = await cacheList(scope, LEDGER_GROUP);
    const known = ledgers
      .flatMap(({ value }) => itemsOf(ledgerWith(value, charges)))
      .find((item) => item.id === id || (reference && item.clientRef === reference));
    return { ...(known ?? itemOf(["", "procedure"], id)), ...changesIn(fields) };
  },
};

export const removeMxItem = {
  isRemoval: true,

  label: ([itemId]: RemoveArgs) => `Mx remove · ${text(itemId).slice(0, 12)}`,

  answer: () => undefined,
};
