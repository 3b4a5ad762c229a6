/*
 * Checks what free text on allergies is taken to mean, in English and Arabic. The first tables go
 * through `allergyStateOf`, which has to warn unless each part of a text is a phrase for "no
 * allergy". The later ones try the search for penicillin names, alone and inside the answers built
 * on it: penicillin allergy, grave allergy and the warning on a prescription. Where a list is
 * filtered, only wrong answers are left, so a failure shows the texts themselves.
 */
import { expect, test } from "vitest";
import { allergyStateOf, isGraveAllergy, isPenicillinAllergy, isPenicillinRisk } from "./allergies.ts";
import { namesPenicillin } from "./allergies-to-penicillin.ts";

/**
 * Each key is the state expected of its texts. A text is split at punctuation and line breaks, and
 * each part has to deny an allergy by itself: "No: known allergy" becomes "No", which does, and
 * "known allergy", which doesn't. "-" isn't blank but leaves no part at all, and that is danger,
 * not unrecorded.
 */
const TEXTS = {
  unrecorded: ["", "  \n", null, undefined],
  nkda: [
    ...["NKDA", " nkda. ", "No known drug allergies", "No known drug allergy", "None known", "No allergy"],
    ...["No allergies", "NKA"],
    ...["No drug allergy", "Nil known", "لا توجد حساسية", "لاحساسية", "ولا حساسية", "لا يوجد حساسيه"],
    ...["لا توجد حساسية دوائية معروفة", "ليس لديها حساسية", "بدون حساسية."],
    ...["None", "nil", "لا توجد", "لا يوجد.", "ماكو", "NKDA — no known drug allergy"],
    "لا توجد حساسية دوائية معروفة (NKDA)",
    ...[
      "ماكو حساسية",
      "ما عنده حساسية",
      "مابيها حساسيه",
      "لا تعاني من أي حساسية",
      "لا توجد اي حساسية للادوية",
    ],
    ...[
      "N.K.D.A.",
      "Not allergic",
      "No history of drug allergy",
      "No known allergy to medications",
      "Negative",
    ],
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
    ...[
      "alfentanil",
      "Penicillin, none other",
      "NKDA?",
      "None\nLatex",
      "لا، توجد حساسية",
      "No: known allergy",
      "-",
      "ماكو حساسية بس من البنسلين",
      "لا توجد حساسية؟",
    ],
  ],
};

test.each(Object.entries(TEXTS))("these texts are taken as %s", (state, texts) => {
  // The text stands beside its state, so that a failure tells which one was misread.
  expect(texts.map((text) => [text, allergyStateOf(text)])).toEqual(texts.map((text) => [text, state]));
});

/** What people write in everyday words where there is nothing to write. */
const NOTHING = [
  "لا شي | لاشي | لا شيء | لاشيء | لا شئ | لا  شي. | لا يوجد شي | لا يوجد شيء | ماكو شي | ماكو شيء",
  "ما عندي شي | ما عنده شي | ماعنده شيء | ما عندها شي | ما عندي حساسية | ما عندي حساسيه",
  "ما عده شي | ما عدها شي | ماعدي شي | ما عده حساسية | ما عدها حساسية",
  "لا يوجد أدوية ولا حساسية | لا يوجد علاج ولا حساسيه | لا يوجد امراض مزمنه ولا حساسية",
].flatMap((texts) => texts.split(" | "));

/**
 * To have no medicine or illness says nothing of allergies, and "ما عدا" (except) is one letter
 * away from "ما عده".
 */
const NOT_QUITE_NOTHING = [
  "لا يوجد أدوية | لا يوجد علاج | لا يوجد أمراض مزمنة | لا يوجد أدوية ولا علاج | لا يوجد أدوية وحساسية",
  "لا يوجد أدوية، حساسية | لا يوجد أدوية حاليا ولا حساسية | لا يوجد علاج للحساسية | ولا أدوية ولا حساسية",
  "لا يوجد علاج ولا حساسية إلا من البنسلين | لا يوجد أمراض مزمنة والحساسية بنسلين",
  "شي | عنده شي | لا، يوجد شيء | عندي حساسية | لا، عندي حساسية | ما عندي حساسية من البنسلين | ما عندي علم",
  "ما عدا حساسية | ماعدا الحساسية | ما عدا شي | عده حساسية | عدها شي | ما عدها حساسية من البنسلين",
].flatMap((texts) => texts.split(" | "));

test("“nothing” in everyday words is no allergy, but with one word more it is one", () => {
  const warns = (text: string) => allergyStateOf(text) === "danger";
  expect(NOTHING.filter(warns)).toEqual([]);
  // A phrase has to fill its whole part of the text, so even a harmless word in front of it brings
  // the warning.
  const before = ["بنسلين", "يقول", "كان"].flatMap((word) => NOTHING.map((text) => `${word} ${text}`));
  // The comma and the line break begin a new part that matches no phrase. The question mark adds
  // no word, but it puts the whole text in doubt.
  const after = [" بس بنسلين", " بنسلين", " مهم", " سابقا", "، بنسلين", "\nاسبرين", "؟"];
  const longer = [
    ...NOT_QUITE_NOTHING,
    ...before,
    ...after.flatMap((end) => NOTHING.map((text) => text + end)),
  ];
  expect(longer.filter((text) => !warns(text))).toEqual([]);
  // "danger" doesn't tell what the allergy is to; that takes the name as well.
  expect(isPenicillinAllergy("لا شي بس بنسلين")).toBe(true);
});

// An allergy to a penicillin is grave by definition, so no row has true before false. Denying it
// clears the text only if nothing else is said: in "No allergy to penicillin, amoxicillin rash"
// the second part is no denial.
test.each([
  ["Amoxicillin rash", true, true],
  ["حساسية من البنسلين", true, true],
  ["البنسيلين", true, true],
  ["اموكسيسيلين", true, true],
  ["اوكمنتين يسبب طفح", true, true],
  ["penicilin", true, true],
  ["Penicillamine", false, false],
  ["No known allergies except penicillin", true, true],
  ["No allergy to penicillin", false, false],
  ["ما عنده حساسية من البنسلين، لا يوجد", false, false],
  ["No allergy to penicillin?", true, true],
  ["لا، توجد حساسية من البنسلين", true, true],
  ["لا حساسية من غير البنسلين", true, true],
  ["No allergy to penicillin, amoxicillin rash", true, true],
  ["Anaphylactic reaction to latex", false, true],
  ["صدمة تحسسية من اللاتكس", false, true],
  ["Ibuprofen — GI upset", false, false],
  ["NKDA", false, false],
])("%s: to a penicillin %s, grave %s", (text, isPenicillin, isGrave) => {
  expect([isPenicillinAllergy(text), isGraveAllergy(text)]).toEqual([isPenicillin, isGrave]);
});

// Neighbouring consonants that sound alike are merged: "amoxicillin" is searched for as m, x or c,
// l, n with vowels between them, so "amoxillin" matches too. The lists are split at blanks, so a
// name has to be one word.
test.each([
  "penicilin pencillin penecilin pinicillin penincillin penisillin penicilln Peniciline benzylpenicillin PCN Pen-V",
  "amoxicillin amoxycillin amoxcilin amoxillin amocicillin moxicillin AMOXIL Amox-500 co-amoxiclav clavulanate",
  "Augmentin augmantin ogmentin agmentin augmetin Augmentin625mg julmentin Curam flumox beta-lactams",
  "ampicillin ambicilin Ampiclox Ampi-500 Klamoks Hiconcil PenVK β-lactam unasyn flucloxacillin cloxacilin piperacillin",
  "بنسلين بنيسيلين بنِسِلين البنسلين للبنسلين پنسلين بنسلن بنســلين أموكسيسيلين اموكسسلين اموكسلين واموكسيل",
  "أمبيسيلين امبسلين أوغمنتين اوكمنتين اوجمنتين اگمنتين اقمنتين جلمنتين فلوكلوكساسيلين كلافولانيك",
])("each of these is taken for a penicillin: %s", (names) => {
  expect(names.split(" ").filter((name) => !namesPenicillin(name))).toEqual([]);
});

// Some of these contain a part that is searched for. "mox" doesn't count before the "if" of
// moxifloxacin or the "azol" of co-trimoxazole, nor "pen" after "epi-".
test.each([
  "Penicillamine moxifloxacin amoxapine co-trimoxazole famciclovir cefalexin azithromycin clindamycin amikacin",
  "Maxolon metronidazole ibuprofen benzocaine Bonjela chlorhexidine Vaseline saline selenium insulin Epi-pen",
  "موكسيفلوكساسين كلافوران كليندامايسين ميترونيدازول بنادول بنزوكايين فازلين انسولين سيلينيوم مضمضة",
])("none of these is taken for a penicillin: %s", (names) => {
  expect(names.split(" ").filter(namesPenicillin)).toEqual([]);
});

test("a pasted row of letters is read at once, or no chart with it would open", () => {
  // Only "amoks" holds a name, since "moks" is read like "mox".
  for (const row of ["x", "a", "xa", "amoks"])
    expect(namesPenicillin(row.repeat(30_000))).toBe(row === "amoks");
  // The limit on repeated letters still leaves room for a key held down a little.
  expect(namesPenicillin("penicilllllllin")).toBe(true);
});

// One text on each side is enough, and the two names may differ.
test.each([
  [["Penicillin"], ["Amoxicillin", "Ibuprofen"], true],
  [["amoxil rash"], ["", "Ibuprofen\nAugmentin 625 mg"], true],
  [["بنسلين"], ["أموكسيسيلين"], true],
  [["Latex", "حساسية من الاوكمنتين"], ["Ampiclox"], true],
  [["Penicillin, none other"], ["Amoxicillin"], true],
  [["Penicillin"], ["Clindamycin", ""], false],
  [["Latex"], ["Amoxicillin"], false],
  [["", "NKDA"], ["Amoxicillin"], false],
])("allergic to %j and prescribed %j: a warning %s", (allergies, prescribed, warns) => {
  expect(isPenicillinRisk(allergies, prescribed)).toBe(warns);
});
