/*
 * Pins the text that costs in thousands and sums in whole dinars become: shortened by rounding,
 * written out in full, or shortened only where nothing is lost. The cases sit where rounding, the
 * sign or the unit tips over.
 */
import { expect, test } from "vitest";
import { fmtExactMoney, fmtIqd, fmtMoney, fmtMoneyIqd, fmtQty, num } from "./money.ts";

// The unit is chosen after the first rounding, so 999.96 becomes 1000 and reads 1M. It is not
// chosen again after the division: 999,960 / 1000 = 999.96 reads 1,000M.
test.each([
  [0, "0 IQD"],
  ["soon", "0 IQD"],
  [250, "250K IQD"],
  [12.345, "12.3K IQD"],
  [-1.25, "-1.2K IQD"],
  [-0.04, "0 IQD"],
  [999.96, "1M IQD"],
  [1500, "1.5M IQD"],
  [999_960, "1,000M IQD"],
  [2_500_000, "2.5B IQD"],
])("%s thousand dinars read %s", (thousands, text) => {
  expect(fmtMoney("en", thousands)).toBe(text);
});

test("Arabic has its own digits, separators and words", () => {
  expect(["0", 250, 1500, 2_500_000].map((thousands) => fmtMoney("ar", thousands))).toEqual([
    "٠ د.ع",
    "٢٥٠ ألف د.ع",
    "١٫٥ مليون د.ع",
    "٢٫٥ مليار د.ع",
  ]);
  expect([fmtQty(1234.5, true), fmtQty(1234.5, false)]).toEqual(["١٬٢٣٤٫٥", "1,234.5"]);
  expect([num("ar", "A-109"), num("en", 109)]).toEqual(["A-١٠٩", "109"]);
});

test.each([
  [25_000, false, "25,000 IQD"],
  [25_000, true, "٢٥٬٠٠٠ د.ع"],
  ["1234.5", false, "1,235 IQD"],
  [-0.4, false, "0 IQD"],
  ["soon", false, "0 IQD"],
])("%s whole dinars, with Arabic %s, are written out as %s", (dinars, isAr, text) => {
  expect(fmtIqd(dinars, isAr)).toBe(text);
});

test("whole dinars are shown in thousands", () => {
  expect([25_000, undefined].map((dinars) => fmtMoneyIqd("en", dinars))).toEqual(["25K IQD", "0 IQD"]);
});

test("a sum to collect is short only where that is exact", () => {
  // 750 dinars leave 50 when divided by 100, so they are written out; 0.1 + 0.2 must first round
  // to 300 dinars.
  const sums = [0, 57.5, 0.75, 999.96, 1200, 1250, 2000, 2_500_000, 2_510_000, -1250, 0.1 + 0.2];
  expect(sums.map((thousands) => fmtExactMoney("en", thousands))).toEqual([
    ...["0 IQD", "57.5K IQD", "750 IQD", "999,960 IQD", "1.2M IQD", "1,250,000 IQD", "2M IQD"],
    ...["2.5B IQD", "2,510,000,000 IQD", "-1,250,000 IQD", "0.3K IQD"],
  ]);
  expect(fmtExactMoney("ar", 1250)).toBe("١٬٢٥٠٬٠٠٠ د.ع");
});
