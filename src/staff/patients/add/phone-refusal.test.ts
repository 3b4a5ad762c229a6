/*
 * Checks which typed phone numbers are let through, with null, and which are refused and in what
 * words, in English for a table of inputs and once in Arabic.
 */
import { expect, test } from "vitest";
import { phoneRefusalMessage } from "./phone-refusal.ts";

test.each([
  ["", null],
  ["  ", null],
  ["0770 123 4567", null],
  ["٠٧٧٠١٢٣٤٥٦٧", null],
  ["+44 20 7946 0958", null],
  ["٠٧٧٠ ١٢٣", /^Too short/],
  ["+1234", /^Too short/],
  ["0770 123 4567 8", /^Too long/],
  ["0660 123 4567", /must start with 07/],
  ["none", /^Enter a real number/],
])("a phone typed as %j", (typed, refusal) => {
  const message = phoneRefusalMessage(typed, false);
  // A pattern in the table stands for a refusal, null for a number that is accepted.
  if (refusal) expect(message).toMatch(refusal);
  else expect(message).toBeNull();
});

test("the refusal is in the language of the screen", () => {
  expect(phoneRefusalMessage("077", true)).toMatch(/^الرقم قصير/);
});
