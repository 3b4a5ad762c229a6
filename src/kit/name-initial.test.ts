/*
 * Runs `nameInitial` over a table of names, languages and expected letters, then checks that the
 * caller's own fallback is used.
 */
import { expect, test } from "vitest";
import { nameInitial } from "./name-initial.ts";

// "د.رند" keeps its "د" because the short title counts only with a space after it. A title alone
// leaves nothing, so its own first letter stands.
test.each<[string | null, string | null, "ar" | "en", string]>([
  ["د. رند العزاوي", "Dr. Rand", "ar", "ر"],
  ["الدكتورة زينب", null, "ar", "ز"],
  ["دكتور سرمد", null, "ar", "س"],
  ["الدكتورة", null, "ar", "ا"],
  ["د.رند", null, "ar", "د"],
  ["داود سالم", null, "ar", "د"],
  ["\u200fد. \u200fرند", null, "ar", "ر"],
  ["Rand", "Rand رند", "ar", "ر"],
  [null, "Rand", "ar", "د"],
  ["د. رند", "dr. rand", "en", "R"],
  [null, "DrSarmad", "en", "S"],
  [null, "Professor Hayder", "en", "H"],
  [null, "PROF. HAYDER", "en", "H"],
  [null, "Drew Aziz", "en", "D"],
  [null, "Dr.", "en", "D"],
  ["رند (rand)", "رند", "en", "R"],
  ["رند", " ", "en", "D"],
])("%s, %s in %s: %s", (nameAr, name, lang, initial) => {
  expect(nameInitial(nameAr, name, lang === "ar")).toBe(initial);
});

test("the caller chooses what stands for a missing name, even an empty text", () => {
  expect([nameInitial(null, null, true, "—"), nameInitial("", "", false, "")]).toEqual(["—", ""]);
});
