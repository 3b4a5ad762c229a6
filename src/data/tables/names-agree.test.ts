/*
 * Checks how names are counted, stripped of titles and compared when spacing, case or Arabic
 * spelling differs. All of it rests on the same folding, so a change there can reach each table.
 */
import { expect, test } from "vitest";
import { countNames, haveSameName, namesAgree, withoutTitle } from "./names-agree.ts";

// An ending joins the name before it only when nothing else has begun: الدين goes to نور, but الله
// after عبد completes a name of its own, so سيف عبد الله counts 2.
test.each([
  ["سارة", 1],
  ["عبد الله", 1],
  ["عبدالله", 1],
  ["أم علي", 1],
  ["نور الدين", 1],
  ["زين العابدين", 1],
  ["سيد علي", 1],
  ["د. سارة", 1],
  ["الأستاذ الدكتور علي", 1],
  ["Sara A.", 1],
  ["Abdul Rahman", 1],
  ["Noor Al-Huda", 1],
  ["Noor Al Din", 1],
  ["Al Rubaie", 1],
  ["", 0],
  ["عبد الله حسن", 2],
  ["سيف عبد الله", 2],
  ["نور الدين جاسم", 2],
  ["ذو الفقار علي", 2],
  ["Sara Al-Rubaie", 2],
  ["زينب كاظم عباس", 3],
])("%s: %i names", (name, count) => {
  expect(countNames(name)).toBe(count);
});

test("a name is the same however it is written, but only as a whole and in one script", () => {
  const file = ["Sara Ali", "سارة علي"];
  expect(
    ["سارة  على", "SARA ALI", "سارة", "Sara Ali Hussein", ""].map((name) => haveSameName([name], file)),
  ).toEqual([true, true, false, false, false]);
});

// A title needs a dot, slash or space after it, which keeps the "dr" of Drew.
test.each([
  ["د. أحمد علي", "احمد علي"],
  ["أ.م.د.أحمد علي", "احمد علي"],
  ["د/أحمد علي", "احمد علي"],
  ["الحاجة أمل علي", "امل علي"],
  ["Prof. Dr. Ahmed Ali", "ahmed ali"],
  ["Drew Ali", "drew ali"],
  ["سيدة علي", "سيده علي"],
  ["أم علي", "ام علي"],
])("%s is %s without a title", (name, plain) => {
  expect(withoutTitle(name)).toBe(plain);
});

// Either name may be the shorter one, but it must end where a word of the longer one ends.
test.each([
  ["Sara", "Sara Ali", true],
  ["sara  ali", "Sara", true],
  ["عبدالله", "عبد الله حسن", true],
  ["Al Rubaie", "Al-Rubaie Ali", true],
  ["Sara", "Sarah Ali", false],
  ["Ali", "Sara Ali", false],
  ["", "Sara Ali", false],
])("%s and %s may be one person: %s", (name, other, may) => {
  expect(namesAgree([name], [other])).toBe(may);
});

// An archive may have such names. They are compared at every start, and everybody would wait for that.
test("names of any length are compared at once", () => {
  const name = "Sara ".repeat(50_000);
  expect(namesAgree([name], [`${name} Ali`])).toBe(true);
});
