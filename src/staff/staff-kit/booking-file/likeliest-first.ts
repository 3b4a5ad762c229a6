// Whose of the files with a booking's phone number it most likely is. A family shares a phone, and only a person can know.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { haveSameName, namesAgree, splitNames } from "../../../data/tables/names-agree.ts";

type Named = Pick<Reservation, "name" | "nameAr">;

/** Files whose names are equally near stand with the newest first. */
export function likeliestFirst<File extends Pick<Patient, "fullName" | "fullNameAr" | "createdAt">>(
  { name, nameAr }: Named,
  files: File[],
): File[] {
  const names = [name, nameAr];
  const distance = new Map(
    files.map((file) => [file, distanceOf(names, [file.fullName, file.fullNameAr])] as const),
  );
  return files.toSorted(
    (one, other) =>
      (distance.get(one) ?? 0) - (distance.get(other) ?? 0) ||
      Date.parse(other.createdAt) - Date.parse(one.createdAt),
  );
}

const ARABIC = /\p{Script=Arabic}/u;

/** Somebody else of the family, most likely. Of a name in the other script nobody can know that. */
export function isNamedOtherwise({ name, nameAr }: Named, file: Pick<Patient, "fullName" | "fullNameAr">) {
  const [names, others] = [[name, nameAr].filter(Boolean), [file.fullName, file.fullNameAr].filter(Boolean)];
  const isComparable = names.some((one) => others.some((other) => ARABIC.test(one) === ARABIC.test(other)));
  return isComparable && distanceOf(names, others) > SAME_FIRST_NAME;
}

const SAME_FIRST_NAME = 2;

function distanceOf(names: string[], others: string[]): number {
  if (haveSameName(names, others)) return 0;
  if (namesAgree(names, others)) return 1;
  const [split, otherSplit] = [names.map(splitNames), others.map(splitNames)];
  if (split.some(([first]) => first && otherSplit.some(([other]) => other === first))) return SAME_FIRST_NAME;
  const known = new Set(otherSplit.flat());
  return split.flat().some((each) => known.has(each)) ? 3 : 4;
}
