/*
 * Runs the treatment plan panel and the patient summary in a real browser, against a clinic made
 * of plain functions. `openPlan` and `openSummary` build that clinic, render the component inside
 * a chart and hand back the mocks that a test checks afterwards. The plan's clinic keeps what is
 * written to it, so a later read finds it. Failures and delays come from functions that a test
 * passes in, or sets on a mock before the press that calls it. Checks that something is absent
 * come after a wait for something visible, since an empty page would pass them too.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Note } from "../../../../data/records/chart.ts";
import type { Baseline, PlanStep } from "../../../../data/records/patients.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { comeBack } from "../../../../kit/come-back-fixture.ts";
import { OPEN, renderInChart } from "../chart-fixture.tsx";
import { PlanPanel } from "./PlanPanel.tsx";
import { SummaryCard } from "./SummaryCard.tsx";

/**
 * The id comes from the stage, as in "s-current", so two steps of one stage need an id of their
 * own. What is given goes last and wins.
 */
const step = (stage: PlanStep["stage"], given: Partial<PlanStep> = {}): PlanStep => ({
  id: `s-${stage}`,
  patientId: "p1",
  stage,
  title: `The ${stage} step`,
  notes: "",
  archivedAt: null,
  ...given,
});

const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * A locator looks for its element each time it is used, so these can be shared by all tests and
 * still find a form that was opened again.
 */
const title = page.getByPlaceholder(/^Step title/);
const notes = page.getByPlaceholder(/^Focused notes/);
/**
 * Built as a staff failure so that the code under test can read the status from it, for example
 * 409 for a stage that is taken.
 */
const refused = (status: number) => Promise.reject(staffFailure("/plan-steps", status));

/**
 * Folding takes the panel out of the page altogether, so a text that survives must be kept outside
 * of it.
 */
function FoldingPanel() {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setOpen(!isOpen)}>
        Fold
      </button>
      {isOpen && <PlanPanel />}
    </>
  );
}

async function openPlan(steps: PlanStep[], db: Partial<ClinicData> = {}) {
  // Replaced by a new array on each write and never changed in place, so a list that the chart has
  // already received stays as it was.
  let stored = steps;
  const writes = {
    addPlanStep: vi.fn(async (_: string, fields: Partial<PlanStep>) => {
      // The order matters: the fields that were sent replace the defaults, and the id goes last so
      // that the new step can be recognized as "new".
      const added = { ...step("next"), ...fields, id: "new" };
      stored = [...stored, added];
      return added;
    }),
    updatePlanStep: vi.fn(async (id: string, changes: Partial<PlanStep>) => {
      stored = stored.map((one) => (one.id === id ? { ...one, ...changes } : one));
      // The cast hides that an unknown id would give undefined, so tests should save only steps
      // that are stored here.
      return stored.find((one) => one.id === id) as PlanStep;
    }),
  };
  // What the test passes goes last and replaces the default of the same name. The mock returned
  // for that name is then never called.
  await renderInChart(<FoldingPanel />, { db: { getPlanSteps: async () => stored, ...writes, ...db } });
  return writes;
}

test("a step is written in place, and only what was changed is sent", async () => {
  // A title of nothing but a space counts as no title, which is why the button below reads
  // "(untitled)".
  const { addPlanStep, updatePlanStep } = await openPlan([step("past"), step("current", { title: " " })]);
  await expect.element(button("(untitled)")).toBeVisible();
  await button("+ Add step").click();
  await title.fill("Retainer ");
  await button("Save").click();
  await button("Retainer").click();
  // The space after "Retainer" is gone, because the title is trimmed before it is sent.
  expect(addPlanStep.mock.calls).toEqual([
    ["p1", { stage: "next", title: "Retainer", notes: "", clientRef: expect.any(String) }],
  ]);
  await notes.fill("Upper only");
  await button("Save").click();
  // After saving, the focus returns to the step's button, so somebody at the keyboard doesn't lose
  // their place.
  await expect.element(button("Retainer")).toHaveFocus();
  await expect.element(page.getByText("Upper only")).toBeVisible();
  // The title is left out because it didn't change. `seen` carries the notes as they were before,
  // here empty.
  expect(updatePlanStep.mock.calls).toEqual([["new", { notes: "Upper only", seen: { notes: [""] } }]]);
});

test("a step that somebody else has added meanwhile is not written over, and the text stays", async () => {
  // 409 is the one status that gets its own message when a step is added. Others get the general
  // one.
  await openPlan([], { addPlanStep: () => refused(409) });
  await button("+ Add step").first().click();
  await title.fill("Crown on 16");
  await button("Save").click();
  await expect.element(page.getByText("Step already exists")).toBeVisible();
  await expect.element(title).toHaveValue("Crown on 16");
});

test("a text that is typed back after a save without an answer is sent, because the clinic may have the other one", async () => {
  const { updatePlanStep } = await openPlan([step("current")]);
  // Taken before the mock is changed, so that the replacement can still store the step as usual.
  const store = updatePlanStep.getMockImplementation();
  // The first save reaches the clinic and only its answer is lost: the title is stored as "Crown",
  // yet the caller gets a 502.
  updatePlanStep.mockImplementationOnce(async (...given) => {
    await store?.(...given);
    return refused(502);
  });
  await button("The current step").click();
  await title.fill("Crown");
  await button("Save").click();
  await expect.element(page.getByText(/^The clinic hasn’t confirmed this/)).toBeVisible();
  await title.fill("The current step");
  await button("Save").click();
  await expect.element(button("The current step")).toBeVisible();
  // The title equals the one first loaded, so a plain comparison would find no change and leave
  // "Crown" at the clinic. `seen` lists both titles that the clinic may hold: the loaded one and
  // the one whose answer was lost.
  expect(updatePlanStep).toHaveBeenLastCalledWith("s-current", {
    title: "The current step",
    seen: { title: ["The current step", "Crown"] },
  });
});

test("somebody who types on while a new step is saved stays in the field that they are in", async () => {
  // Keeps the save open until the test resolves it, which leaves time to type in between.
  const answer = Promise.withResolvers<PlanStep>();
  const stored: PlanStep[] = [];
  // Each read gets a copy, so the later push reaches the chart through an answer or a new read,
  // not through a list it already holds.
  await openPlan([], { addPlanStep: () => answer.promise, getPlanSteps: async () => [...stored] });
  await button("+ Add step").last().click();
  await title.fill("Crown");
  await button("Save").click();
  await notes.fill("Shade");
  // Stored before the answer arrives, so that a reload after the save finds the step too.
  stored.push(step("next", { title: "Crown" }));
  answer.resolve(step("next", { title: "Crown" }));
  // The button can be pressed again only once the save is over. Typing earlier would not test what
  // happens to the field afterwards.
  await expect.element(button("Save")).toBeEnabled();
  // Goes to whatever has the focus. `fill` would focus the field itself and hide that the focus
  // was lost.
  await userEvent.keyboard(" A2");
  await expect.element(notes).toHaveValue("Shade A2");
  await expect.element(title).toHaveValue("Crown");
});

test("somebody who types in a step stays in their field when a colleague moves the plan on", async () => {
  let steps = [step("current"), step("next")];
  const { updatePlanStep } = await openPlan(steps, { getPlanSteps: async () => steps });
  await button("The next step").click();
  await notes.fill("Shade");
  // The same two ids, each one stage further. Text kept by stage would now end up at the wrong
  // step.
  steps = [step("past", { id: "s-current" }), step("current", { id: "s-next", title: "The next step" })];
  comeBack();
  // Shows that the new plan has arrived. Without this wait the typing could come before the
  // change.
  await expect.element(button("The past step")).toBeVisible();
  await userEvent.keyboard(" A2");
  await expect.element(notes).toHaveValue("Shade A2");
  await button("Save").click();
  // Polled because the press may return before the write is called, and until then there is no
  // first call. The id is still that of the step where typing began.
  await expect.poll(() => updatePlanStep.mock.calls[0]).toMatchObject(["s-next", { notes: "Shade A2" }]);
});

test("a half typed step stays while another is open, and while the plan is folded", async () => {
  await openPlan([step("current"), step("next")]);
  await button("The current step").click();
  await title.fill("Half");
  await button("The next step").click();
  await expect.element(page.getByText("Change not saved")).toBeVisible();
  await expect.element(title).toHaveValue("The next step");
  await button("The current step").click();
  // The first press removes the panel and the second builds it anew, with the same step open and
  // its text in place.
  await button("Fold").click();
  await button("Fold").click();
  await expect.element(title).toHaveValue("Half");
});

test("the plan moves on once, however often its answer gets lost", async () => {
  const moved = [step("past", { id: "s-current" })];
  const advancePlanSteps = vi.fn<ClinicData["advancePlanSteps"]>(async () => moved);
  // Only the first call fails. The question stays open after it, so the next press answers the
  // same question.
  advancePlanSteps.mockImplementationOnce(() => refused(502));
  await openPlan([step("current")], { advancePlanSteps });
  await button(/^Advance plan/).click();
  await button("Advance plan").click();
  await expect.element(page.getByText(/^The clinic hasn’t confirmed this/)).toBeVisible();
  await button("Advance plan").click();
  await expect.element(page.getByText("Plan advanced")).toBeVisible();
  const [first, second] = advancePlanSteps.mock.calls;
  // Equal in everything, the `clientRef` included: the second request repeats the first instead of
  // asking for another move.
  expect(second).toEqual(first);
});

// The question starts from "s-current", whose next stage is past. An answer with that step in past
// is the move that was wanted; any other stage, here next, means the plan has gone a different
// way.
test.each([
  ["as far as wanted", "past", "Plan advanced"],
  ["further", "next", /^A colleague had moved the plan on already/],
] as const)("a plan that a colleague has moved on %s is told so", async (_, stage, told) => {
  const advancePlanSteps = vi.fn(async () => [step(stage, { id: "s-current" })]);
  await openPlan([step("current"), step("next")], { advancePlanSteps });
  await button(/^Advance plan/).click();
  await button("Advance plan").click();
  await expect.element(page.getByText(told)).toBeVisible();
  expect(advancePlanSteps).toHaveBeenCalledExactlyOnceWith("p1", {
    clientRef: expect.any(String),
    from: "s-current",
  });
});

// Only a live step that is not yet past can be advanced, so a past step and an archived one both
// leave the button out.
test.each([
  ["nothing", false, []],
  ["a past step", false, [step("past")]],
  ["a next step", true, [step("next")]],
  ["an archived step", false, [step("next", { archivedAt: "2025-03-09T08:00:00Z" })]],
])("a plan with %s can be advanced: %s", async (_, canAdvance, steps) => {
  // Null is the clinic's answer that there was nothing to move. It is no failure, and has its own
  // message.
  await openPlan(steps, { advancePlanSteps: async () => null });
  // Waits until the plan is there, because the count below is taken once and would also be 0 on a
  // page that is still loading.
  await expect.element(button("+ Add step").first()).toBeVisible();
  expect(button(/^Advance plan/).elements()).toHaveLength(canAdvance ? 1 : 0);
  if (!canAdvance) return;
  await button(/^Advance plan/).click();
  await button("Advance plan").click();
  await expect.element(page.getByText("Nothing to advance")).toBeVisible();
});

/**
 * The body serves as the id, so notes within one test need different bodies. The cast covers the
 * fields left out here.
 */
const note = (visibility: Note["visibility"], body: string) =>
  ({ id: body, body, visibility, authorName: "Dr. Sara" }) as Note;
const summary = page.getByText("Patient summary");
const add = button("+ Add a plan step");

async function openSummary(
  sheet: Partial<Baseline>,
  steps: PlanStep[],
  written: Note[],
  db?: Partial<ClinicData>,
) {
  const onAdd = vi.fn();
  const clinic = {
    // The sheet may be empty, which stands for a patient about whom nothing is recorded yet.
    getBaseline: async () => ({ patientId: "p1", ...sheet }),
    getPlanSteps: async () => steps,
    getAnnotations: async () => written,
    ...db,
  };
  await renderInChart(<SummaryCard {...OPEN} onAdd={onAdd} />, { db: clinic });
  return onAdd;
}

// The steps are given as next, past and an archived current one: the card must sort them by stage
// and drop the archived one.
test("the summary shows the live steps in order, and the notes that everybody may see", async () => {
  await openSummary(
    { chiefComplaint: "Pain", drugAllergy: "Penicillin" },
    [
      step("next", { notes: "in May" }),
      step("past", { title: "" }),
      step("current", { archivedAt: "2025-03-09" }),
    ],
    [note("shared", "Calls himself"), note("private", "Secret"), note("pinned", "Needs a cushion")],
  );
  await expect.element(summary).toBeVisible();
  // Text content joins neighboring elements without a space, hence "Past(untitled)": the stage
  // label followed directly by the title.
  expect(
    [...document.querySelectorAll("[data-acc-body] :is(p, li)")].map((line) => line.textContent.trim()),
  ).toEqual([
    "CC · Pain",
    "Penicillin",
    "Past(untitled)",
    "Next plannedThe next step — in May",
    "Calls himself — Dr. Sara",
    "Needs a cushion — Dr. Sara",
  ]);
});

// The Arabic text for "none" becomes the full sentence. The second text begins like a denial but
// names an allergy, so it must stay word for word.
test.each([
  ["لا يوجد", "No known drug allergy"],
  ["No known allergies except latex", "No known allergies except latex"],
])('the allergy text "%s" is shown as "%s"', async (drugAllergy, shown) => {
  await openSummary({ drugAllergy }, [step("past")], []);
  await expect.element(page.getByText(shown)).toBeVisible();
});

test("a chart without live steps and shared notes has only the button that leads to the plan", async () => {
  const onAdd = await openSummary(
    { chiefComplaint: "Pain" },
    [step("past", { archivedAt: "2025-03-09" })],
    [note("private", "Secret")],
  );
  await add.click();
  expect(onAdd).toHaveBeenCalledOnce();
  expect(summary.elements()).toEqual([]);
});

// The name of the read is used as the key, so each case fails one of the two reads while the other
// gives an empty list.
test.each(["getPlanSteps", "getAnnotations"])(
  "while %s fails nobody is asked to begin the plan",
  async (read) => {
    await openSummary({ chiefComplaint: "Pain" }, [], [], { [read]: () => refused(500) });
    await expect.element(button("Try again")).toBeVisible();
    await expect.element(page.getByText("CC · Pain")).toBeVisible();
    expect(add.elements()).toEqual([]);
  },
);

test("when neither plan nor notes can be read, that is said once, and one press reads both again", async () => {
  // Refuses the first read only, so the press on "Try again" succeeds.
  const getPlanSteps = vi.fn(async () => [step("past")]).mockImplementationOnce(() => refused(503));
  const getAnnotations = vi
    .fn(async () => [note("shared", "Calls himself")])
    .mockImplementationOnce(() => refused(503));
  await openSummary({}, [], [], { getPlanSteps, getAnnotations });
  // A click needs exactly one matching button, so this line also fails if plan and notes each show
  // their own.
  await button("Try again").click();
  await expect.element(page.getByText("The past step")).toBeVisible();
  await expect.element(page.getByText("Calls himself")).toBeVisible();
});
