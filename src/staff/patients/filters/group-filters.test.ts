/*
 * Checks that groupFiltersBySection follows the order of the sections, keeps the order of the
 * filters inside each, and puts the leftover ones last.
 */
import { expect, test } from "vitest";
import type { PatientFilter } from "../../../data/records/patients.ts";
import { GENERAL_SECTION, groupFiltersBySection } from "./group-filters.ts";

/**
 * No filter belongs to "perio", so its group is left out. "resto" has no Arabic name, so the
 * English one shows.
 */
const SECTIONS = [
  { key: "resto", label: "Fillings", labelAr: "" },
  { key: "perio", label: "Gums", labelAr: "اللثة" },
  { key: "ortho", label: "Orthodontics", labelAr: "تقويم" },
];
/**
 * "pain" has no section and "old" names one that isn't in the list, so both end in the general
 * group.
 */
const filters = Object.entries({
  ...{ braces: "ortho", pain: null, caries: "resto", retainer: "ortho", old: "gone" },
}).map(([id, sectionKey]) => ({ id, sectionKey }) as PatientFilter);

test("filters are grouped by section, in the order of both, with the others at the end", () => {
  const groups = groupFiltersBySection(filters, SECTIONS, true, "أخرى");
  expect(groups.map(({ key, label, filters }) => [key, label, filters.map(({ id }) => id).join()])).toEqual([
    ["resto", "Fillings", "caries"],
    ["ortho", "تقويم", "braces,retainer"],
    [GENERAL_SECTION, "أخرى", "pain,old"],
  ]);
  expect(groupFiltersBySection([], SECTIONS, true, "أخرى")).toEqual([]);
});
