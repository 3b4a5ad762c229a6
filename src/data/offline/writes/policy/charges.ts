// What was changed in the ledgers on this device, and how ledgers and invoices look with it. Both are shown with these
// functions, so their sums agree.
import type { MxByVisit, MxFields } from "../../../api/clinic/chart.ts";
import { type Invoice, MX_KINDS, type MxItem } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { inDinars } from "../../../tables/money.ts";
import { settle } from "../../../tables/settlement.ts";
import type { QueuedWrite } from "../../queued-write.ts";
import { listOf, number, text } from "./values.ts";

export type AddArgs = [visitId: Id, kind: MxItem["kind"], fields?: MxFields & Pick<MxItem, "clientRef">];
export type UpdateArgs = [itemId: Id, fields?: MxFields];

/** An item that was added or changed or, when it has neither of the two, removed. */
export type Charge = { id: Id; added?: MxItem; changes?: MxFields };

/** Writes that are not about a ledger give none. */
export function chargesIn(writes: QueuedWrite[]): Charge[] {
  return writes.flatMap(({ op, args, pendingId = "" }): Charge[] => {
    if (op === "addMxItem") return [{ id: pendingId, added: itemOf(args as AddArgs, pendingId) }];
    const [id, fields] = args as UpdateArgs;
    if (op === "updateMxItem") return [{ id, changes: changesIn(fields) }];
    return op === "removeMxItem" ? [{ id }] : [];
  });
}

export const itemOf = ([visitId, kind, fields]: AddArgs, id: Id): MxItem => ({
  id,
  visitId: text(visitId),
  kind: MX_KINDS.find((known) => known === kind) ?? "procedure",
  name: text(fields?.name),
  cost: number(fields?.cost),
  clientRef: fields?.clientRef,
});

export const changesIn = ({ name, cost }: MxFields = {}): MxFields => ({
  ...(name !== undefined && { name }),
  ...(cost !== undefined && { cost }),
});

/** The same list when no charge is about it. `isOfList`: an added item belongs into it. */
function withCharges(items: MxItem[], charges: Charge[], isOfList: (item: MxItem) => boolean): MxItem[] {
  const idInList = idsOfLost(items, charges);
  return charges.reduce((now, { id, added, changes }) => {
    const known = now.find((item) => item.id === (idInList.get(id) ?? id));
    if (added) return known || !isOfList(added) ? now : now.concat(added);
    if (!known) return now;
    return changes
      ? now.map((item) => (item === known ? { ...item, ...changes } : item))
      : now.filter((item) => item !== known);
  }, items);
}

/**
 * When the answer to an addition was lost, the clinic has the item, but this device doesn't know its id. Returns the ids
 * of such items by pending id.
 */
function idsOfLost(items: MxItem[], charges: Charge[]): Map<Id, Id> {
  const byReference = new Map(items.flatMap(({ id, clientRef }) => (clientRef ? [[clientRef, id]] : [])));
  return new Map(
    charges.flatMap(({ id, added }) => {
      const known = byReference.get(added?.clientRef ?? "");
      return known ? [[id, known]] : [];
    }),
  );
}

/** The same ledger when no charge is about it. */
export function ledgerWith<Ledger>(ledger: Ledger, charges: Charge[]): Ledger {
  const changed = Object.entries((ledger ?? {}) as MxByVisit).flatMap(([visitId, visit]) => {
    const listWith = (items: MxItem[], kind: MxItem["kind"]) =>
      withCharges(listOf(items), charges, (item) => item.visitId === visitId && item.kind === kind);
    const procedures = listWith(visit.procedures, "procedure");
    const drugs = listWith(visit.drugs, "drug");
    const isUnchanged = procedures === visit.procedures && drugs === visit.drugs;
    return isUnchanged ? [] : [[visitId, { procedures, drugs }]];
  });
  return changed.length > 0 ? { ...ledger, ...Object.fromEntries(changed) } : ledger;
}

/** The same list when no charge is about it. */
export function invoicesWith(invoices: Invoice[], charges: Charge[]): Invoice[] {
  const changed = invoices.map((invoice) => invoiceWith(invoice, charges));
  return changed.some((invoice, place) => invoice !== invoices[place]) ? changed : invoices;
}

function invoiceWith(invoice: Invoice, charges: Charge[]): Invoice {
  const items = itemsOfInvoice(invoice);
  const changed = withCharges(items, charges, ({ visitId }) => visitId === invoice.visitId);
  if (changed === items) return invoice;
  const lines = changed.map(({ visitId, cost, ...line }) => ({ ...line, costIqd: inDinars(cost) }));
  const total = lines.reduce((sum, { costIqd }) => sum + costIqd, 0);
  const { totalIqd, remainingIqd } = settle(total, invoice.paidIqd);
  return { ...invoice, lines, lineCount: lines.length, totalIqd, remainingIqd };
}

export const itemsOf = (ledger: unknown): MxItem[] =>
  Object.values((ledger ?? {}) as MxByVisit).flatMap(({ procedures, drugs }) => [
    ...listOf<MxItem>(procedures),
    ...listOf<MxItem>(drugs),
  ]);

export const itemsOfInvoice = ({ visitId, lines }: Invoice): MxItem[] =>
  listOf<Invoice["lines"][number]>(lines).map(({ costIqd, ...line }) => ({
    ...line,
    visitId,
    cost: costIqd / 1000,
  }));
