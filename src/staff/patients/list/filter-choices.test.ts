/*
 * Checks the pure functions that turn the choices above the patient list into a request to the
 * clinic. Saved filters are grouped into the sections on offer, the choices are narrowed to those
 * that still apply, and these become the selection. Dates and the number of chips shown are tested
 * apart from that path, with plain values in and out.
 */
import { expect, test } from "vitest";
import type { FilterSection, PatientFilter } from "../../../data/records/patients.ts";
import { GENERAL_SECTION } from "../filters/group-filters.ts";
import type { DateGranularity } from "../list-cache.ts";
import {
  dateFilterRange,
  effectiveChoices,
  NO_CHOICES,
  offeredSections,
  selectionOf,
  shownChips,
} from "./filter-choices.ts";

// For "2024-02", day 0 of the following month is the last day of February, so the range ends on
// the 29th. 2100 is no leap year and ends on the 28th. Half-typed or impossible values give null.
test.each<[DateGranularity | null, string, string | null]>([
  [null, "2024-02-03", null],
  ["day", "", null],
  ["day", "2024-02-03", "2024-02-03 2024-02-03"],
  ["month", "2024-02", "2024-02-01 2024-02-29"],
  ["month", "2100-02", "2100-02-01 2100-02-28"],
  ["month", "2025-12", "2025-12-01 2025-12-31"],
  ["month", "2025-13", null],
  ["month", "2025-1", null],
  ["year", "202", null],
  ["year", "2024", "2024-01-01 2024-12-31"],
])("the dates of the %s '%s'", (granularity, value, days) => {
  const range = dateFilterRange(granularity, value);
  expect(range && `${range.from} ${range.to}`).toBe(days);
});

const filter = (id: string, sectionKey: string | null): PatientFilter => ({
  ...{ id, sectionKey, label: id, keywords: [id], sortOrder: 0 },
});
const SECTIONS: FilterSection[] = [{ key: "ortho", label: "Orthodontics", labelAr: "تقويم" }];
const saved = (filters: PatientFilter[], others = {}) => ({
  ...{ status: "ready" as const, filters, sections: SECTIONS, migrationPending: false },
  ...others,
});
const BOTH = saved([filter("braces", "ortho"), filter("pain", null)]);

// A filter whose section key isn't in SECTIONS counts as having no section, so "old" alone offers
// nothing.
test.each([
  ["a section and the rest", BOTH, ["ortho", GENERAL_SECTION]],
  ["one section", saved([filter("braces", "ortho")]), ["ortho"]],
  ["only filters without one", saved([filter("pain", null), filter("old", "gone")]), []],
  ["a clinic without sections yet", { ...BOTH, migrationPending: true }, []],
  ["filters that can't be read", { ...BOTH, filters: [], status: "error" as const }, []],
])("sections are offered where they sort something: %s", (_, pf, keys) => {
  expect(offeredSections(pf, false, "Other").map(({ key }) => key)).toEqual(keys);
});

// A filter outranks its section. While the filters can't be read, an unknown filter id is kept,
// because nothing shows that it was deleted, but its section is dropped.
test.each([
  ["a filter", { filterId: "braces" }, BOTH, { filterId: "braces" }],
  ["a filter in its section", { filterId: "braces", sectionKey: "ortho" }, BOTH, { filterId: "braces" }],
  ["a section", { sectionKey: "ortho" }, BOTH, { sectionKey: "ortho" }],
  ["the rest", { sectionKey: GENERAL_SECTION }, BOTH, { sectionKey: "-" }],
  ["what is gone", { filterId: "gone", sectionKey: "gone" }, BOTH, undefined],
  [
    "a filter that nobody can look up",
    { filterId: "gone", sectionKey: "ortho" },
    saved([], { status: "error" }),
    { filterId: "gone" },
  ],
])("the clinic is asked for %s", (_, chosen, pf, selection) => {
  const choices = { ...NO_CHOICES, ...chosen };
  const effective = effectiveChoices(choices, pf, offeredSections(pf, false, "Other"));
  expect(selectionOf(effective, null)).toEqual(selection);
});

test("the active chip is always shown", () => {
  const chips = [..."abcdefghi"].map((id) => ({ id, label: id }));
  const ids = (activeId: string | null) => shownChips(chips, activeId, 4).map(({ id }) => id);
  // With a cap of 4, the ninth chip "i" is added as a fifth. An unknown id adds none.
  expect([ids(null), ids("b"), ids("i"), ids("gone")].map((shown) => shown.join(""))).toEqual([
    ...["abcd", "abcd", "abcdi", "abcd"],
  ]);
});
