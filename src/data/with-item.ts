import type { Id } from "./records/session.ts";

/** The list with this item in its place, or as the last one when it is new. */
export const withItem = <Item extends { id: Id }>(all: Item[], item: Item): Item[] =>
  all.some(({ id }) => id === item.id) ? all.map((one) => (one.id === item.id ? item : one)) : [...all, item];
