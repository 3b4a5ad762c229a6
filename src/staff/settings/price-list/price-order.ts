// The order of the price list, and how it is changed. Each item has its own `sortOrder`.
import type { BillableItem } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";

/** Somebody moved the item past its neighbour. It can be done again without moving the item further. */
export type Move = { id: Id; neighbour: Id; by: 1 | -1 };

/** The items that can be charged, in their order and with these moves. */
export const inOrder = (items: BillableItem[], moves: readonly Move[] = []): BillableItem[] =>
  moves.reduce(
    movePast,
    items.filter(({ archivedAt }) => !archivedAt).sort((one, other) => one.sortOrder - other.sortOrder),
  );

function movePast(items: BillableItem[], { id, neighbour, by }: Move): BillableItem[] {
  const [from, past] = [id, neighbour].map((wanted) => items.findIndex((item) => item.id === wanted)) as [
    number,
    number,
  ];
  const item = items[from];
  if (!item || past < 0 || Math.sign(from - past) === by) return items;
  return items.toSpliced(from, 1).toSpliced(past, 0, item);
}

/**
 * The items that need another `sortOrder` to stand in this order. They exchange the ones they have. Where an exchange was
 * interrupted two items have the same one, and those behind them move on.
 */
export function placed(items: BillableItem[]): BillableItem[] {
  const places = items.map(({ sortOrder }) => sortOrder).sort((one, other) => one - other);
  let last = Number.NEGATIVE_INFINITY;
  return items.flatMap((item, index) => {
    last = Math.max(places[index] as number, last + 1);
    return last === item.sortOrder ? [] : [{ ...item, sortOrder: last }];
  });
}
