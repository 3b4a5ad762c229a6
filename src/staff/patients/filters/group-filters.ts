// Sorts the saved filters into their sections.
import type { FilterSection, PatientFilter } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";

/** The group for filters that have no section, or one that was deleted. The server doesn't know this key. */
export const GENERAL_SECTION = "__general__";

export type FilterGroup = { key: string; label: string; filters: PatientFilter[] };

export const sectionName = (section: FilterSection, isAr: boolean): string =>
  inLanguage(section.label, section.labelAr, isAr);

/** Sections without a filter are left out. */
export function groupFiltersBySection(
  filters: PatientFilter[],
  sections: FilterSection[],
  isAr: boolean,
  generalName: string,
): FilterGroup[] {
  const known = new Set(sections.map(({ key }) => key));
  const groups = sections.map((section) => ({
    key: section.key,
    label: sectionName(section, isAr),
    filters: filters.filter(({ sectionKey }) => sectionKey === section.key),
  }));
  const general = filters.filter(({ sectionKey }) => sectionKey === null || !known.has(sectionKey));
  groups.push({ key: GENERAL_SECTION, label: generalName, filters: general });
  return groups.filter((group) => group.filters.length > 0);
}
