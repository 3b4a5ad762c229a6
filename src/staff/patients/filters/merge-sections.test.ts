/*
 * Checks how the edits of one person are merged into a list that a colleague may have changed
 * meanwhile. Lists are written as short strings, which `sections` turns into objects and `read`
 * turns back, so each case fits on one line and the order is compared too.
 */
import { expect, test } from "vitest";
import type { EditedSection } from "../../../data/clinic-data/patient-filters.ts";
import type { FilterSection } from "../../../data/records/patients.ts";
import { mergeSections } from "./merge-sections.ts";

/** "gums=Gums" is a section with a key, "=Gums" a new one. Both names are the same unless it is "Gums/اللثة". */
function sections(written: string): EditedSection[] {
  // "a=A/أ" gives the key "a" and two names. "=New" has an empty key, which is left out
  // altogether, as in a row that was just added.
  return written.split(" ").map((section) => {
    const [key, names = ""] = section.split("=");
    const [label = "", labelAr = label] = names.split("/");
    return { ...(key && { key }), label, labelAr };
  });
}
/**
 * The reverse of `sections`: the second name is written only where it differs from the first.
 */
const read = (merged: EditedSection[]) =>
  merged
    .map(({ key = "", label, labelAr }) => `${key}=${label}${labelAr === label ? "" : `/${labelAr}`}`)
    .join(" ");

// The columns are the name of the case, the list at the start, this person's version, the list on
// the server now, and the expected result.
test.each([
  ["only this person changes", "a=A b=B c=C", "b=Bridges =New a=A", "a=A b=B c=C", "b=Bridges =New a=A"],
  ["a colleague adds", "a=A b=B", "a=A b=Bridges", "x=X a=A y=Y b=B z=Z", "x=X a=A y=Y b=Bridges z=Z"],
  ["both add", "a=A", "a=A =New", "a=A x=X", "a=A =New x=X"],
  ["a colleague renames", "a=A b=B", "a=A b=Bridges", "a=Aligners b=B", "a=Aligners b=Bridges"],
  ["both rename, in another language", "a=A/أ", "a=Aligners/أ", "a=A/تقويم", "a=Aligners/تقويم"],
  ["both rename", "a=A", "a=Mine/أ", "a=Theirs", "a=Mine/أ"],
  ["a colleague deletes", "a=A b=B c=C", "a=A b=B c=Crowns", "a=A c=C", "a=A c=Crowns"],
  ["a colleague deletes what this person renames", "a=A b=B", "a=A b=Bridges", "a=A", "a=A"],
  ["this person deletes what a colleague renames", "a=A b=B", "a=A", "a=A b=Bridges", "a=A"],
  ["a colleague moves", "a=A b=B c=C", "a=A b=Bridges c=C", "c=C b=B a=A", "c=C b=Bridges a=A"],
  ["this person moves, a colleague adds", "a=A b=B c=C", "c=C a=A b=B", "a=A x=X b=B c=C", "c=C a=A x=X b=B"],
  ["the answer was lost, and it is tried again", "a=A", "a=A =New", "a=A n=New", "a=A n=New"],
])("%s", (_, before, edited, now, merged) => {
  const result = mergeSections(
    sections(before) as FilterSection[],
    sections(edited),
    sections(now) as FilterSection[],
  );
  expect(read(result)).toBe(merged);
});

test("a name in one language serves for both", () => {
  // A name of spaces counts as none, and the spaces around a name are cut off.
  const edited = [
    { label: " Implants ", labelAr: "" },
    { label: " ", labelAr: "زراعة" },
  ];
  expect(read(mergeSections([], edited, []))).toBe("=Implants =زراعة");
});
