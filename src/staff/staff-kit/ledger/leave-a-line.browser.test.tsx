/*
 * Drives the ledger's card in a browser against a clinic whose methods are mocks, and checks when
 * a line that is being typed is saved, refused, asked about or dropped. The tests open the ledger
 * through `openLedger`, type into a line, and compare what the page shows with the calls that the
 * mocks took down. Prices are typed in thousands of dinars, so a Filling at 30 beside the
 * fixture's Scaling at 25 makes a bill of 55K. Each test builds its own `clinic()`, so no charge
 * carries over to the next.
 */
import { beforeEach, expect, test } from "vitest";

import { page, userEvent } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import {
  add,
  answerLate,
  button,
  clinic,
  failure,
  item,
  name,
  openLedger,
  price,
  toast,
} from "./ledger-fixture.tsx";

beforeEach(forgetPageMemory);

const drug = page.getByLabelText("Drug dispensed");
/**
 * The title holds both readings of a typed 25000: as thousands it is 25,000,000 dinars, as dinars
 * it is 25,000. The locator therefore finds the question for that sum and no other.
 */
const asked = page.getByRole("alertdialog", { name: "25,000,000 or 25,000 dinars?" });
const addDrug = button("+ Add drug").first();
const done = button("Done");

/**
 * Leaves the new line open and unsaved with the price filled last, so each test chooses for itself
 * how the line is left.
 */
async function typeFilling(cost: string): Promise<void> {
  await add.click();
  await name.fill("Filling");
  await price.fill(cost);
}

type View = Awaited<ReturnType<typeof openLedger>>;
/**
 * Matches part of the fields, because a call also carries others, such as the `clientRef` that is
 * checked further down.
 */
const filling = (cost: number) => expect.objectContaining({ name: "Filling", cost });

test("Done saves the line that is being typed", async () => {
  const db = clinic();
  await openLedger(db);
  await typeFilling("30");
  await done.click();
  await toast("Saved");
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("55K IQD");
  expect(db.addMxItem).toHaveBeenCalledExactlyOnceWith("v2", "procedure", filling(30));
});

test("opening another line saves the first, and the next one can be typed before the clinic answers", async () => {
  const db = clinic();
  // Has to come before the first save: from here on the calls are taken down at once, but their
  // answers wait for `answer()`.
  const answer = answerLate(db.addMxItem);
  await openLedger(db);
  await typeFilling("30");
  await addDrug.click();
  await drug.fill("Gel");
  // The clinic hasn't answered yet, so the line must already stand in the list while its save is
  // under way.
  await expect.element(button("Filling")).toBeVisible();
  // A further line of the same kind is one of its own.
  await add.click();
  await expect.element(name).toHaveValue("");
  await name.fill("Crown");
  answer();
  // Scaling 25 and Filling 30 make 55. Gel was given no price and adds nothing.
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("55K IQD");
  // The answers to the earlier lines must not empty or replace what is being typed by now.
  await expect.element(name).toHaveValue("Crown");
  await done.click();
  await expect.element(page.getByText("Crown", { exact: true })).toBeVisible();
  expect(db.addMxItem.mock.calls.map(([, , fields]) => fields.name)).toEqual(["Filling", "Gel", "Crown"]);
});

test.each<[how: string, go: (view: View) => Promise<unknown>]>([
  ["presses something else", () => button("Delete invoice: V2").click()],
  ["goes on with the keyboard", () => userEvent.keyboard("{Tab}{Tab}{Tab}{Tab}")],
  ["opens another patient", (view) => view.unmount()],
])("a typed charge is saved when its person %s", async (_how, go) => {
  const db = clinic();
  const view = await openLedger(db);
  await typeFilling("30");
  await go(view);
  // Polled, because after `unmount` there is no page left to show a message that could be awaited.
  // Comparing the whole list also rules out a second save.
  await expect.poll(() => db.addMxItem.mock.calls).toEqual([["v2", "procedure", filling(30)]]);
});

test.each([
  ["", "30"],
  ["Filling", ""],
])("whoever goes on with %j for %j hears that it isn't on the bill yet", async (typed, cost) => {
  const db = clinic();
  await openLedger(db);
  await typeFilling(cost);
  // Replaces the name that `typeFilling` wrote. The first row thus has a price without a name, the
  // second a name without a price.
  await name.fill(typed);
  await button("Delete invoice: V2").click();
  await failure("This charge isn’t on the bill yet.");
  await expect.element(name).toHaveValue(typed);
  expect(db.addMxItem).not.toHaveBeenCalled();
});

test("whoever goes on with 25000 as the price is told, and asked without being disturbed", async () => {
  const db = clinic();
  await openLedger(db);
  await typeFilling("25000");
  await button("Delete invoice: V1").click();
  await failure("This charge isn’t on the bill yet.");
  await expect.element(asked).toBeVisible();
  // The person has already gone on to something else, so the question appears without taking the
  // focus. When a form is left by Save, Enter or Done, it does take it, as a later test expects.
  await expect.element(asked).not.toHaveFocus();
  await button("25,000 IQD").click();
  // `lastCall` is undefined until the save is sent, hence the poll. The answer of 25,000 dinars is
  // stored as 25 thousand.
  await expect.poll(() => db.addMxItem.mock.lastCall?.[2]).toEqual(filling(25));
  await expect.element(name).not.toBeInTheDocument();
});

test("nothing is said or saved of a line that was left untouched, or cancelled", async () => {
  const db = clinic();
  await openLedger(db);
  await add.click();
  // A press elsewhere leaves the empty line. It stays open without a complaint, since its name can
  // still be filled next.
  await page.getByRole("heading", { name: "V2" }).click();
  await name.fill("Filling");
  await price.fill("30");
  await button("Cancel").click();
  await expect.element(name).not.toBeInTheDocument();
  expect(db.addMxItem).not.toHaveBeenCalled();
});

test("a line that was left and couldn't be saved says so, and is saved once when it is left again", async () => {
  const db = clinic();
  // Only the first call fails. The second falls back to the fixture's own method, which keeps the
  // line.
  db.addMxItem.mockRejectedValueOnce(staffFailure("/mx", 503));
  await openLedger(db);
  await typeFilling("30");
  await done.click();
  await failure("it is saved only once");
  await button("Filling Not saved").click();
  await expect.element(price).toHaveValue("30");
  await done.click();
  await toast("Saved");
  expect(button(/Not saved/).elements()).toEqual([]);
  const references = db.addMxItem.mock.calls.map(
    ([, , fields]) => (fields as { clientRef?: string }).clientRef,
  );
  // Both attempts must carry the same reference, so that a repeated charge can be recognised as
  // the same one. The two entries also fix the number of calls at two.
  expect(references).toEqual([expect.any(String), references[0]]);
});

test("what was typed on while a line is being saved is saved when it is left", async () => {
  const db = clinic();
  const answer = answerLate(db.updateMxItem);
  await openLedger(db);
  await button("Scaling").click();
  await price.fill("30");
  await button("Save").click();
  // The save of 30 is still waiting here, so 35 is a newer text that the answer to 30 must not
  // overwrite or count as saved.
  await price.fill("35");
  await done.click();
  answer();
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("35K IQD");
  await expect.element(button("Edit")).toBeVisible();
  expect(db.updateMxItem.mock.calls).toEqual([
    ["a", { cost: 30 }],
    ["a", { cost: 35 }],
  ]);
});

test("the browser asks before a page with a typed line is closed", async () => {
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which is how a page
  // makes the browser ask. That works only on a cancelable event.
  const mayClose = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));
  await openLedger(clinic());
  await add.click();
  expect(mayClose()).toBe(true);
  await name.fill("Filling");
  expect(mayClose()).toBe(false);
  await button("Save").click();
  await toast("Saved");
  expect(mayClose()).toBe(true);
});

test.each<[how: string, leave: () => Promise<void>, after: () => Promise<unknown>]>([
  ["the button", () => button("Save").click(), () => expect.element(done).toBeVisible()],
  ["Enter", () => userEvent.keyboard("{Enter}"), () => expect.element(done).toBeVisible()],
  ["Done", () => done.click(), () => expect.element(button("Edit")).toBeVisible()],
  ["opening another line", () => addDrug.click(), () => expect.element(drug).toHaveFocus()],
])("25000 typed as a price is asked about before it is saved by %s", async (_how, leave, after) => {
  const db = clinic();
  await openLedger(db);
  await typeFilling("25000");
  await leave();
  // The question itself has the focus, not one of its answers. An Enter pressed out of habit
  // therefore chooses nothing.
  await expect.element(asked).toHaveFocus();
  // Nobody answers by pressing Enter twice.
  await userEvent.keyboard("{Enter}");
  expect(db.addMxItem).not.toHaveBeenCalled();
  await button("25,000 IQD").click();
  await toast("Saved");
  // After the answer, what the person had begun is carried through: Save and Enter stay in
  // editing, Done ends it, and opening another line lands in the drug's field.
  await after();
  expect(db.addMxItem).toHaveBeenCalledExactlyOnceWith("v2", "procedure", filling(25));
});

test("a large price that was meant is saved by one press, and the next line is asked about again", async () => {
  // Scaling costs 9,000 thousand here, so that the end of the test can rename a line with a large
  // price and see it saved without an answer to any question.
  const db = clinic(undefined, [item("a", { cost: 9000 })]);
  await openLedger(db);
  await typeFilling("25000");
  await button("Save").click();
  await button("25,000,000 IQD").click();
  await toast("Saved");
  expect(db.addMxItem).toHaveBeenCalledExactlyOnceWith("v2", "procedure", filling(25_000));

  await typeFilling("25000");
  await button("Save").click();
  await expect.element(asked).toBeVisible();
  // Another sum takes the question away, and 4999 is then saved without a new one.
  await price.fill("4999");
  await expect.element(asked).not.toBeInTheDocument();
  await button("Save").click();
  await expect.poll(() => db.addMxItem.mock.lastCall?.[2]).toEqual(filling(4999));

  // Only its name is changed.
  await button("Scaling").click();
  await name.fill("Implants");
  await button("Save").click();
  await expect.element(button("Implants")).toBeVisible();
});

test("a discount above the bill warns while it is typed", async () => {
  await openLedger(clinic());
  await add.click();
  const warning = page.getByText("This discount is more than the bill (25,000 IQD).");
  // The bill is 25,000 dinars. A discount of 25 brings it to exactly zero and is accepted, while
  // 25.5 goes 500 dinars beyond it.
  await price.fill("-25");
  expect(warning.elements()).toEqual([]);
  await price.fill("-25.5");
  await expect.element(warning).toBeVisible();
});

test("in Arabic the unit of a price is written out beside the whole sum", async () => {
  // The fixture's locators look for English labels, so this test finds its button and field by the
  // Arabic ones.
  await openLedger(clinic(), { lang: "ar" });
  await button("+ إضافة إجراء").first().click();
  await page.getByLabelText("السعر").fill("25");
  await expect.element(page.getByText("ألف د.ع", { exact: true })).toBeVisible();
  await expect.element(page.getByText("٢٥٬٠٠٠ د.ع", { exact: true })).toBeVisible();
});
