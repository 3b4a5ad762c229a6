import { expect, test } from "vitest";
import { allergyStateOf, isGraveAllergy, isPenicillinAllergy } from "./allergies.ts";

const TEXTS = {
  unrecorded: ["", "  \n", null, undefined],
  nkda: [
    ...["NKDA", " nkda. ", "No known drug allergies", "No known drug allergy", "None known", "No allergy"],
    ...["No drug allergy", "Nil known", "لا توجد حساسية", "لاحساسية", "ولا حساسية", "لا يوجد حساسيه"],
    ...["لا توجد حساسية دوائية معروفة", "ليس لديها حساسية", "بدون حساسية."],
    ...["None", "nil", "لا توجد", "لا يوجد.", "ماكو"],
  ],
  danger: [
    ...[
      "Penicillin",
      "No known allergies except penicillin",
      "NKDA but aspirin gives a rash",
      "Nil significant",
      "?",
    ],
    ...["فعلا حساسية من البنسلين", "لا توجد حساسية إلا من البنسلين", "حساسية", "لا توجد حساسية من الأسبرين"],
  ],
};

test.each(Object.entries(TEXTS))("these texts are taken as %s", (state, texts) => {
  expect(texts.map((text) => [text, allergyStateOf(text)])).toEqual(texts.map((text) => [text, state]));
});

test.each([
  ["Amoxicillin rash", true, true],
  ["حساسية من البنسلين", true, true],
  ["البنسيلين", true, true],
  ["اموكسيسيلين", true, true],
  ["اوكمنتين يسبب طفح", true, true],
  ["penicilin", true, true],
  ["Penicillamine", false, false],
  ["No known allergies except penicillin", true, true],
  ["Anaphylactic reaction to latex", false, true],
  ["Ibuprofen — GI upset", false, false],
  ["NKDA", false, false],
])("%s: to a penicillin %s, grave %s", (text, isPenicillin, isGrave) => {
  expect([isPenicillinAllergy(text), isGraveAllergy(text)]).toEqual([isPenicillin, isGrave]);
});
