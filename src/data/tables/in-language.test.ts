/*
 * Checks which language's field an edit changes, given the stored texts, the typed text and the
 * language on screen.
 */
import { expect, test } from "vitest";
import { changeInLanguage } from "./in-language.ts";

test.each([
  ["ar", { caption: "Before", captionAr: "قبل" }, "بعد", { captionAr: "بعد" }],
  ["ar", { caption: "Before", captionAr: "" }, "قبل", { captionAr: "قبل" }],
  ["ar", { caption: "Before", captionAr: "قبل" }, "", { captionAr: "" }],
  // They saw the English one, and don't want it.
  ["ar", { caption: "Before", captionAr: "" }, "", { caption: "", captionAr: "" }],
  ["en", { caption: "Before", captionAr: "قبل" }, "After", { caption: "After" }],
] as const)("in %s, over %j, typing %j writes %j", (lang, found, text, written) => {
  // `written` lists only the fields to change. A language that is absent from it keeps its text.
  expect(changeInLanguage("caption", found, text, lang === "ar")).toEqual(written);
});
