import type { Invoice, MxItem } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { cachePatch } from "../../device/stored-cache.ts";
import type { QueuedWrite } from "../../queued-write.ts";
import { INVOICES_GROUP } from "../../read-policy.ts";
import { toServerIds } from "../id-map.ts";
import {
  type AddArgs,
  type Charge,
  changesIn,
  chargesIn,
  invoicesWith,
  itemOf,
  itemsOf,
  ledgerWith,
  type UpdateArgs,
} from "./charges.ts";
import { changeAll, findInCopies } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type RemoveArgs = [itemId: Id];

type Scope = WriteContext["scope"];

/** An item does not name its patient, so every ledger on the device is searched. */
const changeLedgers = (scope: Scope, charges: Charge[]) =>
  changeAll(scope, "getMx", (ledger) => ledgerWith(ledger, charges));

/** Invoices are made of the ledger. Their copies hold only what the clinic has. */
async function changeInvoices(scope: Scope, charges: Charge[]): Promise<void> {
  const change = (copy: unknown) => invoicesWith(copy as Invoice[], charges);
  if (charges.length > 0) await cachePatch(scope, INVOICES_GROUP, () => true, change, true);
}

/** To be called when the clinic has taken these writes. Those that are not about a ledger change nothing. */
export const keepCharges = async (scope: Scope, writes: QueuedWrite[]): Promise<void> =>
  changeInvoices(scope, await toServerIds(scope, chargesIn(writes)));

/** To be called when the clinic has refused a write: the item was not added, or is no longer there to be changed. */
export async function dropRefused(scope: Scope, write: QueuedWrite, status: number | null): Promise<void> {
  const refused = await toServerIds(scope, chargesIn([write]));
  const gone = refused.filter(({ added }) => added || status === 404).map(({ id }) => ({ id }));
  if (gone.length === 0) return;
  await changeLedgers(scope, gone);
  await changeInvoices(scope, gone);
}

/** To be called when a refused write waits once more. */
export async function showAgain(scope: Scope, write: QueuedWrite): Promise<void> {
  const charges = await toServerIds(scope, chargesIn([write]));
  if (charges.length > 0) await changeLedgers(scope, charges);
}

export const addMxItem = {
  newRecordAt: 2,

  label: ([, , fields]: AddArgs) => `Mx · ${text(fields?.name).slice(0, 60)}`,

  async prepare(args: AddArgs, { scope, newId }: WriteContext) {
    const added = itemOf(args, newId);
    return { result: added, change: () => changeLedgers(scope, [{ id: newId, added }]) };
  },

  listedIn: ["getMx"] as const,
  realIdOf: (item: MxItem | null) => item?.id ?? null,
};

export const updateMxItem = {
  changesAt: 1,

  label: ([itemId, fields]: UpdateArgs) =>
    `Mx edit · ${text(fields?.name).slice(0, 60) || text(itemId).slice(0, 12)}`,

  async prepare([id, fields]: UpdateArgs, { scope }: WriteContext) {
    const changes = changesIn(fields);
    const kept = await findInCopies(scope, "getMx", (ledger) =>
      itemsOf(ledger).find((item) => item.id === id),
    );
    return {
      result: { ...(kept ?? itemOf(["", "procedure"], id)), ...changes },
      change: () => changeLedgers(scope, [{ id, changes }]),
    };
  },
};

export const removeMxItem = {
  isRemoval: true,

  label: ([itemId]: RemoveArgs) => `Mx remove · ${text(itemId).slice(0, 12)}`,

  async prepare([id]: RemoveArgs, { scope }: WriteContext) {
    return { result: undefined, change: () => changeLedgers(scope, [{ id }]) };
  },
};
