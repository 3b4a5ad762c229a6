// Finds patients by parts of their texts. Every search looks through those of all of the clinic's patients: that takes
// some hundredths of a second for 20,000, and there is no index that has to be kept up with them.
import { foldName, foldText, readSearch } from "../../src/data/tables/search-text.ts";
import type { Store } from "../core/store.ts";

/** Gives SQL the two functions that the conditions below call. */
export function addPatientSearch(store: Store): void {
  store.addFunction("isNamed", (words, ...names) => {
    const wanted = words.split(" ");
    return names.map(foldedName).some((name) => wanted.every((word) => name.includes(word)));
  });
  store.addFunction("mentions", (keywords, ...texts) => {
    const wanted = keywords.split("\n").filter(Boolean);
    return texts.map(foldedText).some((text) => wanted.some((keyword) => text.includes(keyword)));
  });
}

/** Folding a text takes ten times as long as looking for something in it, so each is folded once. */
function remembering(fold: (text: string) => string): (text: string) => string {
  const known = new Map<string, string>();
  return (text) => {
    let folded = known.get(text);
    if (folded === undefined) {
      folded = fold(text);
      known.set(text, folded);
    }
    return folded;
  };
}

const foldedName = remembering(foldName);
const foldedText = remembering(foldText);

/** Whether a row of `patients` has this name, in either language. Nothing typed fits everybody. */
export const IS_NAMED = "(:words = '' or isNamed(:words, fullName, fullNameAr))";

/** The same, or this phone number. */
export const IS_FOUND = `(${IS_NAMED} or instr(phoneKey, :digits) > 0 or instr(phoneKey, :firstDigits) = 1)`;

/** The values for `IS_NAMED`. */
export const typedName = (typed: string) => ({ words: readSearch(typed).words.join(" ") });

/** The values for `IS_FOUND`. */
export function typedSearch(typed: string) {
  const { phone } = readSearch(typed);
  return { ...typedName(typed), digits: phone?.part ?? null, firstDigits: phone?.beginning ?? null };
}

/** Whether the condition or complaint of a row of `patients` has one of the keywords in this value; null fits all. */
export const hasKeyword = (value: ":filter" | ":section") =>
  `(${value} is null or mentions(${value}, dentalConditionCategory, dentalConditionCategoryAr,
     ifnull((select chiefComplaint from baselines where patientId = patients.id), '')))`;

export const keywordsValue = (keywords: string[]) =>
  keywords.map((keyword) => foldText(keyword).trim()).join("\n");
