import { expect, test } from "vitest";
import { recoveryKeyText } from "./recovery-key.ts";

test.each([
  [
    "the bytes 0 to 31",
    Uint8Array.from({ length: 32 }, (_, index) => index),
    "000G-40R4-0M30-E209-185G-R38E-1W81-24GK-2GAH-C5RR-34D1-P70X-3RFG-D97A",
  ],
  ["all ones", new Uint8Array(32).fill(255), `${"ZZZZ-".repeat(12)}ZZZG-KBSE`],
])("the recovery key of %s", (_, material, text) => {
  expect(recoveryKeyText(material)).toBe(text);
});
