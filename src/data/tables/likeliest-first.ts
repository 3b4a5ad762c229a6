// Which of the files with a phone number is most likely somebody's own. A family shares a phone, and only a person can know.
import type { Reservation } from "../records/bookings.ts";
import type { Patient } from "../records/patients.ts";
import { haveSameName, namesAgree, splitNames } from "./names-agree.ts";

type Named = Pick<Reservation, "name" | "nameAr">;
type NamesOnFile = Pick<Patient, "fullName" | "fullNameAr">;

/** The nearest names come first, then those with more in common, then the newest file. */
export function likeliestFirst<File extends NamesOnFile & Pick<Patient, "createdAt">>(
  { name, nameAr }: Named,
  files: File[],
): File[] {
  return files
    .map((file) => ({ file, ...compareNames([name, nameAr], [file.fullName, file.fullNameAr]) }))
    .toSorted(
      (one, other) =>
        one.distance - other.distance ||
        other.inCommon - one.inCommon ||
        Date.parse(other.file.createdAt) - Date.parse(one.file.createdAt),
    )
    .map(({ file }) => file);
}

const ARABIC = /\p{Script=Arabic}/u;

/** Somebody else of the family, most likely. Of a name in the other script nobody can know that. */
export function isNamedOtherwise({ name, nameAr }: Named, file: NamesOnFile) {
  const [names, others] = [[name, nameAr].filter(Boolean), [file.fullName, file.fullNameAr].filter(Boolean)];
  const isComparable = names.some((one) => others.some((other) => ARABIC.test(one) === ARABIC.test(other)));
  return isComparable && compareNames(names, others).distance > SAME_FIRST_NAME;
}

const SAME_FIRST_NAME = 2;

/** Each has a name in one script or in both. The two that are nearest count. */
function compareNames(names: string[], others: string[]) {
  const pairs = names.flatMap((name) => others.map((other) => comparePair(name, other)));
  const distance = Math.min(...pairs.map((pair) => pair.distance));
  return {
    distance: haveSameName(names, others) ? 0 : namesAgree(names, others) ? 1 : distance,
    inCommon: Math.max(...pairs.map((pair) => pair.inCommon)),
  };
}

function comparePair(name: string, other: string) {
  const [names, others] = [namesIn(name), namesIn(other)];
  const [[first, ...further], [otherFirst, ...otherFurther]] = [names, others];
  // A girl may have the names of her aunt, but in another order: so those in the same place count twice.
  const inPlace = names.filter(
    (one, place) => countInCommon([one], others.slice(place, place + 1)) > 0,
  ).length;
  const inCommon = countInCommon(names, others) + inPlace;
  if (!first || first !== otherFirst) return { distance: inCommon > 0 ? 4 : 5, inCommon };
  const shared = countInCommon(further, otherFurther);
  // People leave out some of their names. Cousins may have the same first name, but their fathers have others.
  const isWhole = shared === Math.min(further.length, otherFurther.length);
  return { distance: isWhole ? 1 : shared > 0 ? SAME_FIRST_NAME : 3, inCommon };
}

/** Patients type their names themselves: "زهرا", "كاضم", "Zaynab", "Mohamed", and "ربيعي" without its article. */
const ONE_SPELLING: [RegExp, string][] = [
  [/^(ال|al)(?=...)/, ""],
  [/ء/g, ""],
  [/ض/g, "ظ"],
  [/e/g, "a"],
  [/o/g, "u"],
  [/y/g, "i"],
  [/(.)\1+/g, "$1"],
  [/\Bh$/, ""],
];

const namesIn = (name: string): string[] =>
  splitNames(name, true).map((each) =>
    ONE_SPELLING.reduce((text, [written, instead]) => text.replace(written, instead), each),
  );

/** "Kadhum" is also written "Kadhim". First names are compared with their vowels: twins are called Hasan and Husain. */
const consonantsOf = (name: string): string => name.replace(/[aiu]/g, "");

/** An initial stands for a name that begins with it. */
const mayBeSameName = (one: string, other: string): boolean =>
  one.length === 1 || other.length === 1
    ? one.startsWith(other) || other.startsWith(one)
    : consonantsOf(one) === consonantsOf(other);

const countInCommon = (names: string[], others: string[]): number =>
  [...new Set(names)].filter((one) => others.some((other) => mayBeSameName(one, other))).length;
