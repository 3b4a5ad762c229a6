/*
 * Checks which examinations a chart shows, in which order and under which titles. A helper fills
 * in the patient and baseline, so a case names only what matters to it, and the table compares the
 * result as one short string. The other tests cover fields added by staff and the titles of later
 * visits.
 */
import { expect, test } from "vitest";
import type { Baseline, SectionLabel } from "../records/patients.ts";
import { sectionInstances, titleOf } from "./section-instances.ts";

type Given = {
  category?: string;
  categoryAr?: string;
  specialty?: Baseline["specialty"];
  on?: string[];
  hidden?: string[];
  labels?: SectionLabel[];
};

/**
 * Patient and baseline share the id "p1", which decides whether a patient's own label applies.
 * `specialty` and `on` may stay undefined; the function reads them as empty.
 */
const instancesOf = ({ category = "", categoryAr = "", specialty, on, hidden = [], labels = [] }: Given) =>
  sectionInstances({
    patient: { id: "p1", dentalConditionCategory: category, dentalConditionCategoryAr: categoryAr },
    baseline: { patientId: "p1", specialty, specialtyOn: on },
    labels,
    hidden,
  });

// "+" marks a section that is shown only because staff have switched it on.
test.each<[what: string, given: Given, shown: string]>([
  ["nothing is known of the patient", {}, "chart"],
  ["the condition calls for a section", { category: "ORTHO" }, "exam chart ortho"],
  ["only the Arabic condition is known", { categoryAr: "التهاب اللثة" }, "exam chart perio"],
  ["a section holds findings", { specialty: { endo: { canals: "3" } } }, "chart endo"],
  ["a section holds empty findings", { specialty: { endo: { canals: "" } } }, "chart"],
  ["staff have switched sections on", { on: ["pedo", "endo"] }, "chart endo+ pedo+"],
  ["a section is on, and has findings", { on: ["endo"], specialty: { endo: { canals: "3" } } }, "chart endo"],
  ["sections are hidden", { category: "ortho", on: ["endo"], hidden: ["exam", "chart", "endo"] }, "ortho"],
  [
    "later visits stand behind their section, by number",
    { category: "ortho", on: ["ortho::v10", "ortho::v2"], specialty: { "ortho::v3": {}, exam: {} } },
    "exam chart ortho ortho::v2+ ortho::v3+ ortho::v10+",
  ],
  [
    "a visit's number was typed, also in Arabic digits, and one is no number",
    {
      on: ["endo::v2", "endo::v3", "endo::v4"],
      specialty: { endo: { canals: "3" }, "endo::v2": { _visit: "٧" }, "endo::v3": { _visit: "abc" } },
    },
    "chart endo endo::v3+ endo::v4+ endo::v2+",
  ],
  [
    "the sections of later visits are not shown themselves",
    { on: ["perio::v2", "gone::v2", "endo::v3", "endo::v2"], hidden: ["endo::v2"] },
    "chart perio::v2+ endo::v3+",
  ],
])("the examinations of a chart when %s", (_what, given, shown) => {
  // Later visits are always `manual`, so they always carry the "+". A typed `_visit` outranks the
  // key when sorting: "٧" puts `endo::v2` at 7, behind v3 and v4, while "abc" falls back to the 3
  // in its key.
  const keys = instancesOf(given).map(({ instId, manual }) => instId + (manual ? "+" : ""));
  expect(keys.join(" ")).toBe(shown);
});

/**
 * Labels tie on `sortOrder` and `createdAt` unless a test overrides them; `fields` is spread last
 * so that its values win.
 */
const label = (fields: Partial<SectionLabel>): SectionLabel => ({
  id: `id of ${fields.fieldKey}`,
  sectionKey: "endo",
  fieldKey: "mine",
  label: `Label of ${fields.fieldKey}`,
  scope: "global",
  patientId: null,
  sortOrder: 1,
  archivedAt: null,
  createdAt: "2026-01-01T00:00:00Z",
  ...fields,
});

test("staff's own fields come last; one that no longer applies stays readable where it is filled", () => {
  // The chart section comes first and is skipped. The texts sit only in the later visit, yet they
  // keep "theirs" and "archived" in the shared definition; "blank" holds just a space, which is
  // trimmed away. "early" and "late" tie on `sortOrder` 1, so `createdAt` decides.
  const [, endo] = instancesOf({
    on: ["endo"],
    specialty: { "endo::v2": { theirs: "of another patient", archived: "x", blank: " " } },
    labels: [
      label({ fieldKey: "late", createdAt: "2026-01-02T00:00:00Z" }),
      label({ fieldKey: "early" }),
      label({ fieldKey: "mine", scope: "patient", patientId: "p1", sortOrder: 0 }),
      label({ fieldKey: "theirs", scope: "patient", patientId: "p2", sortOrder: 2 }),
      label({ fieldKey: "archived", archivedAt: "2026-01-03T00:00:00Z", sortOrder: 3 }),
      label({ fieldKey: "blank", archivedAt: "2026-01-03T00:00:00Z" }),
      label({ fieldKey: "elsewhere", sectionKey: "ortho" }),
    ],
  });
  const own = endo?.def.fields.filter(({ custom }) => custom);
  expect(own?.map(({ key, custom }) => key + (custom?.readOnly ? " (read-only)" : ""))).toEqual([
    "mine",
    "early",
    "late",
    "theirs (read-only)",
    "archived (read-only)",
  ]);
  // `toBe` compares identity: no built-in field may follow the last of staff's own.
  expect(endo?.def.fields.at(-1)).toBe(own?.at(-1));
});

test("a later visit is called by its number", () => {
  const titles = instancesOf({ on: ["endo", "endo::v2"] }).map((shown) => titleOf(shown, true, "زيارة"));
  expect(titles.slice(1)).toEqual(["علاج الجذور", "علاج الجذور · زيارة 2"]);
});
