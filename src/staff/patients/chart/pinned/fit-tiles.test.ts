/*
 * Checks `fitTiles` around the widths where its answer turns. Two columns need 200 + 10 + 200 =
 * 410, so four tiles fill two rows there, while a fifth costs a column for the button.
 */
import { expect, test } from "vitest";
import { fitTiles } from "./fit-tiles.ts";

test.each([
  ["a phone has one row, and room for the button beside its tile", 354, 3, 1, { columns: 1, shown: 1 }],
  ["a single tile always shows", 120, 1, 1, { columns: 1, shown: 1 }],
  ["few tiles share the row", 1100, 3, 2, { columns: 3, shown: 3 }],
  ["as many as fit exactly need no button", 410, 4, 2, { columns: 2, shown: 4 }],
  ["with one more, the button takes its room from a column", 410, 5, 2, { columns: 1, shown: 2 }],
  ["with one more, the button fits beside the columns", 470, 5, 2, { columns: 2, shown: 4 }],
])("%s", (_, width, count, rows, fit) => {
  expect(fitTiles(width, count, rows)).toEqual(fit);
});
