/*
 * Checks where a full name is cut, in Arabic and Latin letters. The cut comes after the first word
 * that can end a name, and runs of spaces become one.
 */
import { expect, test } from "vitest";
import { firstName } from "./first-name.ts";

// "عبد" alone offers no place to cut, so the whole text is kept. In "نور الهدى قاسم" the first
// word waits because the next begins with the article.
test.each([
  ["سارة كريم", "سارة"],
  ["عبد الرحمن علي", "عبد الرحمن"],
  ["  عبد   الله  حسن ", "عبد الله"],
  ["عَبْد الأمير", "عَبْد الأمير"],
  ["عبد", "عبد"],
  ["أم البنين جاسم", "أم البنين"],
  ["ام علي حسن", "ام علي"],
  ["أبو بكر سعد", "أبو بكر"],
  ["ابن سينا حسن", "ابن سينا"],
  ["بنت الهدى", "بنت الهدى"],
  ["نور الهدى قاسم", "نور الهدى"],
  ["هبة الله علي", "هبة الله"],
  ["د. عبد الكريم صالح", "د. عبد الكريم"],
  ["عبد الرحمن الربيعي", "عبد الرحمن"],
  ["نور الهدى الموسوي", "نور الهدى"],
  ["علي عبد الرحمن", "علي"],
  ["Sara Al-Rubaie", "Sara"],
  ["Abd al-Rahman Ali", "Abd al-Rahman"],
  ["Abd Al Rahman Ali", "Abd Al Rahman"],
  ["Abdul Rahman Ali", "Abdul Rahman"],
  ["Abdur Rahman Ali", "Abdur Rahman"],
  ["ABU Bakr Saad", "ABU Bakr"],
  ["Umm Kulthum Ali", "Umm Kulthum"],
  ["Ummul Baneen Ali", "Ummul Baneen"],
  ["Noor Al-Huda Ali", "Noor Al-Huda"],
  ["Dr. Noor Ali", "Dr. Noor"],
  ["", ""],
])("%j is called %j", (fullName, name) => {
  expect(firstName(fullName)).toBe(name);
});
