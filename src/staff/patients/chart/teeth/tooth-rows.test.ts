/*
 * Pins the widths at which an arch breaks into more rows, and which tooth of a primary and
 * permanent pair stands in their shared place.
 */
import { expect, test } from "vitest";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { toothInSlot, toothRows } from "./tooth-rows.ts";

// Widths lie on both sides of a break: 704 / 16 is exactly 44 px and fits, 703 falls to halves. A
// primary quarter is 10 / 4 rounded up, so 219 px leaves rows of 3, 3, 3 and 1.
test.each([
  ["permanent", 0, [16, 16]],
  ["permanent", 704, [16, 16]],
  ["permanent", 703, [8, 8, 8, 8]],
  ["mixed", 352, [8, 8, 8, 8]],
  ["mixed", 351, [4, 4, 4, 4, 4, 4, 4, 4]],
  ["primary", 440, [10, 10]],
  ["primary", 439, [5, 5, 5, 5]],
  ["primary", 219, [3, 3, 3, 1, 3, 3, 3, 1]],
] as const)("%s teeth on %i px stand in rows of %j", (dentition, width, lengths) => {
  const rows = toothRows(dentition, width);
  expect(rows.map(({ length }) => length)).toEqual(lengths);
  // An absent tooth becomes "-", because includes("") would be true and count an empty row as
  // upper.
  const isUpper = (tooth: string | undefined) => "1256".includes(tooth?.[0] ?? "-");
  expect(rows.map(([first]) => isUpper(first))).toEqual(lengths.map((_, row) => row < lengths.length / 2));
});

const marked = (...teeth: string[]) => new Map(teeth.map((tooth) => [tooth, { tooth } as ToothRecord]));

test.each([
  ["nothing is charted", marked(), {}, "14"],
  ["the primary tooth is charted", marked("54"), {}, "54"],
  ["both are charted", marked("14", "54"), {}, "14"],
  ["both are charted, and somebody chose the primary one", marked("14", "54"), { "14": "primary" }, "54"],
  [
    "only the primary one is charted, and somebody chose the other",
    marked("54"),
    { "14": "permanent" },
    "14",
  ],
] as const)(
  "while teeth change, the place of 14 shows the right tooth when %s",
  (_, marks, chosen, tooth) => {
    expect(toothInSlot("14", "mixed", marks, chosen)).toBe(tooth);
    expect(toothInSlot("14", "permanent", marks, chosen)).toBe("14");
    // 16 has no primary counterpart, so neither marks nor a choice for 14 can change it.
    expect(toothInSlot("16", "mixed", marks, chosen)).toBe("16");
  },
);
