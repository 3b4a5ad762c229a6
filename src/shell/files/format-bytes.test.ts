/*
 * Checks the units and their rounding: 1.5 MB keeps a decimal below ten, 15 MB has none.
 */
import { expect, test } from "vitest";
import { formatBytes } from "./format-bytes.ts";

test.each([
  [0, "0 B"],
  [1023, "1023 B"],
  [1536, "2 KB"],
  [1572864, "1.5 MB"],
  [15728640, "15 MB"],
  [5368709120, "5.0 GB"],
  [1099511627776, "1.00 TB"],
])("%i bytes are %s", (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});
