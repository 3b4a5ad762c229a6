/*
 * Runs the examination cards and the section picker in a browser against a clinic kept in memory.
 * openChart sets up the stored sheet and labels, renders Examinations and waits for the first
 * card; the tests then press buttons as a person would. They check what is on the screen, what the
 * clinic has stored, and which key onReveal was given. Hidden sections live in localStorage and
 * onReveal is shared by all tests, so both are cleared before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Baseline, SectionLabel, Visit } from "../../../../data/records/patients.ts";
import { sectionInstances } from "../../../../data/tables/section-instances.ts";
import { NO_TEXTS } from "../../../../data/tables/visit-texts.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { useChart } from "../chart-context.tsx";
import { OPEN, PATIENT, renderInChart } from "../chart-fixture.tsx";
import { useHiddenSections } from "./hidden-sections.ts";
import { SectionPicker } from "./SectionPicker.tsx";
import { SpecialtySectionCard } from "./SpecialtySectionCard.tsx";

/**
 * Stands in for the page that would open a card, and just records the key it is asked for.
 */
const onReveal = vi.fn();

/** All examinations of the open chart, unfolded. */
function Examinations() {
  const { patient, baseline, sectionLabels } = useChart().records;
  // The id has to match the patientId that openChart stores.
  const hidden = useHiddenSections("p1");
  const labels = sectionLabels.last ?? [];
  // The picker and the cards get the same list, so a section that is hidden or added changes in
  // both at once.
  const instances = sectionInstances({
    patient: patient.last,
    baseline: baseline.last,
    labels,
    hidden: hidden.hidden,
  });
  return (
    <>
      <SectionPicker hidden={hidden} onReveal={onReveal} instances={instances} />
      {instances.map((instance) => (
        <SpecialtySectionCard key={instance.key} {...OPEN} onReveal={onReveal} instance={instance} />
      ))}
    </>
  );
}

/**
 * A live label for all patients in "endo", unless fields say otherwise, as they are spread last. A
 * second label needs its own id and its own fieldKey, because the two are set apart.
 */
const label = (fields: Partial<SectionLabel>): SectionLabel => ({
  ...{ id: "l1", sectionKey: "endo", fieldKey: "l1", label: "Isolation", scope: "global", patientId: null },
  ...{ sortOrder: 1, archivedAt: null, createdAt: "2026-01-01T00:00:00Z", ...fields },
});

/** A clinic that keeps what it is sent. */
async function openChart(stored: Partial<Baseline>, labels: SectionLabel[] = [], given: Given = {}) {
  // updateBaseline puts a new object here on every change, so a test has to call stored() again
  // after a write to see it.
  let baseline: Baseline = { patientId: "p1", ...stored };
  const db: Partial<ClinicData> = {
    // The condition "ortho" brings up the orthodontics card without anybody adding it.
    getPatient: async () => ({ ...PATIENT, dentalConditionCategory: "ortho" }),
    getBaseline: async () => baseline,
    updateBaseline: async (_id, changes) => (baseline = { ...baseline, ...changes }),
    // The very array of the test is returned, so a label that is pushed or replaced there shows up
    // in the next reading.
    listSectionLabels: async () => labels,
    ...given.db,
  };
  // The merged db comes after given, or given.db would replace the whole clinic instead of only
  // the calls it names.
  await renderInChart(<Examinations />, { ...given, db });
  await card("exam");
  return { stored: () => baseline };
}

/**
 * Waits until the card is rendered and returns a locator bound to that element. The id must match
 * in full, so "endo" never finds "endo::v2".
 */
const card = (instId: string) =>
  vi.waitFor(() => {
    const found = document.querySelector(`[data-sp="${instId}"]`);
    if (!found) throw new Error(`${instId} is not shown`);
    return page.elementLocator(found);
  });
/**
 * The ids of the cards in the order of the page, read at once and without waiting.
 */
const shown = () => [...document.querySelectorAll<HTMLElement>("[data-sp]")].map(({ dataset }) => dataset.sp);
const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(() => {
  localStorage.clear();
  onReveal.mockClear();
});

test("a section says what is filled in, and which fields staff have added", async () => {
  // The sheet still has a text under "old", whose label is archived below, and the second visit of
  // endo has nothing but its number.
  const specialty = { endo: { canals: "3", old: "Gutta-percha" }, "endo::v2": { _visit: "2" } };
  const labels = [
    label({}),
    label({ id: "old", fieldKey: "old", label: "Sealer", archivedAt: "2026-02-01T00:00:00Z" }),
  ];
  await openChart({ specialty, specialtyOn: ["endo::v2"] }, labels);
  const [endo, later, ortho] = [await card("endo"), await card("endo::v2"), await card("ortho")];
  // Two texts, canals and old, out of eight fields. The eight include Isolation, which is empty,
  // and the archived Sealer, which is shown because it has a text.
  await expect.element(endo.getByText("2 / 8")).toBeVisible();
  await expect.element(endo.getByText("Gutta-percha")).toBeVisible();
  await expect.element(endo.getByText("Read-only — label removed")).toBeVisible();
  // Only the field that still has its label can be changed or removed.
  expect(endo.getByRole("button", { name: /^(Edit label|Remove panel)$/ }).elements()).toHaveLength(2);
  expect(endo.getByRole("button", { name: "Edit: Sealer" }).elements()).toEqual([]);
  // The same archived label has no text in the later visit, so its field is left out there.
  expect(later.getByText("Sealer").elements()).toEqual([]);
  // The visit number isn't counted as a finding, so the badge gives the origin of the section
  // instead of a count.
  await expect.element(later.getByText("Added")).toBeVisible();
  await expect.element(ortho.getByText("For this case")).toBeVisible();
  // Only what was added by hand and is empty can be removed.
  expect(button("Remove empty section").elements()).toHaveLength(1);
});

test("the front desk writes findings, but adds no fields", async () => {
  await openChart({ specialtyOn: ["endo"] }, [label({})], { session: { role: "receptionist" } });
  const endo = await card("endo");
  await expect.element(endo.getByRole("button", { name: "Edit: Isolation" })).toBeVisible();
  // The pattern covers adding a panel as well as editing and removing one, in all the cards of the
  // page.
  expect(page.getByRole("button", { name: /panel|label/ }).elements()).toEqual([]);
});

test("a half-typed label stays when another one is opened, and each is saved on its own", async () => {
  const labels = [label({ sectionKey: "exam" })];
  // The changed label replaces the first entry of labels, so a later reading agrees with the
  // answer.
  const updateSectionLabel = vi.fn(
    async (_id, changes) => (labels[0] = { ...label({}), ...labels[0], ...changes }),
  );
  // The clinic gives out the id and the key itself, which is why they are set after the fields
  // that were sent.
  const createSectionLabel = vi.fn(async (fields) => {
    const made = label({ ...fields, id: "l2", fieldKey: "l2", sortOrder: 2 });
    labels.push(made);
    return made;
  });
  await openChart({}, labels, { db: { updateSectionLabel, createSectionLabel } });
  const exam = await card("exam");
  await exam.getByRole("button", { name: "Edit label" }).click();
  await exam.getByRole("textbox", { name: "Panel label" }).fill("Rubber dam");
  await exam.getByRole("button", { name: "Add panel" }).click();
  // The locator is looked up anew at each use and now matches two boxes: first the label being
  // changed, then the new one.
  const fields = exam.getByRole("textbox", { name: "Panel label" });
  await fields.nth(1).fill("  Breathing  ");
  await expect.element(fields.nth(0)).toHaveValue("Rubber dam");
  await userEvent.keyboard("{Enter}");
  await expect.element(exam.getByText("Breathing")).toBeVisible();
  // The spaces around the word are gone, and the scope is "patient", with which a new draft
  // begins. That scope also puts the id of the open patient into the request.
  expect(createSectionLabel.mock.lastCall?.[0]).toMatchObject({
    ...{ sectionKey: "exam", label: "Breathing", scope: "patient", patientId: "p1" },
  });
  await exam.getByRole("button", { name: "Save" }).click();
  await expect.element(exam.getByText("Rubber dam")).toBeVisible();
  // A label for all patients is sent with patientId null.
  expect(updateSectionLabel).toHaveBeenCalledWith("l1", {
    label: "Rubber dam",
    scope: "global",
    patientId: null,
  });
});

// Two tabs lead out of the text box before Enter is pressed, so the focus is on a control that
// disappears with the editor. It must then land on the button that opened it, and Escape from a
// new label must do the same for "Add panel".
test("people who use the keyboard go on from where they have just written", async () => {
  await openChart({});
  const overjet = button("Edit: Overjet");
  await overjet.click();
  await userEvent.keyboard("7 mm{Tab}{Tab}{Enter}");
  await expect.element(overjet).toMatchTextContent("7 mm");
  await expect.element(overjet).toHaveFocus();
  const addPanel = (await card("exam")).getByRole("button", { name: "Add panel" });
  await addPanel.click();
  await userEvent.keyboard("{Escape}");
  await expect.element(addPanel).toHaveFocus();
});

test("a section is repeated for a later visit and removed again, unless a colleague has written in it", async () => {
  const { stored } = await openChart({});
  const ortho = await card("ortho");
  await ortho.getByRole("button", { name: "Duplicate for a new visit" }).click();
  await vi.waitFor(() => expect(onReveal).toHaveBeenCalledWith("sp:ortho::v2"));
  await expect.element(button("Edit: Visit 2")).toBeVisible();

  const written = { _visit: "2", overjet: "7 mm" };
  // The colleague writes at the moment of the press. Any earlier, the next read would show it and take the button away.
  const colleagueWrites = () => Object.assign(stored(), { specialty: { "ortho::v2": written } });
  // In the capture phase the document hears the click before the button's own handler does, so the
  // text is already stored when the removal begins. It happens once, or later clicks would write
  // it again.
  document.addEventListener("click", colleagueWrites, { capture: true, once: true });
  await button("Remove empty section").click();
  await expect.element(page.getByText("A colleague has written in this section, so it stays.")).toBeVisible();
  // The refused removal still brings back the clinic's sheet, and so the colleague's finding
  // appears.
  await expect.element(page.getByText("7 mm")).toBeVisible();
  expect(stored().specialty).toEqual({ "ortho::v2": written });
});

/**
 * Only the number of visits matters in these tests, hence the cast from bare texts and an id.
 */
const visits = (count: number) =>
  Array.from({ length: count }, (_, place) => ({ ...NO_TEXTS, id: `v${place}` }) as Visit);

/** The chart reads `count` visits, and every later reading has one more. */
const openedAfter = (count: number) =>
  vi.fn(async () => visits(count + 1)).mockImplementationOnce(async () => visits(count));

// The third row has one visit, but the section itself stands for that one, so the number is raised
// to 2. In the last row no visits are known, either from the chart or from the second question,
// and the section falls back on the 4 of "ortho::v4". In the second row the chart has read five
// visits, and the question asked at the press finds six.
test.each([
  ["the newest visit's number", async () => visits(6), "6"],
  ["the number of a visit that reception has just opened", openedAfter(5), "6"],
  ["never that of the first visit", async () => visits(1), "2"],
  ["its own where the visits can't be read", async () => Promise.reject(new Error("→ 500")), "4"],
])("a repeated section has %s", async (_, getVisits, visitNo) => {
  // Only the third visit is switched on, yet the next one is v4: the gap at v2 isn't filled.
  const { stored } = await openChart({ specialtyOn: ["ortho::v3"] }, [], { db: { getVisits } });
  await button("Duplicate for a new visit").last().click();
  await vi.waitFor(() => expect(onReveal).toHaveBeenCalledWith("sp:ortho::v4"));
  expect(stored().specialty).toEqual({ "ortho::v4": { _visit: visitNo } });
});

test("a section that is repeated with a double click on a slow line opens, and there is one of it", async () => {
  // The chart's own reading of the visits hangs on this promise too, so nothing is known about
  // them when the button is pressed.
  const late = Promise.withResolvers<Visit[]>();
  const { stored } = await openChart({}, [], { db: { getVisits: () => late.promise } });
  await userEvent.dblClick((await card("ortho")).getByRole("button", { name: "Duplicate for a new visit" }));
  late.resolve(visits(3));
  await vi.waitFor(() => expect(onReveal).toHaveBeenCalledWith("sp:ortho::v2"));
  // The second click came while the first was still waiting for the visits, and it left no
  // "ortho::v3" behind.
  expect(stored().specialtyOn).toEqual(["ortho::v2"]);
});

test("a late answer doesn't lead people away from what they are writing", async () => {
  const late = Promise.withResolvers<Baseline>();
  const { stored } = await openChart({}, [], { db: { updateBaseline: () => late.promise } });
  const ortho = await card("ortho");
  await ortho.getByRole("button", { name: "Duplicate for a new visit" }).click();
  // Opening a field is the touch that tells the hook that somebody has gone on to something else.
  await ortho.getByRole("button", { name: "Edit: Overjet" }).click();
  late.resolve(Object.assign(stored(), { specialtyOn: ["ortho::v2"] }));
  // The new card proves that the answer has arrived. Without this wait the check below would pass
  // before anything had happened.
  await card("ortho::v2");
  expect(onReveal).not.toHaveBeenCalled();
});

test("the picker adds sections, hides those with findings only after a question, and gives the focus back", async () => {
  // Orthodontics has a finding and pedodontics has none, which decides whether the picker asks
  // before it takes a section away.
  const { stored } = await openChart({ specialty: { ortho: { overjet: "7 mm" } }, specialtyOn: ["pedo"] });
  const picker = button("Sections");
  const options = page.getByRole("dialog");
  await picker.click();
  await expect.element(options.getByRole("button", { name: "Examination" })).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(picker).toHaveFocus();

  await picker.click();
  await options.getByRole("button", { name: "Periodontics" }).click();
  await vi.waitFor(() => expect(onReveal).toHaveBeenCalledWith("sp:perio"));
  await picker.click();
  await options.getByRole("button", { name: "Pedodontics" }).click();
  // Pedodontics was empty and is switched off without a question, while perio, added just before,
  // stays.
  await vi.waitFor(() => expect(stored().specialtyOn).toEqual(["perio"]));

  await picker.click();
  await options.getByRole("button", { name: "Orthodontics" }).click();
  await expect.element(page.getByRole("alertdialog")).toBeVisible();
  // As long as the question is open, nothing has been hidden yet.
  expect(shown()).toContain("ortho");
  await button("Hide").click();
  await vi.waitFor(() => expect(shown()).toEqual(["exam", "chart", "perio"]));

  await picker.click();
  await options.getByRole("button", { name: "Orthodontics" }).click();
  await expect.element(page.getByText("7 mm")).toBeVisible();
  // Bringing a hidden section back reveals it just like a new one, and its finding was never
  // deleted.
  expect(onReveal).toHaveBeenLastCalledWith("sp:ortho");
});
