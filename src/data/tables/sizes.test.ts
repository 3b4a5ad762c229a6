/*
 * Checks rounding and the change of unit at the borders of each size label.
 */
import { expect, test } from "vitest";
import { fmtBytes, formatBytes, gbLabel } from "./sizes.ts";

test.each([
  [undefined, "0 KB"],
  [511, "0 KB"],
  [512, "1 KB"],
  [1536, "2 KB"],
  [2 ** 20, "1.0 MB"],
  [5 * 2 ** 30, "5.0 GB"],
  [1.25 * 2 ** 40, "1.25 TB"],
])("%s bytes are %s", (bytes, text) => {
  expect(fmtBytes(bytes)).toBe(text);
});

test("a plan's size", () => {
  // 1000 divides evenly and gets no decimal; 1999 becomes 1.999, which one decimal rounds to
  // "2.0".
  expect([250, 1000, 1500, 1999].map(gbLabel)).toEqual(["250 GB", "1 TB", "1.5 TB", "2.0 TB"]);
});

test.each([
  [0, "0 B"],
  [1023, "1023 B"],
  [1536, "2 KB"],
  [1572864, "1.5 MB"],
  [15728640, "15 MB"],
  [5368709120, "5.0 GB"],
  [1099511627776, "1.00 TB"],
])("a file of %i bytes has %s", (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});
