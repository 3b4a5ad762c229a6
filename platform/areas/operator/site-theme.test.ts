/*
 * The operator sets a clinic's theme through one route, and the tests look at the result from
 * outside: in the site's brand, in its footer and in the operator's trail. openTheme gathers these
 * views around a fresh clinic. A refused theme has to leave all that is checked as it was.
 */
import { expect, test } from "vitest";
import { THEME_LAB_PRESETS } from "../../../src/site-theme/lab-controls.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics } from "../../seed/people.ts";

const clinicId = clinics.nakhla.id;

function openTheme() {
  const clinic = openClinic();
  const operator = clinic.as("operator");
  // Palette and grade are sent as null unless given. korvaleUrl has no default here, so a call
  // without it leaves the field out, which isn't the same as sending null.
  const set = async (given: object) =>
    (
      await operator("POST", "/api/staff/superadmin/theme", {
        clinicId,
        palette: null,
        grade: null,
        ...given,
      })
    ).body;
  /** As patients and visitors get it. */
  const shown = async () => (await clinic.ask("GET", "/api/site/brand")).body;
  // Undefined when the page has no link with that attribute.
  const footer = async () =>
    /<a href="([^"]*)"[^>]*data-site-credit/.exec((await clinic.ask("GET", "/site")).body)?.[1];
  return { ...clinic, operator, set, shown, footer };
}

test("the clinic's site has the colours of the lab, and a reset takes away only those", async () => {
  const { set, shown, operator } = openTheme();
  const grade = { seed: "#0B7A52", lab: THEME_LAB_PRESETS[0]?.params };
  // The second time, because the first answer got lost.
  for (let time = 0; time < 2; time++) {
    expect(await set({ palette: "plum", grade })).toEqual({
      ...{ ok: true, palette: "plum", brandGrade: grade, korvaleUrl: null },
    });
  }
  expect(await shown()).toMatchObject({ palette: "plum", brandGrade: grade });
  // The two nulls act differently: a null grade removes the grade, while a null palette keeps
  // plum.
  expect(await set({})).toMatchObject({ palette: "plum", brandGrade: null });
  expect(await shown()).toMatchObject({ palette: "plum", brandGrade: null });
  const { body } = await operator("GET", "/api/staff/superadmin/audit");
  // Three calls, two entries: repeating the same theme isn't recorded again. The last row is the
  // oldest, the first change.
  expect(body.rows).toHaveLength(2);
  expect(body.rows.at(-1)).toMatchObject({
    ...{ action: "brand_grade", clinicId, detail: { after: { palette: "plum", brandGrade: grade } } },
  });
});

test("the credit in the footer leads where the operator says, or else to the platform", async () => {
  const { set, footer } = openTheme();
  expect(await footer()).toBe("/");
  // The capitals have to come back as typed, although a scheme means the same in either case.
  const korvaleUrl = "HTTPS://korvale.example/?a=1";
  expect(await set({ korvaleUrl })).toMatchObject({ korvaleUrl });
  // What isn't sent stays.
  expect(await set({ palette: "sapphire" })).toMatchObject({ korvaleUrl });
  expect(await footer()).toBe(korvaleUrl);
  expect(await set({ korvaleUrl: null })).toMatchObject({ korvaleUrl: null });
});

// "constructor" is a name that plain objects inherit, so a careless lookup among the palettes
// would find it. The long address has 601 characters.
test.each([
  { palette: "gold" },
  { palette: "constructor" },
  { grade: { seed: "0b7a52" } },
  { grade: { seed: "#0b7a5" } },
  { grade: { seed: "red;}" } },
  { grade: { lab: THEME_LAB_PRESETS[0]?.params } },
  { grade: { seed: "#0b7a52", lab: { hue: 361 } } },
  { korvaleUrl: "http://korvale.example" },
  { korvaleUrl: "https://korvale.example/a b" },
  { korvaleUrl: `https://${"a".repeat(593)}` },
  { korvaleUrl: "" },
])("a theme that no site can show is refused whole: %j", async (wrong) => {
  const { set, shown, operator } = openTheme();
  const before = await shown();
  // The palette is valid in the rows that don't replace it, so storing field by field would let
  // plum through before the wrong field is met.
  expect(await set({ palette: "plum", ...wrong })).toEqual({ error: "invalid" });
  expect(await shown()).toEqual(before);
  expect((await operator("GET", "/api/staff/superadmin/audit")).body.rows).toEqual([]);
});
