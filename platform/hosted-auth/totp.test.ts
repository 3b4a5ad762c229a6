/*
 * Checks the one-time codes against published examples, then how far a clock may be off.
 */
import { expect, test } from "vitest";
import { codeOfStep, stepAt, stepOfCode } from "./totp.ts";

const secret = "GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ"; // "12345678901234567890"

// The examples in RFC 6238 have eight digits; our codes are the last six.
test.each([
  [59, "94287082"],
  [1111111109, "07081804"],
  [1111111111, "14050471"],
  [1234567890, "89005924"],
  [2000000000, "69279037"],
  [20000000000, "65353130"],
])("the code at second %i", (seconds, published) => {
  // `stepAt` takes milliseconds: second 59 becomes 59000, which is step 1, and its code is
  // "287082".
  expect(codeOfStep(secret, stepAt(seconds * 1000))).toBe(published.slice(-6));
});

// Each offset is a whole number of steps, so `now` moves exactly that many steps.
test("a code is known one step early and one step late, not two", () => {
  const now = 1111111109_000;
  const steps = [-60_000, -30_000, 0, 30_000, 60_000].map((off) => stepOfCode(secret, "081804", now + off));
  expect(steps).toEqual([undefined, stepAt(now), stepAt(now), stepAt(now), undefined]);
});
