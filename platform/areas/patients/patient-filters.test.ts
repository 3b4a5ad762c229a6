/*
 * Checks the filters by which a clinic finds patients, and the sections that group them, through
 * the staff API alone apart from the patients' rows. Filters are made, changed, ordered and
 * removed one by one, while sections are saved as a whole list. The patient search then takes a
 * filter's id or a section's key and must find the patients whose condition or complaint has one
 * of the keywords. A second clinic appears in several tests, to show that neither side sees or
 * changes what belongs to the other.
 */
import { expect, test } from "vitest";
import type { FilterSection, Patient, PatientFilter } from "../../../src/data/records/patients.ts";
import { allAreas } from "../../all-areas.ts";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";

const FILTERS = "/api/staff/patient-filters";
const SECTIONS = "/api/staff/patient-filter-sections";

/**
 * The blanks around the label and the second keyword are there on purpose: what is stored has to
 * come back without them.
 */
const braces = { label: " Braces ", keywords: ["braces", " تقويم "], sectionKey: "ortho" };

/**
 * Fields in `filter` replace those of `braces`. A refused request gives undefined here, as only
 * the filter is handed on.
 */
const add = async (ask: Ask, filter: object): Promise<PatientFilter> =>
  (await ask("POST", FILTERS, { ...braces, ...filter })).body.filter;

/**
 * Keeps the order of the answer, so it also serves to check the sorting.
 */
const labels = async (ask: Ask): Promise<string[]> =>
  (await ask("GET", FILTERS)).body.filters.map((filter: PatientFilter) => filter.label);

test("all staff can make, change and remove the clinic's filters", async () => {
  const { as } = openClinic();
  const [reception, dentist] = [as("reception"), as("dentist")];
  expect((await dentist("GET", FILTERS)).body).toEqual({
    filters: [],
    sections: [],
    migrationPending: false,
  });

  const first = await add(reception, { clientRef: "a" });
  const stored = { label: "Braces", keywords: ["braces", "تقويم"], sectionKey: "ortho", sortOrder: 0 };
  expect(first).toEqual({ id: expect.any(String), ...stored });
  // The same `clientRef` again gives back the first filter instead of making another. That the
  // next one gets `sortOrder` 1 shows that the repeat took no place.
  expect(await add(reception, { clientRef: "a" })).toEqual(first);
  const second = await add(reception, { label: "Gums", sectionKey: null });
  expect(second).toMatchObject({ sectionKey: null, sortOrder: 1 });

  const path = `${FILTERS}/${first.id}`;
  const renamed = await dentist("PATCH", path, { label: "Aligners", keywords: ["aligner"] });
  // Fields that weren't sent, here the section and the place in the order, stay as they were.
  expect(renamed.body).toEqual({
    filter: { ...first, label: "Aligners", keywords: ["aligner"] },
  });
  // A null that is sent is a value to store, unlike a field left out: it takes the filter out of
  // its section.
  expect((await dentist("PATCH", path, { sectionKey: null })).body.filter.sectionKey).toBeNull();
  expect(await labels(reception)).toEqual(["Aligners", "Gums"]);

  expect((await dentist("DELETE", path)).status).toBe(200);
  expect(await labels(reception)).toEqual(["Gums"]);
  expect((await dentist("PATCH", path, { label: "Back again" })).status).toBe(404);
});

// A label of 61 characters and a keyword of 41 are refused. One blank keyword is enough to refuse
// the whole list.
test.each([
  ["label", " "],
  ["label", "a".repeat(61)],
  ["keywords", []],
  ["keywords", ["braces", " "]],
  ["keywords", ["a".repeat(41)]],
  ["keywords", "braces"],
])("a filter with the %s %j is refused", async (field, value) => {
  const ask = openClinic().as("reception");
  const refused = { status: 400, body: { error: "bad_request", detail: field } };
  expect(await ask("POST", FILTERS, { ...braces, [field]: value })).toMatchObject(refused);
  // Made with good values first, so that the change is refused for its field and not because the
  // filter is missing.
  const { id } = await add(ask, {});
  expect(await ask("PATCH", `${FILTERS}/${id}`, { [field]: value })).toMatchObject(refused);
});

test("filters keep the order that was sent, with those left out at the end", async () => {
  const { as } = openClinic();
  const reception = as("reception");
  const ids: string[] = [];
  for (const label of ["a", "b", "c", "d"]) ids.push((await add(reception, { label })).id);
  const foreign = (await add(as("secondOwner"), {})).id;
  const [a, , c] = ids;

  // An id that isn't found doesn't stop the others. c and a take the first places, b and d follow
  // in their earlier order, and another clinic's filter is reported just like one that doesn't
  // exist.
  const answer = await reception("POST", `${FILTERS}/reorder`, { order: [c, "gone", a, foreign] });
  const failed = ["gone", foreign].map((id) => ({ id, reason: "not_found" }));
  expect(answer.body).toEqual({ ok: false, failed });
  expect(await labels(reception)).toEqual(["c", "a", "b", "d"]);

  const clean = await reception("POST", `${FILTERS}/reorder`, { order: ids });
  expect(clean.body).toEqual({ ok: true, failed: [] });
  const { filters } = (await reception("GET", FILTERS)).body;
  // The places are numbered anew without gaps, so a filter added afterwards gets the last one.
  expect(filters.map((filter: PatientFilter) => filter.sortOrder)).toEqual([0, 1, 2, 3]);
  await add(reception, { label: "e" });
  expect(await labels(reception)).toEqual(["a", "b", "c", "d", "e"]);
});

test("sections are replaced as a whole, and a new one gets its key from the platform", async () => {
  const { as } = openClinic();
  const reception = as("reception");
  const ortho = { key: "ortho", label: "Orthodontics", labelAr: "تقويم" };
  const surgery = { label: "Surgery", labelAr: "قلع وجراحة" };
  const saved = await reception("PUT", SECTIONS, { sections: [surgery, ortho] });
  expect(saved.body).toEqual({ sections: [{ key: expect.any(String), ...surgery }, ortho] });

  // The keys go back as they came, with only the labels changed. They have to stay the same,
  // because filters name their section by key.
  const renamed = saved.body.sections.map((section: FilterSection) => ({ ...section, label: "New" }));
  await reception("PUT", SECTIONS, { sections: renamed });
  expect((await as("dentist")("GET", FILTERS)).body.sections).toEqual(renamed);
  expect((await as("secondOwner")("GET", FILTERS)).body.sections).toEqual([]);

  // In turn: no list, a blank label, the same key twice, the key "-", which the patient search
  // takes for "without a section", and 25 sections.
  for (const sections of [
    undefined,
    [{ label: " ", labelAr: "" }],
    [ortho, ortho],
    [{ ...ortho, key: "-" }],
    Array(25).fill(surgery),
  ]) {
    expect((await reception("PUT", SECTIONS, { sections })).status).toBe(400);
  }
  // A refused list must leave the saved sections untouched, since saving replaces all of them at
  // once.
  expect((await reception("GET", FILTERS)).body.sections).toEqual(renamed);
});

test("a section's name from earlier, longer than the editor takes now, can still be saved", async () => {
  // The label has 47 characters. The Arabic one may be empty, although a blank `label` is refused.
  const sections = [{ key: "ortho", label: "Orthodontics, braces and retainers for all ages", labelAr: "" }];
  expect((await openClinic().as("reception")("PUT", SECTIONS, { sections })).body).toEqual({ sections });
});

test("a filter finds patients whose complaint or condition has one of its words", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  const put = (fullName: string, condition: string, conditionAr = "", row = {}) =>
    putPatient(platform, {
      fullName,
      dentalConditionCategory: condition,
      dentalConditionCategoryAr: conditionAr,
      ...row,
    });
  // The keyword is in small letters, so this match needs upper and lower case to be folded.
  put("Ali", "Orthodontic BRACES");
  // Has the word "Braces" only as a name, which filters don't look at, so the first filter must
  // not find this patient.
  put("Braces", "", "أمراض اللثة");
  const omar = put("Omar", "");
  const complaint = { patientId: omar, chiefComplaint: "لثتي تنزف، وأريد تقويم" };
  await reception("POST", "/api/staff/baselines/intake", complaint);
  // This patient and the next would fit by their texts, but one is in another clinic and the other
  // is archived, so neither may turn up below.
  put("Foreign", "Braces", "تقويم اللثه", { clinicId: clinics.dhifaf.id });
  put("Gone", "Braces", "", { archivedAt: platform.clock.iso() });

  const ortho = await add(reception, {});
  // Ends in another letter than the patient's condition does, so it fits only because both are
  // folded. Its section is never saved, so the filter counts as having none.
  const gums = await add(reception, { keywords: ["اللثه", "gum"], sectionKey: "removed" });
  // Signs that mean something in search patterns must be looked for as they are. If one of them
  // fitted everything, Ali would turn up under "-". Only the last keyword is meant to find Omar
  // and Braces.
  await add(reception, { keywords: ["%", "_", "*", "?", '"', "ـ", "لث"], sectionKey: null });
  const foreign = await add(as("secondOwner"), {});
  await reception("PUT", SECTIONS, {
    sections: ["ortho", "empty"].map((key) => ({ key, label: key, labelAr: "" })),
  });

  // A filter or section that isn't found gives nobody, not everybody. Several conditions must all
  // hold: "-" gives Omar and Braces, the first filter Omar and Ali, so together only Omar is left.
  // The patient whose file was made later stands first, and both `from` and `to` include their own
  // day.
  const cases: [Record<string, string>, string[]][] = [
    [{ filterId: ortho.id }, ["Omar", "Ali"]],
    [{ filterId: gums.id }, ["Braces"]],
    [{ filterId: foreign.id }, []],
    [{ filterId: "unknown" }, []],
    [{ sectionKey: "ortho" }, ["Omar", "Ali"]],
    [{ sectionKey: "empty" }, []],
    [{ sectionKey: "removed" }, []],
    // all filters without a section, or whose section was removed
    [{ sectionKey: "-" }, ["Omar", "Braces"]],
    [{ sectionKey: "-", filterId: ortho.id }, ["Omar"]],
    [{ filterId: ortho.id, q: "al", from: "2025-03-09", to: "2025-03-09" }, ["Ali"]],
    [{ filterId: ortho.id, to: "2025-03-08" }, []],
  ];
  for (const [query, names] of cases) {
    const { body } = await reception("GET", `/api/staff/patients?${new URLSearchParams(query)}`);
    const found = body.map((patient: Patient) => patient.fullName);
    // The query is given as the message, so that a failure tells which case it was.
    expect(found, JSON.stringify(query)).toEqual(names);
  }

  // Once the complaint has changed or the filter is gone, the patient isn't found any more.
  await reception("POST", "/api/staff/baselines/intake", { ...complaint, chiefComplaint: "فحص" });
  // Only Ali is left: the condition still has the word, while Omar was found by the complaint
  // alone.
  expect((await reception("GET", `/api/staff/patients?filterId=${ortho.id}`)).body).toHaveLength(1);
  await reception("DELETE", `${FILTERS}/${ortho.id}`);
  expect((await reception("GET", `/api/staff/patients?filterId=${ortho.id}`)).body).toEqual([]);
});

test("another clinic's filter is not found", async () => {
  const { as } = openClinic();
  const { id } = await add(as("reception"), {});
  for (const method of ["PATCH", "DELETE"]) {
    expect((await as("secondOwner")(method, `${FILTERS}/${id}`, { label: "Mine" })).status).toBe(404);
  }
  // The filter still has its label, so neither the change nor the removal got through.
  expect(await labels(as("reception"))).toEqual(["Braces"]);
});

test("every filter of the demonstration clinic finds somebody", async () => {
  // With all areas the clinic opens with filters and sections of its own, unlike in the first
  // test, where both lists are empty.
  const ask = openClinic({}, allAreas).as("reception");
  const { filters, sections } = (await ask("GET", FILTERS)).body;
  expect(sections).toHaveLength(5);
  for (const { id, label } of filters as PatientFilter[]) {
    const found = (await ask("GET", `/api/staff/patients?filterId=${id}`)).body;
    expect(found.length, label).toBeGreaterThan(0);
    // The upper bound catches a filter whose keywords fit too many patients to be of use.
    expect(found.length, label).toBeLessThan(8);
  }
});
