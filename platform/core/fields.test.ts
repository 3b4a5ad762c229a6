/*
 * Gives the readers their values through `readFields` and `readGiven`, in the way a request's body
 * reaches them, so that a refusal is seen as the 400 it ends as and not as a bare `WrongValue`.
 * The tables put a single value into a body under the name `value`, which is why a refusal must
 * carry that name as its `detail`. The last test is about bodies that name only some fields of a
 * shape.
 */
import { expect, test } from "vitest";
import {
  anyObject,
  day,
  filledText,
  finiteNumber,
  flag,
  instant,
  LONGEST_TEXT,
  listOf,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  readGiven,
  text,
  textOrNull,
  trimmedText,
  wholeNumber,
  writtenText,
} from "./fields.ts";

// The instant loses its three hours: 14:05 at +03:00 is stored as 11:05 in UTC. The 5 shows that
// the upper bound itself is allowed.
test.each<[string, Reader<unknown>, unknown, unknown]>([
  ["text", text(3), "abc", "abc"],
  ["filled text", filledText(), "  سارة ", "سارة"],
  ["choice", oneOf("a", "b"), "b", "b"],
  ["flag", flag, false, false],
  ["number", finiteNumber(), -2.5, -2.5],
  ["whole number", wholeNumber(1, 5), 5, 5],
  ["instant", instant, "2025-03-09T14:05:00+03:00", "2025-03-09T11:05:00.000Z"],
  ["day", day, "2024-02-29", "2024-02-29"],
  ["list", listOf(text(), 1), ["a"], ["a"]],
  ["object", anyObject, { a: [1] }, { a: [1] }],
  ["missing with a default", optional(text(), ""), undefined, ""],
  ["null", orNull(text()), null, null],
])("%s is read", (_, reader, value, expected) => {
  expect(readFields({ value }, { value: reader })).toEqual({ value: expected });
});

// "2025-02-30T14:05:00Z" has the right form and a zone, so only the check of its first ten
// characters by `day` refuses it. The lists fail in turn for too few items, too many, a wrong item
// and not being a list.
test.each<[string, Reader<unknown>, unknown[]]>([
  ["text", text(3), [undefined, null, 5]],
  ["filled text", filledText(), ["", "  "]],
  ["choice", oneOf("a", "b"), ["c", undefined]],
  ["flag", flag, [1, "true", null]],
  ["number", finiteNumber(), [Number.NaN, "5", null]],
  ["whole number", wholeNumber(1, 5), [0, 6, 1.5, "1"]],
  ["instant", instant, ["2025-03-09", "2025-03-09T14:05:00", "2025-02-30T14:05:00Z", "soon", 5]],
  ["day", day, ["2025-02-29", "2025-3-9", "2025-03-09T00:00:00Z"]],
  ["list", listOf(text(), 1, 2), [[], ["a", "b", "c"], [5], "a"]],
  ["object", anyObject, [[], null, "a"]],
])("a wrong %s is refused by the name of its field", (_, reader, values) => {
  for (const value of values) {
    expect(() => readFields({ value }, { value: reader })).toThrow(
      expect.objectContaining({ status: 400, more: { detail: "value" } }),
    );
  }
});

test.each<[string, Reader<unknown>, number]>([
  ["a name", filledText(), 1000],
  ["a name that may be missing", optional(trimmedText(), ""), 1000],
  ["a name that can be cleared", textOrNull(), 1000],
  ["a note that can be cleared", textOrNull(LONGEST_TEXT), 100_000],
  ["a message", writtenText(), 100_000],
  ["a history", text(), 100_000],
])("%s may have so many characters, and whoever writes more reads how many", (_, reader, limit) => {
  // This letter takes two bytes in UTF-8 but counts as one in `length`, so the limit is shown to
  // be one of characters, not bytes.
  const read = (length: number) => readFields({ value: "ن".repeat(length) }, { value: reader });
  read(limit);
  const more = {
    detail: "value",
    messageAr: `هذا النص طويل. الحد الأقصى لعدد الأحرف: ${limit}.`,
    messageEn: `This text is too long: at most ${limit} characters.`,
  };
  expect(() => read(limit + 1)).toThrow(expect.objectContaining({ status: 400, more }));
});

test("changes are only the fields that the body names", () => {
  const shape = { name: text(), phone: text(), sharedWith: orNull(listOf(text())) };
  // `phone` is left out, not refused, because the body doesn't name it. Null does count as named,
  // so it can clear `sharedWith`.
  expect(readGiven({ name: "سارة", sharedWith: null, other: 1 }, shape)).toEqual({
    name: "سارة",
    sharedWith: null,
  });
});
