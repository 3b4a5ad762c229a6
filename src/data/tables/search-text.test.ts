import { expect, test } from "vitest";
import { beginningFirst, foldText, isFound } from "./search-text.ts";

test.each([
  ["أحمد إبراهيم آمنة ٱلله", "احمد ابراهيم امنه الله"],
  ["هدى فائزة مؤيد", "هدي فايزه مويد"],
  ["مُحَمَّــد", "محمد"],
  // as a Kurdish or Persian keyboard types them
  ["علی کاظم", "علي كاظم"],
  ["چاسب گاطع پروین ڤیان ژیان", "جاسب كاطع بروين فيان زيان"],
  ["شێرکۆ هەڵۆ ڕێبین زھرہ", "شيركو ههلو ريبين زهره"],
  ["٠١٢٣٤ ۵۶۷۸۹", "01234 56789"],
  ["ŞÊRKO José", "serko jose"],
  // copied text: an invisible mark, a tab, a line break
  ["\u200fسارة\t  علي\n", "ساره علي "],
])("%j compares as %j", (typed, folded) => {
  expect(foldText(typed)).toBe(folded);
});

// An archive may have such a text. The search reads all texts at every start, and everybody would wait for that.
test("a text with very many marks is read at once", () => {
  expect(foldText(`Ali${"\u0301\u0323".repeat(250_000)}`)).toBe("ali");
});

test.each([
  ["ali hus", true],
  ["حسين", true],
  ["ساره", true],
  // the words must be in one name: not one in the English and one in the Arabic name
  ["hussein سارة", false],
  ["٠٧٧٠ ١٢", true],
  ["+964 (770) 123", true],
  ["00964", true],
  ["+964 0770 123", true],
  ["4567", true],
  ["67", false],
  ["0771", false],
  // commas, titles and initials
  ["حسين، سارة", true],
  ["Hussein,Sara", true],
  ["د. سارة", true],
  ["أ.م.د.سارة حسين", true],
  ["Dr. Sara A. Hussein", true],
  ["د. زينب", false],
  ["Dr.", false],
])("Sara, 0770 123 4567, is found by %j: %s", (typed, found) => {
  const sara = { fullName: "Sara Ali Hussein", fullNameAr: "سارة علي حسين", mobilePhone: "0770 123 4567" };
  expect(isFound(sara, typed)).toBe(found);
});

test.each([
  ["عبد الله  الربيعي", ["عبدالله", "عبد الله", "عبد  الله الربيعي", "عبدالله الربيعي", "الله عبد"]],
  ["عبدالله الربيعي", ["عبد الله", "عبد الله الربيعي"]],
  ["Ra'ad Al-Rubaie", ["Raad Al Rubaie", "ra’ad alrubaie", "al–rubaie", "-", "'"]],
  ["زينب كاظم علي", ["زينب علي", "علي زينب"]],
])("%j is found however the name is split, and without the names between", (fullName, searches) => {
  const patient = { fullName, fullNameAr: "", mobilePhone: "" };
  expect(searches.filter((typed) => !isFound(patient, typed))).toEqual([]);
  expect(isFound(patient, `${searches[0]} حسن`)).toBe(false);
});

test.each([
  ["Ali", ["Hiba Walid", "Sara Ali", "Ali Hassan"], ["Ali Hassan", "Sara Ali", "Hiba Walid"]],
  ["علي", ["هبة المعلي", "سارة علي", "عليّ حسن"], ["عليّ حسن", "سارة علي", "هبة المعلي"]],
  // family names, with their article or without it
  ["ربيعي", ["مربيعي", "زينب الربيعي"], ["زينب الربيعي", "مربيعي"]],
  ["rub", ["Cherub", "Noor Al-Rubaie"], ["Noor Al-Rubaie", "Cherub"]],
  // a name that is written in one piece or two
  ["عبدالله", ["حسن معبدالله", "حسن عبد الله"], ["حسن عبد الله", "حسن معبدالله"]],
  ["عبد الله", ["حسن معبدالله", "حسن عبدالله"], ["حسن عبدالله", "حسن معبدالله"]],
  // the names between the first and the last are left out
  ["sara has", ["Isara Hassan", "Sara Ali Hassan"], ["Sara Ali Hassan", "Isara Hassan"]],
  ["0770", ["Noor", "Ali"], ["Noor", "Ali"]],
  ["(a", ["Noor (Bana)", "Sara (Ali)"], ["Sara (Ali)", "Noor (Bana)"]],
])("%j finds %j in the order %j", (typed, names, found) => {
  for (const name of ["fullName", "fullNameAr"]) {
    const hits = names.map((each) => ({ fullName: "", fullNameAr: "", mobilePhone: "", [name]: each }));
    expect(beginningFirst(hits, typed).map(({ fullName, fullNameAr }) => fullName || fullNameAr)).toEqual(
      found,
    );
  }
});
