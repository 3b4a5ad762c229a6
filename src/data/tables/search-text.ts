// Patients are found however their names were typed. The platform and the copies on a device search by these rules,
// so that a patient who was added without a network is found like all others.
import type { Patient } from "../records/patients.ts";
import { latinDigits } from "./latin-digits.ts";
import { phoneDigits, phoneKey } from "./phones.ts";

/**
 * Letters that look or sound alike, so that people type one for the other. Many names of Iraq have one that not every
 * keyboard has, such as "چاسب".
 */
const SAME_LETTERS: Record<string, string> = {
  ...{ ٱ: "ا", ى: "ي", ی: "ي", ة: "ه", ک: "ك" },
  ...{ گ: "ك", چ: "ج", ڤ: "ف", پ: "ب", ژ: "ز" },
  ...{ ە: "ه", ھ: "ه", ہ: "ه", ێ: "ي", ۆ: "و", ڕ: "ر", ڵ: "ل" },
};
const THEIR_LETTERS = new RegExp(`[${Object.keys(SAME_LETTERS).join("")}]`, "g");

const MARKS = /[\p{M}\p{Cf}ـ]/gu;

/**
 * What is compared: without upper case, vowel marks, hamzas on their letters, accents, stretched lines and invisible
 * marks, with the digits 0 to 9 and single blanks.
 */
export function foldText(text: string): string {
  // Marks go before `normalize`, which could sort a long row of them for hours, and again after it, which takes "é" apart.
  return latinDigits(text)
    .replace(MARKS, "")
    .normalize("NFKD")
    .toLowerCase()
    .replace(MARKS, "")
    .replace(THEIR_LETTERS, (letter) => SAME_LETTERS[letter] ?? letter)
    .replace(/[\s\p{Cc}]+/gu, " ");
}

/** A name in one piece: "عبد الله" is also written "عبدالله", and "Al-Rubaie" "Al Rubaie". */
export const foldName = (name: string): string => foldText(name).replace(/[ \p{Pd}'’]/gu, "");

export type PatientSearch = {
  /** A name must have all of them, in any order. People may leave out the names between the first and the last. */
  words: string[];
  /** The phone, with its country code, contains `part` or begins with `beginning`. Null for fewer than three digits. */
  phone: { part: string; beginning: string } | null;
};

/** No name is longer; what goes beyond was pasted by mistake. */
const MAX_LENGTH = 200;

/** "Dr.", "د." and initials, also right before a name. Files rarely have them. */
const SHORTENED = /(?<!\p{L})\p{L}{1,4}\./gu;

const wordsOf = (folded: string): string[] => [
  ...new Set(folded.split(/[ ,،]/).map(foldName).filter(Boolean)),
];

export function readSearch(typed: string): PatientSearch {
  const text = typed.slice(0, MAX_LENGTH);
  const folded = foldText(text);
  const words = wordsOf(folded.replace(SHORTENED, " "));
  const part = phoneDigits(text);
  const beginning = part.replace(/^00/, "").replace(/^(964)?0/, "964");
  return {
    words: words.length > 0 ? words : wordsOf(folded),
    phone: part.length < 3 ? null : { part, beginning },
  };
}

/** Tells whether one of somebody's names has all words that were typed. Nothing typed finds everybody. */
export function searchNames(typed: string): (...names: string[]) => boolean {
  const { words } = readSearch(typed);
  return (...names) =>
    names.some((name) => {
      const folded = foldName(name);
      return words.every((word) => folded.includes(word));
    });
}

type Findable = Pick<Patient, "fullName" | "fullNameAr" | "mobilePhone">;

/** Tells whether a patient is found by what was typed. */
export function searchFor(typed: string): (patient: Findable) => boolean {
  const { phone } = readSearch(typed);
  const isNamed = searchNames(typed);
  return ({ fullName, fullNameAr, mobilePhone }) => {
    if (isNamed(fullName, fullNameAr)) return true;
    const key = phone && phoneKey(mobilePhone);
    return key ? key.includes(phone.part) || key.startsWith(phone.beginning) : false;
  };
}

export const isFound = (patient: Findable, typed: string): boolean => searchFor(typed)(patient);

/**
 * Hits in the order in which somebody expects them who typed the beginning of a name: "Ali" finds Ali Hassan first, then
 * Sara Ali, and Hiba Walid last. Apart from that they keep their order.
 */
export function beginningFirst<Hit extends Findable>(hits: Hit[], typed: string): Hit[] {
  const { words } = readSearch(typed);
  const whole = words.join("");
  const placeIn = (name: string) => {
    const parts = foldText(name)
      .split(/[ \p{Pd}]/u)
      .map(foldName);
    /** The name from each of its words on. */
    const ends = parts.map((_, index) => parts.slice(index).join(""));
    if (ends[0]?.startsWith(whole)) return 0;
    // Many leave out the article of a family name.
    const begins = (text: string) => ends.some((end) => end.startsWith(text) || end.startsWith(`ال${text}`));
    return begins(whole) || words.every(begins) ? 1 : 2;
  };
  const places = hits.map(({ fullName, fullNameAr }) => Math.min(placeIn(fullName), placeIn(fullNameAr)));
  return [0, 1, 2].flatMap((place) => hits.filter((_, index) => places[index] === place));
}
