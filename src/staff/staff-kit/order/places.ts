// The order of a list in which each item has its own `sortOrder`, and how it is changed.
import type { Id } from "../../../data/records/session.ts";

export type Placed = { id: Id; sortOrder: number };

/** Somebody moved the item past its neighbour. It can be done again without moving the item further. */
export type Move = { id: Id; neighbour: Id; by: 1 | -1 };

/** The items in their order and with these moves. */
export const inOrder = <Item extends Placed>(items: readonly Item[], moves: readonly Move[] = []): Item[] =>
  moves.reduce<Item[]>(
    movePast,
    items.toSorted((one, other) => one.sortOrder - other.sortOrder),
  );

function movePast<Item extends Placed>(items: Item[], { id, neighbour, by }: Move): Item[] {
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
export function placed<Item extends Placed>(items: readonly Item[]): Item[] {
  const places = items.map(({ sortOrder }) => sortOrder).sort((one, other) => one - other);
  let last = Number.NEGATIVE_INFINITY;
  return items.flatMap((item, index) => {
    last = Math.max(places[index] as number, last + 1);
    return last === item.sortOrder ? [] : [{ ...item, sortOrder: last }];
  });
}
