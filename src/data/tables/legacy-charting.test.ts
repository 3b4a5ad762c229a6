/*
 * Checks which old texts are picked from the stored forms, and their order.
 */
import { expect, test } from "vitest";
import { legacyChartingNotes } from "./legacy-charting.ts";

test("only the examination's old charting texts are left, by visit", () => {
  // Visit 10 is given before visit 2, and sorted as strings it would stay there. Only comparing
  // numbers puts 2 first.
  expect(
    legacyChartingNotes({
      "exam::v10": { charting: "16 crown" },
      "exam::v2": { charting: " 36 caries\n", intraOral: "Good hygiene" },
      exam: { charting: "46 missing" },
      "exam::v3": { charting: "  " },
      "exam::v4": { intraOral: "Good hygiene" },
      endo: { charting: "Not of the examination" },
    }),
  ).toEqual([
    { instKey: "exam", visitNo: null, text: "46 missing" },
    { instKey: "exam::v2", visitNo: 2, text: "36 caries" },
    { instKey: "exam::v10", visitNo: 10, text: "16 crown" },
  ]);
  expect(legacyChartingNotes(null)).toEqual([]);
});
