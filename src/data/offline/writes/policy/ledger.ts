// Charges that wait change no copy. Reads of ledgers and invoices add them, so one that is refused leaves the sums by
// itself.
import type { Invoice, MxItem } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { cacheList } from "../../device/stored-cache.ts";
import { INVOICES_GROUP, LEDGER_GROUP } from "../../read-policy.ts";
import { moneyHere } from "../../reads/money-here.ts";
import {
  type AddArgs,
  type Charge,
  changesIn,
  invoicesWith,
  itemOf,
  itemsOf,
  ledgerWith,
  type UpdateArgs,
} from "./charges.ts";
import { asTaken } from "./copies.ts";
import type { AnswerChange, WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

type RemoveArgs = [itemId: Id];

/**
 * What a charge changes once the clinic has taken it. An item does not name its patient, so it is looked for in all copies.
 */
const billed = ({ taken }: WriteContext, charge: Charge): AnswerChange[] => {
  if (!taken) return [];
  const everywhere = { meant: () => true };
  return [
    { ...everywhere, group: LEDGER_GROUP, change: (ledger) => ledgerWith(ledger, [charge]) },
    {
      ...everywhere,
      group: INVOICES_GROUP,
      change: (invoices) => invoicesWith(listOf<Invoice>(invoices), [charge]),
    },
  ];
};

export const addMxItem = {
  refAt: 2,

  label: ([, , fields]: AddArgs) => `Mx · ${text(fields?.name).slice(0, 60)}`,

  changes: (args: AddArgs, context: WriteContext) =>
    billed(context, { id: context.newId, added: asTaken(itemOf(args, context.newId), context) }),

  answer: (args: AddArgs, { newId }: WriteContext) => itemOf(args, newId),

  realIdOf: (item: MxItem | null) => item?.id ?? null,
};

export const updateMxItem = {
  refAt: 1,

  label: ([itemId, fields]: UpdateArgs) =>
    `Mx edit · ${text(fields?.name).slice(0, 60) || text(itemId).slice(0, 12)}`,

  changes: ([id, fields]: UpdateArgs, context: WriteContext) =>
    billed(context, { id, changes: changesIn(asTaken({ ...fields }, context)) }),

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

  changes: ([id]: RemoveArgs, context: WriteContext) => billed(context, { id }),

  answer: () => undefined,
};
