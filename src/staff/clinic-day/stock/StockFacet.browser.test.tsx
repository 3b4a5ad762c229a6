/*
 * Mounts the stock screen in a browser against mocked clinic calls, and checks both what a person
 * sees after typing and pressing and what is sent to the clinic. Each test goes through `show`,
 * which fills in the two list reads and lets the test put its own calls over them. Timing is
 * steered by promises that a test holds open and settles by hand, so that something can happen
 * while an answer is still on its way. What the list mock answers next is set before the step that
 * leads to a new read; set later, the screen could still get the old list.
 */
import "../../../shell/boot/global.css";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { noteCacheServe } from "../../../data/offline/reads/read-signals.ts";
import type { InventoryItem, InventoryUsageEvent } from "../../../data/records/stock.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { WHOLE } from "../../../kit/in-view-fixture.ts";
import { keepMovedRowsResting } from "../../../kit/moved-rows-fixture.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { skipPauses } from "../../staff-kit/skip-pauses-fixture.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { SLOW_MS } from "../../workspace/reads/ListReadState.tsx";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { StockFacet } from "./StockFacet.tsx";

/**
 * The tests build their other materials by spreading this one. Its 14 and its “box” come back in
 * many expectations, such as `seen: { quantity: [14] }` and “Gloves14box”, so changing them here
 * breaks tests far below.
 */
const gloves: InventoryItem = {
  id: "gloves",
  name: "Gloves",
  nameAr: null,
  unit: "box",
  quantity: 14,
  notes: null,
  kind: null,
  archivedAt: null,
};

/**
 * A pending report of two gloves unless `fields` says otherwise. The cast is needed because the
 * object is partial; code that reads a further field of the event gets undefined here.
 */
const report = (fields: Partial<InventoryUsageEvent> = {}) =>
  ({
    ...{ id: "report", itemId: "gloves", itemName: "Gloves", units: 2, note: null, status: "pending" },
    ...fields,
  }) as InventoryUsageEvent;

/**
 * `calls` is spread last and so wins over the default reads. The `listInventoryItems` handed back
 * is the default mock: a test that passes its own gets one back that the screen doesn't use, and
 * has to steer its own instead. The random name keeps each rendering's DraftKeeper apart from
 * those of other tests.
 */
async function show(calls: Partial<ClinicData>, canManage = true, lang: Lang = "en") {
  const listInventoryItems = vi.fn(async () => [gloves]);
  const listInventoryUsage = async () => [];
  const db = { listInventoryItems, listInventoryUsage, ...calls };
  const screen = (
    <DraftKeeper name={crypto.randomUUID()} placeOf={() => 0}>
      <StockFacet canManage={canManage} />
    </DraftKeeper>
  );
  const { unmount } = await renderStaff(screen, { db, lang });
  return { listInventoryItems, unmount };
}

const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * `exact` is needed because a name otherwise matches as a part of the label, whatever its case:
 * “Unit” would also find “Units *”, and “Name” would find “Name *”. The helper for buttons has no
 * such limit, so a short name there can match more than one button.
 */
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
/**
 * An answer in which the clinic says no. The tests keep it apart from `ApiNetworkError`, after
 * which nobody knows whether the clinic has done what was asked.
 */
const refusal = () => new Error("refused → 422");

test("saving one field leaves what is being typed in the next, and what wasn't saved can be sent again", async () => {
  const answers: PromiseWithResolvers<InventoryItem>[] = [];
  // Each call stays open until the test settles it, and `answers` has them in the order of the
  // calls: 0 is the new name, 1 the quantity that is refused, 2 the same quantity sent again.
  const updateInventoryItem = vi.fn(() => {
    const answer = Promise.withResolvers<InventoryItem>();
    answers.push(answer);
    return answer.promise;
  });
  const { listInventoryItems } = await show({ updateInventoryItem });
  await button("Edit").click();
  await userEvent.fill(field("Name"), "Gloves, large ");
  await userEvent.tab();
  // Tab selects the whole text of the next field, ArrowRight puts the caret behind 14, and two
  // Backspaces take its two digits away. What is left is “٢٫”, a number that isn't finished, and
  // this is the state in which the answer about the name arrives. Using `fill` would set the whole
  // value at once and leave no such moment.
  await userEvent.keyboard("{ArrowRight}{Backspace}{Backspace}٢٫");
  const renamed = { ...gloves, name: "Gloves, large" };
  listInventoryItems.mockResolvedValue([renamed]);
  answers[0]?.resolve(renamed);
  await expect.element(field("Name")).toHaveValue("Gloves, large");
  // The digit goes to whatever has the focus. “٢٫٥” can come about only if the saved name has
  // neither taken the focus away nor put the old quantity back.
  await userEvent.keyboard("٥");
  await expect.element(field("Qty")).toHaveValue("٢٫٥");
  await userEvent.tab();
  await expect.poll(() => answers.length).toBe(2);
  answers[1]?.reject(refusal());

  await expect.element(page.getByText("Couldn’t save — try again")).toBeVisible();
  await expect.element(field("Qty")).toHaveValue("٢٫٥");
  await button("Not saved — save again").click();
  // At once: after some seconds it would go by itself.
  expect(page.getByText("Couldn’t save — try again").query()).toBeNull();
  // Set before the answer is let go, so that a read following the save finds 2.5. The field then
  // changes from the typed “٢٫٥” to the clinic's own “2.5”, which shows that the draft has ended.
  listInventoryItems.mockResolvedValue([{ ...renamed, quantity: 2.5 }]);
  answers[2]?.resolve({ ...renamed, quantity: 2.5 });
  await expect.element(field("Qty")).toHaveValue("2.5");
  // The second time, the clinic may have the first.
  expect(updateInventoryItem.mock.calls).toEqual([
    ["gloves", { name: "Gloves, large", seen: { name: ["Gloves"] } }],
    ["gloves", { quantity: 2.5, seen: { quantity: [14] } }],
    ["gloves", { quantity: 2.5, seen: { quantity: [14, 2.5] } }],
  ]);
});

test("a row that is closed and opened again while it is saved doesn't say that it wasn't", async () => {
  // Held open so that the row can be closed and opened again while the save is still under way. In
  // that state the field must show the typed 20, without the button that offers to save again.
  const answer = Promise.withResolvers<InventoryItem>();
  const { listInventoryItems } = await show({ updateInventoryItem: () => answer.promise });
  await button("Edit").click();
  await userEvent.fill(field("Qty"), "20");
  await button("Done").click();
  await button("Edit").click();
  await expect.element(field("Qty")).toHaveValue("20");
  await expect.element(button("Not saved — save again")).not.toBeInTheDocument();
  // The list says 21 although the save answers with 20, as if somebody had changed it right
  // afterwards. The field has to end at 21, so what is read after the save counts more than the
  // answer to the save.
  listInventoryItems.mockResolvedValue([{ ...gloves, quantity: 21 }]);
  answer.resolve({ ...gloves, quantity: 20 });
  await expect.element(field("Qty")).toHaveValue("21");
});

test("while a material is being added, nobody begins the next one over it", async () => {
  const answer = Promise.withResolvers<InventoryItem>();
  await show({ addInventoryItem: () => answer.promise });
  await button("+ Add material").click();
  await userEvent.fill(field("Name *"), "Cotton");
  await button("Save").click();
  await expect.element(button("Cancel")).toBeDisabled();
  // Pressed twice on purpose: if the button closed the form and opened it anew, one press would
  // hide it and the second would bring back an empty one. “Cotton” still being there rules out
  // both.
  await button("+ Add material").click();
  await button("+ Add material").click();
  await expect.element(field("Name *")).toHaveValue("Cotton");
  await expect.element(button("Save")).toBeDisabled();
  answer.resolve({ ...gloves, id: "cotton", name: "Cotton" });
  await expect.element(field("Name *")).not.toBeInTheDocument();
});

// A case without `listed` must be added. Width, case, doubled spaces, Arabic digits and the
// doubling mark in “قفّازات” make no difference, and neither do the spaces and the longer dash in
// “٤ – ٠”. The hyphen itself does count: “Sutures 40” is another material than “Sutures 4-0”.
// Another unit makes another material too, as with “piece” against “box”, but “Cotton” in a “bag”
// meets a listed one whose unit is null and counts as the same.
test.each([
  { typed: "ＧＬＯＶＥＳ  5", unit: "BOX", listed: "Gloves 5 (box)" },
  { typed: "قفّازات ٥", unit: "", listed: "Gloves 5 (box)" },
  { typed: "Gloves 5", unit: "piece" },
  { typed: "Gloves", unit: "box" },
  { typed: "Cotton", unit: "bag", listed: "Cotton" },
  { typed: "Sutures 40", unit: "" },
  { typed: "Sutures ٤ – ٠", unit: "", listed: "Sutures 4-0 (box)" },
])(
  "a new material “$typed” ($unit) isn't added if it is listed: $listed",
  async ({ typed, unit, listed }) => {
    const addInventoryItem = vi.fn<ClinicData["addInventoryItem"]>(async () => gloves);
    const { listInventoryItems } = await show({ addInventoryItem });
    // Waits for the first list, which has just the gloves, before the mock is changed. Otherwise
    // the screen might begin with the newer list, and the test would no longer show that saving
    // looks at a fresh one. The case “Gloves” in “box” depends on this as well: it is on the first
    // list but not on the second, and is added.
    await expect.element(page.getByText("14")).toBeVisible();
    // A colleague has added them since.
    listInventoryItems.mockResolvedValue([
      { ...gloves, id: "five", name: "Gloves 5", nameAr: "قفازات 5" },
      { ...gloves, id: "cotton", name: "Cotton", unit: null },
      { ...gloves, id: "sutures", name: "Sutures 4-0" },
    ]);
    await button("+ Add material").click();
    await userEvent.fill(field("Unit"), unit);
    await userEvent.fill(field("Name *"), typed);
    await button("Save").click();
    if (listed) {
      // Being told isn't enough: the form keeps what was typed, and the list behind it has to show
      // the colleague's materials, so that the quantity can be changed there.
      const told = `The list already has “${listed}”. Change its quantity there.`;
      await expect.element(page.getByText(told)).toBeVisible();
      await expect.element(field("Name *")).toHaveValue(typed);
      await expect.element(page.getByRole("listitem").nth(1)).toMatchTextContent("Cotton14");
    } else await expect.element(field("Name *")).not.toBeInTheDocument();
    expect(addInventoryItem).toHaveBeenCalledTimes(listed ? 0 : 1);
  },
);

test("on a slow line too, nobody adds a material that a colleague has added since", async () => {
  const late = Promise.withResolvers<InventoryItem[]>();
  const { listInventoryItems } = await show({});
  await button("+ Add material").click();
  await userEvent.fill(field("Name *"), "Cotton");
  listInventoryItems.mockReturnValue(late.promise);
  // Faked just before Enter, so that timers started by saving run on the false clock and four
  // seconds pass at once. Just `setTimeout` is replaced, and it is given back before the next
  // `expect.element`, which needs time to pass while it looks again. `onTestFinished` gives it
  // back too if a step between fails.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.keyboard("{Enter}");
  vi.advanceTimersByTime(4_000);
  vi.useRealTimers();
  late.resolve([gloves, { ...gloves, id: "cotton", name: "Cotton" }]);
  await expect.element(page.getByText("The list already has “Cotton (box)”")).toBeVisible();
});

test("a material whose answer got lost is no other one on the list when it is saved again", async () => {
  // The clinic's Cotton is made from the fields that are typed, as if the first call had been
  // carried out and its answer alone had been lost.
  const fields = { name: "Cotton", quantity: 0, kind: "disposable" as const };
  const cotton = { ...gloves, ...fields, id: "cotton", unit: null };
  const addInventoryItem = vi
    .fn<ClinicData["addInventoryItem"]>(async () => cotton)
    .mockRejectedValueOnce(new ApiNetworkError("/", false, null));
  const { listInventoryItems } = await show({ addInventoryItem });
  await button("+ Add material").click();
  await userEvent.fill(field("Name *"), "Cotton");
  await button("Save").click();
  await expect.element(page.getByText(/The clinic hasn’t confirmed this/)).toBeVisible();
  // From here on Cotton is on the list because of the first, unconfirmed attempt. A check by name
  // alone would now refuse it as a duplicate of itself.
  listInventoryItems.mockResolvedValue([gloves, cotton]);
  // Trying a different name in between must not make the screen forget the first attempt. Gloves
  // is stopped by the list and isn't sent, so the second call of the mock is Cotton again.
  await userEvent.fill(field("Name *"), "Gloves");
  await button("Save").click();
  await expect.element(page.getByText("The list already has “Gloves (box)”")).toBeVisible();
  await userEvent.fill(field("Name *"), "Cotton");
  await button("Save").click();
  await expect.element(page.getByText("Added", { exact: true })).toBeVisible();
  // All arguments are compared, not just the name: the repeated call has to be the same in every
  // field, so that the clinic can tell it is the same request.
  expect(addInventoryItem.mock.calls[1]).toEqual(addInventoryItem.mock.calls[0]);
});

/** The clinic has deducted six since the screen has read it. */
function deductSix() {
  // The first call is refused with 409 and carries the present 8; later calls are accepted. The
  // refusal is made with `staffFailure`, so the screen has to find `present` in an error of the
  // same make as the real requests give.
  const present = { ...gloves, quantity: 8 };
  const refused = staffFailure("/inventory/gloves", 409, { error: "changed_meanwhile", present });
  const updateInventoryItem = vi
    .fn<ClinicData["updateInventoryItem"]>(async (_id, changes) => ({ ...present, ...changes }))
    .mockRejectedValueOnce(refused);
  return { updateInventoryItem, present };
}

// The screen had 14 and 24 is typed, which is a change of +10. On top of the present 8 that makes
// 18, the first answer; the second takes 24 as it was typed; the third leaves 8 and sends nothing,
// hence null.
test.each([
  ["8 + 10 = 18", 18],
  ["24", 24],
  ["Leave 8", null],
])("a quantity typed over an old one is asked about, and %s counts", async (answer, quantity) => {
  const { updateInventoryItem, present } = deductSix();
  const { listInventoryItems } = await show({ updateInventoryItem });
  await button("Edit").click();
  await userEvent.fill(field("Qty"), "24");
  listInventoryItems.mockResolvedValue([present]);
  // The row is closed before the answer is there.
  await button("Done").click();
  await expect.element(page.getByText("Meanwhile it became 8, and was 14. How many")).toBeVisible();
  if (quantity) listInventoryItems.mockResolvedValue([{ ...gloves, quantity }]);
  await page.getByRole("button", { name: answer, exact: true }).click();
  await expect.element(page.getByRole("listitem")).toMatchTextContent(`Gloves${quantity ?? 8}box`);
  await expect.element(page.getByText("Meanwhile")).not.toBeInTheDocument();
  // The answer is sent with 8 as the value seen, no longer 14. If 14 were sent again, the clinic
  // would have the same reason to refuse it. The first, refused call is cut off by `slice(1)`.
  const answers = quantity ? [["gloves", { quantity, seen: { quantity: [8] } }]] : [];
  expect(updateInventoryItem.mock.calls.slice(1)).toEqual(answers);
});

test("the browser's Back loses no typed quantity, and a number that can be read as two is asked about", async () => {
  // Refuses each time, so the quantity sent on leaving stays unsaved. This is what the last check
  // needs: `dispatchEvent` gives false when a listener has called `preventDefault`, which is how a
  // page asks before it is closed.
  const updateInventoryItem = vi.fn<ClinicData["updateInventoryItem"]>(() => Promise.reject(refusal()));
  const { unmount } = await show({ updateInventoryItem });
  await button("Edit").click();
  await userEvent.fill(field("Qty"), "1.500");
  await userEvent.tab();
  await expect.element(page.getByText("Type 1500 or 1.5")).toBeVisible();
  await expect.element(field("Qty")).toHaveValue("1.500");
  await userEvent.fill(field("Qty"), "1500");
  // Neither “1.500”, which can mean 1500 or 1.5, nor the 1500 that is still being typed has been
  // sent by now. The single call found below therefore comes from unmounting, without the field
  // having been left first.
  expect(updateInventoryItem).not.toHaveBeenCalled();
  await unmount();
  const sent = ["gloves", { quantity: 1500, seen: { quantity: [14] } }];
  expect(updateInventoryItem.mock.calls).toEqual([sent]);
  // It wasn't saved, and closing the page would lose it.
  await expect.poll(() => dispatchEvent(new Event("beforeunload", { cancelable: true }))).toBe(false);
});

test("the stock is there before the reports, which take no press meant for what they push down", async () => {
  const late = Promise.withResolvers<InventoryUsageEvent[]>();
  const decideInventoryUsage = vi.fn();
  await show({ listInventoryUsage: () => late.promise, decideInventoryUsage });
  await expect.element(page.getByRole("listitem")).toMatchTextContent("Gloves14box");
  // While the moved rows are kept resting, a press on Confirm has to do nothing, because the
  // finger may have been aimed at what stood there before the reports came. `force` makes the
  // press without the checks a click otherwise waits for. After `letGo` the same button works, so
  // it wasn't simply dead.
  const letGo = keepMovedRowsResting();
  late.resolve([report()]);
  await button("Confirm").click({ force: true });
  expect(decideInventoryUsage).not.toHaveBeenCalled();
  letGo();
  await button("Confirm").click();
  expect(decideInventoryUsage).toHaveBeenCalledOnce();
});

test("late reports leave a field where it is while somebody types in it", async () => {
  await page.viewport(390, 500);
  const late = Promise.withResolvers<InventoryUsageEvent[]>();
  const many = Array.from({ length: 9 }, (_, index) => ({ ...gloves, id: `gloves-${index}` }));
  await show({ listInventoryUsage: () => late.promise, listInventoryItems: async () => many });
  await button("Edit").click();
  await userEvent.fill(field("Qty").first(), "20");
  const place = () => field("Qty").first().element().getBoundingClientRect().top;
  // At offset zero browsers don't apply their own scroll anchoring, so the place of the field
  // can't be kept by the browser alone. The two reports come in above the stock and would push the
  // field down. The place is measured after this scroll, and may then differ by less than half a
  // pixel.
  scrollTo(0, 0);
  const before = place();
  late.resolve([report(), report({ id: "second" })]);
  await expect.element(page.getByText("(2)")).toBeInTheDocument();
  expect(place()).toBeCloseTo(before, 0);
});

test("whoever works in Arabic finds the Arabic names", async () => {
  // The cord has no Arabic name, so its row falls back to `name`. The report says “Gloves” in
  // `itemName` yet is shown as “كفوف”: its name is looked up on the list through `itemId`.
  const listInventoryItems = async () => [
    { ...gloves, nameAr: "كفوف" },
    { ...gloves, id: "cord", name: "خيط" },
  ];
  const listInventoryUsage = async () => [report()];
  await show({ listInventoryItems, listInventoryUsage }, false, "ar");
  const rows = page.getByRole("listitem");
  await expect.element(rows.nth(0)).toMatchTextContent("كفوف− 2");
  await expect.element(rows.nth(1)).toMatchTextContent("كفوفGloves14box");
  await expect.element(rows.nth(2)).toMatchTextContent("خيط14box");
});

test("in Arabic a material is deleted and the question confirmed", async () => {
  const archiveInventoryItem = vi.fn(async () => {});
  await show({ archiveInventoryItem }, true, "ar");
  // The presses have to follow in this order, since each one brings up the next button. The
  // anchors make each pattern match the whole name; without them a longer label containing the
  // same word would match too.
  for (const name of [/^تعديل$/, /^حذف$/, /^تأكيد$/]) await button(name).click();
  expect(archiveInventoryItem).toHaveBeenCalledWith("gloves");
});

test("on a phone a long note leaves the buttons on the screen", async () => {
  await page.viewport(390, 800);
  const note = "used for the second patient this morning because the other box was open already";
  await show({ listInventoryUsage: async () => [report({ note })] });
  await expect.element(button("Dismiss")).toBeVisible();
  // Equal to the width of the viewport, so nothing reaches out sideways. The second check is
  // needed as well, because a button can be cut off by its container without making the page
  // wider.
  expect(document.documentElement.scrollWidth).toBe(390);
  expect(button("Dismiss").element().getBoundingClientRect().right).toBeLessThan(390);
});

test("after a decision the focus is at the reports that are left, and after the last one at the stock", async () => {
  skipPauses();
  // Plays the clinic's memory: deciding takes the first report out, and the list read afterwards
  // has one fewer. A copy is handed out each time, so a list the screen already holds doesn't
  // change under it.
  const reports = [report(), report({ id: "second" })];
  await show({
    listInventoryUsage: async () => [...reports],
    decideInventoryUsage: async () => ({ event: reports.shift() }) as never,
  });
  await button("Dismiss").first().click();
  await expect.element(page.getByRole("heading", { name: "(1)" })).toHaveFocus();
  // From the heading, the second Tab stop is a button of the report that is left, and Enter
  // decides on it. Which of the two decisions it is doesn't matter here, as the mock ignores its
  // arguments.
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  await expect.element(button("Edit")).toHaveFocus();
});

// The report is about 20 units while 14 are there, so reckoning on the screen would give −6. The
// clinic's answer is 14 applied and 0 left, and that is what has to be told. With `remaining` null
// there is no new number, and the row keeps its 14.
test.each([
  ["disposable", { applied: 14, remaining: 0 }, "Deducted 14 — 0 left"],
  ["device", { applied: 0, remaining: 14 }, "Usage confirmed — device, nothing deducted (14 on hand)"],
  [
    "disposable",
    { applied: 0, remaining: null },
    "nothing deducted, because this material isn’t on the list",
  ],
] as const)("what is left of a %s is what the clinic says", async (kind, decided, told) => {
  skipPauses();
  const items = vi.fn(async () => [{ ...gloves, kind }]);
  await show({
    listInventoryItems: items,
    listInventoryUsage: vi.fn(async () => []).mockResolvedValueOnce([report({ units: 20 })] as never),
    decideInventoryUsage: async () => ({ event: report(), ...decided }),
  });
  await expect.element(page.getByText("(1)")).toBeVisible();
  // From now on a new read of the stock doesn't finish. The number in the row can therefore come
  // only from the answer to the decision.
  items.mockReturnValue(new Promise(() => {}));
  await button("Confirm").click();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(page.getByRole("listitem")).toMatchTextContent(`${decided.remaining ?? 14}box`);
});

test("whoever decides on a report after a colleague is told, and sees what is left now", async () => {
  skipPauses();
  const { listInventoryItems } = await show({
    listInventoryUsage: vi.fn(async () => []).mockResolvedValueOnce([report()] as never),
    decideInventoryUsage: () => Promise.reject(new Error("already-handled")),
  });
  await expect.element(page.getByText("(1)")).toBeVisible();
  // The refusal brings no quantity with it, so 12 can be seen only if the stock is read again
  // after “already-handled”.
  listInventoryItems.mockResolvedValue([{ ...gloves, quantity: 12 }]);
  await button("Confirm").click();
  await expect.element(page.getByText("A colleague already handled it")).toBeVisible();
  await expect.element(page.getByRole("listitem")).toMatchTextContent("Gloves12box");
});

test("after a lost answer to a confirmation the stock is read again, also when the reports can't be, and a second press is no colleague's", async () => {
  skipPauses();
  const noAnswer = () => Promise.reject(new ApiNetworkError("/", false, null));
  // The reports are read once and fail from then on. If the stock were read again only after the
  // reports had arrived, the row would stay at 14.
  const listInventoryUsage = vi
    .fn<ClinicData["listInventoryUsage"]>(noAnswer)
    .mockResolvedValueOnce([report()]);
  const event = report({ status: "confirmed" });
  const decideInventoryUsage = vi
    .fn<ClinicData["decideInventoryUsage"]>(async (_id, _action, reference) => {
      // The clinic knows a decision by its reference. A press with the reference of the first,
      // lost call gets the result of that call; one with a new reference is told that somebody has
      // already handled the report.
      const isKnown = reference && reference === decideInventoryUsage.mock.calls[0]?.[2];
      if (!isKnown) throw new Error("already-handled");
      return { event, applied: 2, remaining: 12 };
    })
    .mockImplementationOnce(noAnswer);
  const { listInventoryItems } = await show({ listInventoryUsage, decideInventoryUsage });
  await expect.element(page.getByText("(1)")).toBeVisible();
  listInventoryItems.mockResolvedValue([{ ...gloves, quantity: 12 }]);
  await button("Confirm").click();
  await expect.element(page.getByText("Gloves12box")).toBeVisible();
  // The other button, on purpose. The first decision had gone through, so what is told is its
  // outcome, 2 deducted and 12 left, and not a dismissal.
  await button("Dismiss").click();
  await expect.element(page.getByText("Deducted 2 — 12 left")).toBeVisible();
});

test("a used material that wasn't on the list is added and reported once, whatever goes wrong between", async () => {
  const cord = { ...gloves, id: "cord", name: "Cord", quantity: 0 };
  // Each of the two calls fails once, so it takes three presses of Send: the first loses the
  // answer to adding, the second adds but has its report refused, the third sends just the report.
  const addInventoryItem = vi
    .fn<ClinicData["addInventoryItem"]>(async () => cord)
    .mockRejectedValueOnce(new ApiNetworkError("/", false, null));
  const reportInventoryUsage = vi
    .fn<ClinicData["reportInventoryUsage"]>(async () => report({ itemId: "cord", itemName: "Cord" }))
    .mockRejectedValueOnce(refusal());
  await show({ addInventoryItem, reportInventoryUsage });
  await button("Log usage").click();
  await button("Material not on the list").click();
  await userEvent.fill(field("Material name *"), "Cord");
  await field("Units *").click();
  // Typed without clearing the field first, and as an Arabic digit; the report below must still
  // say exactly 3.
  await userEvent.keyboard("٣");
  await button("Send").click();
  await expect.element(page.getByText(/The clinic hasn’t confirmed this/)).toBeVisible();
  await button("Send").click();
  await expect.element(page.getByText(/^Material added, but the report didn’t send/)).toBeVisible();
  await button("Send").click();
  await expect.element(button("Send")).not.toBeInTheDocument();

  const added = addInventoryItem.mock.calls.map(([fields]) => fields);
  // Checks two things at once: there were two attempts to add and no third one, and both carried
  // the same `clientRef`. A new reference for the second attempt could leave the clinic with two
  // cords.
  expect(added).toEqual([added[0], added[0]]);
  expect(added[0]).toEqual({ name: "Cord", quantity: 0, kind: "disposable", clientRef: expect.any(String) });
  expect(reportInventoryUsage).toHaveBeenCalledTimes(2);
  expect(reportInventoryUsage.mock.lastCall?.[0]).toMatchObject({ itemId: "cord", units: 3 });
});

// Both listed materials have the same names, so the unit tells them apart: “Piece” leads to the
// loose gloves although the list writes it in lower case.
test.each([
  ["ｇｌｏｖｅｓ ", "", "gloves", "box"],
  ["قفّازات", "Piece", "loose gloves", "piece"],
])(
  "“%s” is on the list: it is chosen for somebody who types it anew, and sent only once they have checked the number",
  async (typed, typedUnit, itemId, unit) => {
    const addInventoryItem = vi.fn<ClinicData["addInventoryItem"]>();
    const reportInventoryUsage = vi.fn<ClinicData["reportInventoryUsage"]>(async () => report());
    const listed = { ...gloves, nameAr: "قفازات" };
    const listInventoryItems = async () => [
      listed,
      { ...listed, id: "loose gloves", unit: "piece", quantity: 5 },
    ];
    await show({ listInventoryItems, addInventoryItem, reportInventoryUsage });
    await expect.element(page.getByText("14")).toBeVisible();
    await button("Log usage").click();
    await button("Material not on the list").click();
    await userEvent.fill(field("Units *"), "3");
    await userEvent.fill(field("Unit"), typedUnit);
    await userEvent.fill(field("Material name *"), typed);
    // However slow the machine is, the second press follows at once.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    // The first Enter finds the material on the list and chooses it; the second comes before
    // anybody can have checked the number, and must not send the report. The later press of Send
    // does.
    await userEvent.keyboard("{Enter}{Enter}");
    // Before anything is awaited: each time Vitest looks again, it moves such a clock on.
    vi.advanceTimersByTime(500);
    vi.useRealTimers();
    await expect.element(page.getByText(`The list already has “Gloves (${unit})”`)).toBeVisible();
    await expect.element(field("Units *")).toHaveFocus();
    await expect.element(page.getByRole("combobox").first()).toHaveValue(itemId);
    expect(reportInventoryUsage).not.toHaveBeenCalled();
    await button("Send").click();
    await expect.poll(() => reportInventoryUsage.mock.lastCall?.[0]).toMatchObject({ itemId, units: 3 });
    expect(addInventoryItem).not.toHaveBeenCalled();
  },
);

// An id that begins with “pending:” marks a report that is still on the device, and the message
// must not claim that reception has it.
test.each([
  ["report", "Sent — waiting for reception to confirm"],
  ["pending:1", "Kept on this device. It is sent when the connection returns and the app is open."],
])("a report that is saved as %s is told as: %s", async (id, told) => {
  await show({ reportInventoryUsage: async () => report({ id }) });
  await button("Log usage").click();
  await page.getByRole("combobox").first().selectOptions("gloves");
  await button("Send").click();
  await expect.element(page.getByText(told)).toBeVisible();
});

test("a report that waits on this device has its material's name and can't be decided on", async () => {
  const waiting = report({ id: "pending:1", itemName: "" });
  await show({ listInventoryUsage: async () => [waiting] });
  await expect.element(page.getByRole("listitem").first()).toMatchTextContent("Gloves− 2Not sent yet");
  await expect.element(button("Confirm")).not.toBeInTheDocument();
});

test("a copy of the stock isn't said to be on its way to being fresh once the clinic has refused it", async () => {
  skipPauses(SLOW_MS);
  // Three kinds of read in a row: a fresh one, one that is noted as served from the cache, and
  // from then on refusals. `mockImplementationOnce` is used up in the order in which it is
  // written.
  const listInventoryItems = vi
    .fn<ClinicData["listInventoryItems"]>(() => Promise.reject(refusal()))
    .mockImplementationOnce(async () => [gloves])
    .mockImplementationOnce(async () => {
      noteCacheServe();
      return [gloves];
    });
  await show({ listInventoryItems });
  await expect.element(page.getByText("Gloves")).toBeVisible();
  const top = () => page.getByText("Gloves").element().getBoundingClientRect().top;
  // Measured before the note about the slow connection appears, to compare with afterwards: the
  // note must not push the row down.
  const before = top();
  reloadScreen();
  await expect.element(page.getByText("Slow connection")).toBeVisible();
  // Somebody may be about to press the row.
  expect(top()).toBe(before);
  reloadScreen();
  await expect.element(page.getByText("Could not load the list")).toBeVisible();
  await expect.element(page.getByText("Slow connection")).not.toBeInTheDocument();
});

test.each([
  [true, 1],
  [false, 0],
])("that reports couldn't be read is said to those who decide: %s", async (canManage, times) => {
  await show({ listInventoryUsage: () => Promise.reject(refusal()) }, canManage);
  await expect.element(page.getByText("Gloves")).toBeVisible();
  // Counting the messages lets one line serve both cases, once for those who manage the stock and
  // not at all for the others. The stock itself is shown in either case.
  await expect.poll(() => page.getByText("This list could not be loaded").elements().length).toBe(times);
});

test.each([
  ["Log usage", "Send"],
  ["+ Add material", "Save"],
])("%s: on a phone, its form comes into view as a whole", async (opener, submit) => {
  await page.viewport(390, 620);
  // Three reports take up room on a low screen, so the form can open outside the view. The submit
  // button being wholly visible, without the test scrolling, shows that the form was brought into
  // view.
  const reports = [1, 2, 3].map((n) => report({ id: `report ${n}` }));
  await show({ listInventoryUsage: async () => reports });
  await button(opener).click();
  await expect.element(button(submit)).toBeInViewport(WHOLE);
});
