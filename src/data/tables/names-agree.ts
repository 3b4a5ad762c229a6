// Whether two people may be one, or certainly have one name.
import { foldName, foldText } from "./search-text.ts";

/** Each has a name in one script or in both. "Sara" in the other script may be anybody. */
export const namesAgree = (names: string[], others: string[]): boolean =>
  names.some((name) => others.some((other) => begins(name, other) || begins(other, name)));

/** "Sara" begins "Sara Ali", but not "Sarah Ali". "عبد الله" is also written "عبدالله". */
function begins(short: string, long: string): boolean {
  const wanted = foldName(short);
  let beginning = "";
  for (const word of long.split(/\s+/)) {
    if (beginning.length >= wanted.length) break;
    beginning += foldName(word);
  }
  return wanted !== "" && beginning === wanted;
}

/** The whole name is the same in one script, apart from how it is written. */
export const haveSameName = (names: string[], others: string[]): boolean =>
  names.some((name) => foldName(name) !== "" && others.some((other) => foldName(other) === foldName(name)));

const wordsOf = (...lines: string[]): Set<string> =>
  new Set(lines.flatMap((line) => line.split(" ").map(foldName)));

const TITLES = wordsOf(
  "د دكتور دكتورة الدكتور الدكتورة أستاذ أستاذة الأستاذ الأستاذة",
  "السيد السيدة سيد علوية الحاج الحاجة حاج حجي حجية الشيخ شيخ",
  "dr prof mr mrs ms miss hajj haji hajji sayyid sheikh",
);

/** Words that only begin a name: "عبد الله", "أم علي", "الحاج علي" and "Al Rubaie" are one name each. */
export const BEGIN_NAMES = new Set([
  ...wordsOf("عبد أبو أبا أم ذو ابن بن بنت آل"),
  ...wordsOf("abd abdul abdel abdal abdur abu abul umm um ummul ibn bin bint al el ul"),
  ...TITLES,
]);

/** "أ.م.د." has two letters that are no title by themselves. */
const TITLES_BEFORE = new RegExp(`^((${[...TITLES].join("|")}|[ام])[./ ]+)+`);

/** As it is compared: "د. رند" is also written "رند", "الدكتورة رند", "د/رند" or "أ.م.د. رند". */
export const withoutTitle = (name: string): string => foldText(name).trim().replace(TITLES_BEFORE, "");

/** Words that only end one: "نور الدين" and "Noor Al-Huda". */
export const END_NAMES = wordsOf(
  "الدين الله الإسلام الزهراء الهدى النبي الرحمن العابدين",
  "aldin aldeen eldin eldeen uddin addin din deen allah ullah",
  "alislam alzahra alzahraa azzahra alhuda elhuda alabidin alabideen",
);

/** How many names somebody has. */
export const countNames = (name: string): number => splitNames(name).length;

/** Whether a text such as "لابني يوسف" has the first name of somebody with these names. "على" mostly means "on" there. */
export function isNamedIn(text: string, names: string[]): boolean {
  const words = splitNames(text.replaceAll("على", " "));
  return names.some((name) => words.includes(splitNames(name)[0] ?? ""));
}

/** Somebody's names, as they are compared. An initial only counts when it is wanted, and never before the first name. */
export function splitNames(name: string, withInitials = false): string[] {
  const names: string[] = [];
  let begun = "";
  for (const word of withoutTitle(name).split(" ").map(lettersOf)) {
    begun += word;
    if (word.length === 0 || BEGIN_NAMES.has(word)) continue;
    if (names.length > 0 && END_NAMES.has(begun)) names.push(names.pop() + begun);
    else if (begun.length > 1 || (withInitials && names.length > 0)) names.push(begun);
    begun = "";
  }
  return names;
}

export const lettersOf = (word: string): string => foldName(word).replace(/\P{L}/gu, "");
