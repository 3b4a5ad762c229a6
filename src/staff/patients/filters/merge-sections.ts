// Saving replaces the clinic's whole list of sections. So the changes of one person are made to the list as it is now:
// what a colleague has added, renamed, deleted or moved meanwhile stays. If both have changed the same name, the later
// save counts.
import type { EditedSection } from "../../../data/clinic-data/patient-filters.ts";
import type { FilterSection } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";

/** `before` is the list that the person began with, `edited` what they made of it. */
export function mergeSections(
  before: FilterSection[],
  edited: EditedSection[],
  now: FilterSection[],
): EditedSection[] {
  const known = new Map(before.map((section) => [section.key as string | undefined, section]));
  const added = now.filter(({ key }) => !known.has(key));

  const own = edited.flatMap((section) => {
    const was = known.get(section.key);
    if (!was) {
      // Another try after a lost answer must not add it twice.
      const named = withBothNames(section);
      const same = added.find(({ label, labelAr }) => label === named.label && labelAr === named.labelAr);
      return [{ ...named, ...same }];
    }
    const is = now.find(({ key }) => key === was.key);
    if (!is) return [];
    const label = section.label === was.label ? is.label : section.label;
    const labelAr = section.labelAr === was.labelAr ? is.labelAr : section.labelAr;
    return [withBothNames({ key: was.key, label, labelAr })];
  });
  const present = now.flatMap((section) => {
    const changed = own.find(({ key }) => key === section.key);
    return changed ?? (known.has(section.key) ? [] : section);
  });

  const left = new Set(edited.map(({ key }) => key));
  const orderOf = (sections: EditedSection[]) =>
    sections.flatMap(({ key }) => (known.has(key) && left.has(key) ? key : [])).join();
  return orderOf(edited) === orderOf(before) ? weave(present, own) : weave(own, present);
}

/** A section named in one language gets the same name in the other. */
const withBothNames = ({ key, label, labelAr }: EditedSection): EditedSection => ({
  ...(key && { key }),
  label: inLanguage(label, labelAr, false),
  labelAr: inLanguage(label, labelAr, true),
});

/** Adds to `list` what only `other` has, each section behind the neighbour that it has there. */
function weave(list: EditedSection[], other: EditedSection[]): EditedSection[] {
  const woven = [...list];
  for (const [place, section] of other.entries()) {
    const neighbour = other[place - 1];
    if (woven.includes(section)) continue;
    woven.splice(neighbour ? woven.indexOf(neighbour) + 1 : 0, 0, section);
  }
  return woven;
}
