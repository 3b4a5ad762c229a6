/*
 * Each row has the text before an edit, the text after it and what `withinLength` keeps of that,
 * around the limit of 2000. A letter counts once together with its marks.
 */
import { expect, test } from "vitest";
import { withinLength } from "./within-length.ts";

const a = (count: number) => "a".repeat(count);

// In the pasted row, 1990 letters and the 5 of ". Bye" leave room for 5 of the 50 new ones.
test.each([
  ["a letter more", a(1999), a(2000), a(2000)],
  ["one too many", a(2000), `${a(2000)}b`, a(2000)],
  ["one too many in the middle", `${a(1000)}c${a(999)}`, `${a(1000)}bc${a(999)}`, `${a(1000)}c${a(999)}`],
  [
    "too much pasted before the end",
    `${a(1990)}. Bye`,
    `${a(1990)}${"b".repeat(50)}. Bye`,
    `${a(1990)}bbbbb. Bye`,
  ],
  ["letters with marks", "", "بَّ".repeat(2500), "بَّ".repeat(2000)],
  // As after a question that couldn't be sent.
  ["a letter less of a text that is too long", a(2050), a(2049), a(2049)],
])("%s", (_, before, next, kept) => {
  expect(withinLength(before, next)).toBe(kept);
});
