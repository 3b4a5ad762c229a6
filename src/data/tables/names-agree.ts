// Whether two people may be one, by their names.
import { foldName } from "./search-text.ts";

/** Each has a name in one script or in both. "Sara" in the other script may be anybody. */
export const namesAgree = (names: string[], others: string[]): boolean =>
  names.some((name) => others.some((other) => begins(name, other) || begins(other, name)));

/** "Sara" begins "Sara Ali", but not "Sarah Ali". "عبد الله" is also written "عبدالله". */
function begins(short: string, long: string): boolean {
  const words = long.trim().split(/\s+/);
  const beginnings = words.map((_, last) => foldName(words.slice(0, last + 1).join(" ")));
  return foldName(short) !== "" && beginnings.includes(foldName(short));
}
