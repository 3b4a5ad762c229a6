/*
 * Tests the head of a patient's chart in a browser: names, contact chips, sex, complaint, portal
 * username and the three stages of the treatment plan. Each test calls open, which renders Head
 * over a clinic in memory and returns the spies for the two kinds of update. The test then presses
 * and types, and compares the screen with what was sent. Whether the plan's card is open is
 * remembered in localStorage, so that is cleared before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Baseline, Patient, PlanStep } from "../../../../data/records/patients.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { PATIENT, renderInChart } from "../chart-fixture.tsx";
import { ChartHead } from "./ChartHead.tsx";
import { usePlanCard } from "./use-plan-card.ts";
import "../../../../shell/boot/global.css";

/**
 * Holds the plan's state above ChartHead, so that a second button can open the card from outside
 * through plan.show.
 */
function Head() {
  const plan = usePlanCard();
  return (
    <>
      <ChartHead plan={plan} />
      <button type="button" onClick={plan.show}>
        add to the plan
      </button>
    </>
  );
}

/**
 * A request that is never answered, which keeps a reading in its waiting state for the whole test.
 */
const never = () => new Promise<never>(() => {});
/**
 * Without exact, a name matches as a part and in any case, so "Male" also finds "Female".
 */
const button = (name: string | RegExp, exact = false) => page.getByRole("button", { name, exact });

/** A clinic that keeps what is changed. */
function open(patient: Partial<Patient> = {}, given: Given = {}, sheet: Partial<Baseline> = {}) {
  // Both records are replaced on every update, and the getters read the variable afresh, so a
  // later reading returns what was written.
  let file = { ...PATIENT, ...patient };
  let history: Baseline = { patientId: "p1", ...sheet };
  const updatePatient = vi.fn(
    async (_id: string, changes: Partial<Patient>) => (file = { ...file, ...changes }),
  );
  const updateBaseline = vi.fn(
    async (_id: string, changes: Partial<Baseline>) => (history = { ...history, ...changes }),
  );
  const db = {
    getPatient: async () => file,
    getBaseline: async () => history,
    updatePatient,
    updateBaseline,
  };
  // Calls in given.db win over the ones above. A test that passes its own updatePatient must look
  // at its own spy, as the one returned here is then never called.
  const view = renderInChart(<Head />, { ...given, db: { ...db, ...given.db } });
  return view.then((shown) => ({ ...shown, updatePatient, updateBaseline }));
}

beforeEach(() => localStorage.clear());

// Each row has the language, changes to the patient, the name in the heading, the second name or
// null, and the field that the pencil writes. Without an Arabic name the heading falls back to
// fullName, and the pencil must follow it there; two equal names are shown once.
test.each([
  ["en", {}, "Ali Hassan", "علي حسن", "fullName"],
  ["ar", {}, "علي حسن", "Ali Hassan", "fullNameAr"],
  ["ar", { fullNameAr: "" }, "Ali Hassan", null, "fullName"],
  ["en", { fullNameAr: "Ali Hassan" }, "Ali Hassan", null, "fullName"],
] as const)("in %s, of a patient with %j, the pencil edits the name in the heading", async (...row) => {
  const [lang, patient, name, other, field] = row;
  const { updatePatient } = await open(patient, { lang });
  const heading = page.getByRole("heading", { level: 2 });
  await expect.element(heading).toMatchTextContent(name);
  // With no element after the heading's parent the chain gives undefined, which is turned into the
  // null of the table.
  expect(heading.element().parentElement?.nextElementSibling?.textContent ?? null).toBe(other);
  const pencil = button(lang === "ar" ? "تعديل الاسم" : "Edit name");
  await pencil.click();
  await userEvent.keyboard("{End} 2{Enter}");
  await expect.element(heading).toMatchTextContent(`${name} 2`);
  // Beside the new name goes the one that was there when editing began: "Ali Hassan 2" is sent
  // with "Ali Hassan" as seen.
  expect(updatePatient.mock.calls).toEqual([["p1", { [field]: `${name} 2`, seen: { [field]: [name] } }]]);
  await expect.element(pencil).toHaveFocus();
});

test("the phone can be called, and changed beside it", async () => {
  const { updatePatient } = await open();
  const call = page.getByRole("link", { name: "Call +964 770 123 4567" });
  // The label spells the number with its country code, while the link dials it in the local form.
  await expect.element(call).toHaveAttribute("href", "tel:07701234567");
  await button("Edit: Mobile phone").click();
  const field = page.getByRole("textbox", { name: "Mobile phone" });
  // The field offers the number as it is stored, not as the chip displays it.
  await expect.element(field).toHaveValue(PATIENT.mobilePhone);
  // A second press on the chip takes nothing from what was typed.
  await field.fill("0771 765 4321");
  // Pressing the chip while its field is open saves the typed number, and the count below shows
  // that it is sent just once.
  await button("Edit: Mobile phone").click();
  await expect.element(page.getByRole("link", { name: "+964 771 765 4321" })).toBeVisible();
  expect(updatePatient).toHaveBeenCalledOnce();
});

test("on a phone, the name stays as it is while a text below it is changed", async () => {
  await page.viewport(390, 844);
  await open();
  const heading = page.getByRole("heading", { level: 2 });
  await expect.element(heading).toBeVisible();
  // toJSON makes a plain object. The values of a DOMRect are getters of its prototype, which a
  // comparison with toEqual would not see.
  const place = () => heading.element().getBoundingClientRect().toJSON();
  const before = place();
  await button("Edit: Mobile phone").click();
  await expect.element(page.getByRole("textbox", { name: "Mobile phone" })).toBeVisible();
  expect(place()).toEqual(before);
});

test("a patient without phone, age, complaint and condition has a chip for each that adds it", async () => {
  await open({ mobilePhone: "", age: null });
  await expect.element(button("Chief complaint")).toBeVisible();
  for (const name of ["Mobile phone", "Add age", "Condition category"]) {
    await expect.element(button(name)).toBeVisible();
  }
  // Without a number there must be no link to call.
  expect(page.getByRole("link").elements()).toEqual([]);
});

test("pressing the sex twice while the first change is being saved changes it once, and nothing else", async () => {
  const answer = Promise.withResolvers<Patient>();
  const updatePatient = vi.fn(() => answer.promise);
  const getPatient = vi.fn(async () => PATIENT);
  await open({}, { db: { updatePatient, getPatient } });
  // The answer is held back, so the second press falls into the time of the first save.
  await button("Male").click();
  await button("Male").click();
  // From here on no reading is answered, so whatever changes on the screen comes from the answer
  // to the update.
  getPatient.mockImplementation(never);
  // An answer from before the phone was changed.
  answer.resolve({ ...PATIENT, sex: "female", mobilePhone: "0770 000 0000" });
  await expect.element(button("Female")).toBeVisible();
  expect(updatePatient.mock.calls).toEqual([["p1", { sex: "female" }]]);
  // The answer carries another phone number, but only the sex is taken over from it.
  await expect.element(page.getByRole("link", { name: "+964 770 123 4567" })).toBeVisible();
});

test("a tap on the sex can be undone from its message", async () => {
  await open();
  await button("Male").click();
  await expect.element(button("Female")).toBeVisible();
  await button("Undo").click();
  // The match has to be exact, or the button "Female" would pass for "Male" and the test would
  // succeed without an undo.
  await expect.element(button("Male", true)).toBeVisible();
});

test("in Arabic, too, the example of a phone number begins with its plus", async () => {
  await open({ mobilePhone: "" }, { lang: "ar" });
  await button("رقم الهاتف").click();
  await expect.element(page.getByPlaceholder("+964…")).toHaveStyle({ direction: "ltr" });
});

test.each([
  ["is still being read", never],
  ["can't be read", () => Promise.reject(staffFailure("/patients/p1/baseline", 503))],
])("nobody can write a complaint while the history %s", async (_, getBaseline) => {
  await open({}, { db: { getBaseline } });
  // The age shows that the head is already rendered. Otherwise the missing complaint button would
  // prove nothing.
  await expect.element(button("Edit: Age")).toBeVisible();
  expect(button(/complaint/i).elements()).toEqual([]);
});

test("the complaint is changed in the history", async () => {
  const { updateBaseline } = await open({}, {}, { chiefComplaint: "Pain" });
  await button("Edit: Chief complaint — CC Pain").click();
  await userEvent.keyboard("{End} at night{Enter}");
  await expect.element(button("Pain at night")).toBeVisible();
  // The earlier complaint is sent as seen, in a list, next to the new one.
  const change = { chiefComplaint: "Pain at night", seen: { chiefComplaint: ["Pain"] } };
  expect(updateBaseline).toHaveBeenCalledWith("p1", change);
});

// When the browser refuses to copy, the message shows the username itself, so that it can still be
// read and copied by hand.
test.each([
  ["Username copied", async () => {}],
  ["ali7", () => Promise.reject(new Error("refused"))],
])("a press on the portal's username says: %s", async (toast, writeText) => {
  vi.spyOn(navigator.clipboard, "writeText").mockImplementation(writeText);
  const getPortalUser = async () => ({
    id: "u1",
    patientId: "p1",
    username: "ali7",
    status: "active" as const,
  });
  await open({}, { db: { getPortalUser } });
  await button("Copy patient portal username").click();
  await expect.element(page.getByRole("status").getByText(toast, { exact: true })).toBeVisible();
});

/**
 * The title doubles as the id, so two steps in one test need different titles.
 */
const step = (stage: PlanStep["stage"], title: string, archivedAt: string | null = null): PlanStep => ({
  ...{ id: title, patientId: "p1", notes: "" },
  ...{ stage, title, archivedAt },
});

const steps = (...all: PlanStep[]): Partial<ClinicData> => ({ getPlanSteps: async () => all });
const failed = () => Promise.reject(staffFailure("/plan", 503));

// The texts are the tab's contents run together. A dash stands for a stage without a step, an
// ellipsis for a plan that can't be read, and a number at the end for the steps that are live.
// Scaling and Filling 16 therefore end in 2, while the archived "Old" is neither named nor
// counted. While something is still being read, each of the three stages has a skeleton instead.
test.each<[when: string, db: Partial<ClinicData>, text: string, skeletons: number]>([
  ["no step is live", steps(step("past", "Old", "2025")), "Past—Current—Next planned—", 0],
  [
    "two steps are there",
    steps(step("current", "Filling 16"), step("past", "Scaling")),
    "PastScalingCurrentFilling 16Next planned—2",
    0,
  ],
  ["a step has only notes", steps(step("next", "")), "Past—Current—Next planned(untitled)1", 0],
  ["the plan is being read", { getPlanSteps: never }, "PastCurrentNext planned", 3],
  ["even the history is being read", { getBaseline: never }, "PastCurrentNext planned", 3],
  ["the plan can't be read", { getPlanSteps: failed }, "Past…Current…Next planned…", 0],
])("the three stages of the plan when %s", async (_, db, text, skeletons) => {
  await page.viewport(1000, 800);
  await open({}, { db });
  const tab = button("Treatment plan");
  // The text is polled because the tab is there before the plan has been read.
  await expect.poll(() => tab.element().textContent).toBe(`Treatment plan${text}`);
  expect(tab.element().querySelectorAll("[data-skeleton-block]")).toHaveLength(skeletons);
});

test("a phone has room for the current stage only; the others are dots that say their step", async () => {
  await page.viewport(390, 800);
  await open({}, { db: steps(step("past", "Scaling"), step("current", "Filling 16")) });
  // The step of a dot is found only in its accessible name, so that is what has to be checked.
  await expect.element(page.getByRole("img", { name: "Past: Scaling" })).toBeVisible();
  await expect.element(page.getByRole("img", { name: "Next planned: —" })).toBeVisible();
  await expect.element(page.getByText("Filling 16")).toBeVisible();
});

test("the device remembers the plan's card when a person opens it, not when another button does", async () => {
  const { updateBaseline } = await open();
  const tab = button("Treatment plan");
  await button("add to the plan").click();
  await expect.element(tab).toHaveAttribute("aria-expanded", "true");
  // The card is open now, but plan.show must leave no trace on the device.
  expect(localStorage.getItem("dc_planopen")).toBeNull();
  await button(/Nothing recorded yet/).click();
  await page.getByRole("textbox", { name: "Management" }).fill("Review in May");
  await button("Save").click();
  // Saving replaces the editor by a button with the new text, and the focus goes there.
  await expect.element(button("Review in May")).toHaveFocus();
  expect(updateBaseline).toHaveBeenCalledWith("p1", {
    management: "Review in May",
    seen: { management: [""] },
  });
  // The card was opened by the other button, so the first press on the tab closes it and stores
  // "0"; the next opens it and stores "1".
  await tab.click();
  expect(localStorage.getItem("dc_planopen")).toBe("0");
  await tab.click();
  expect(localStorage.getItem("dc_planopen")).toBe("1");
});
