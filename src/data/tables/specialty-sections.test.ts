/*
 * Runs the patterns of the section table against sample categories in English and Arabic, and
 * checks that field keys are distinct within each section.
 */
import { expect, test } from "vitest";
import { SPECIALTY_SECTIONS } from "./specialty-sections.ts";

test.each([
  ["Ortho follow-up", "ortho"],
  ["تقويم", "ortho"],
  ["Gum disease", "perio"],
  ["علاج عصب", "endo"],
  ["Wisdom tooth", "surg"],
  ["Crown and bridge", "prostho"],
  ["أسنان اطفال", "pedo"],
  ["TMJ pain", "oralmed"],
  ["Check-up", undefined],
])("for '%s' the history sheet offers examination, tooth chart and %s", (category, specialty) => {
  const offered = SPECIALTY_SECTIONS.filter(({ match }) => new RegExp(match, "i").test(category));
  // "Check-up" matches no specialty; `filter(Boolean)` drops its undefined, leaving "exam" and
  // "chart".
  expect(offered.map(({ id }) => id)).toEqual(["exam", "chart", specialty].filter(Boolean));
});

test("no two fields of a section store their text under the same name", () => {
  for (const { fields } of SPECIALTY_SECTIONS) {
    expect(new Set(fields.map(({ key }) => key)).size).toBe(fields.length);
  }
});
