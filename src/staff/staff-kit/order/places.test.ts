/*
 * Checks the two steps of a reorder together: `inOrder` applies the moves to the sorted items,
 * then `placed` answers only the items whose number must change. Items and results are written as
 * short strings.
 */
import { expect, test } from "vitest";
import { inOrder, type Move, type Placed, placed } from "./places.ts";

/** "A1 B2" are two items with their places. */
const list = (text: string): Placed[] =>
  text.split(" ").map((item) => ({ id: item.charAt(0), sortOrder: Number(item.slice(1)) }));
const told = (items: Placed[]) => items.map(({ id, sortOrder }) => `${id}${sortOrder}`).join(" ");

const up: Move = { id: "B", neighbour: "A", by: -1 };
const down: Move = { id: "B", neighbour: "C", by: 1 };

// In the half-stored case the places 1, 1, 2 become 1, 2, 3, so B keeps 1 while A and C change.
test.each([
  ["up", "A1 B2 C4", [up], "B2 A1 C4", "B1 A2"],
  ["down", "A1 B2 C4", [down], "A1 C4 B2", "C2 B4"],
  ["up and down again", "A1 B2 C4", [up, { ...up, by: 1 } as const], "A1 B2 C4", ""],
  ["up again after the answer was lost", "B1 A2 C4", [up], "B1 A2 C4", ""],
  ["up again after only half of it was stored", "A1 B1 C2", [up], "B1 A1 C2", "A2 C3"],
  ["past an item that is archived by now", "B2 C4", [up], "B2 C4", ""],
])("moved %s", (_, items, moves, order, changed) => {
  const ordered = inOrder(list(items), moves);
  expect(told(ordered)).toBe(order);
  expect(told(placed(ordered))).toBe(changed);
});
