/*
 * Shows that the first letter decides: «2» and 1. are skipped, and without a letter nothing is
 * marked.
 */
import { expect, test } from "vitest";
import { asWritten } from "./text-language.ts";

test.each([
  ["«2» السن", "ar", "rtl"],
  ["1. Brush after meals, not قبل", "en", "ltr"],
  ["12 × 5", undefined, undefined],
])("%s is marked as %s", (text, lang, dir) => {
  expect(asWritten(text)).toEqual(lang ? { lang, dir } : {});
});
