/*
 * Drives the price list card in a real browser against a small clinic kept in memory. Each test
 * sets what is stored, opens the card, works it like a user, and then compares the screen with
 * what was stored or sent. The clinic's functions call a replaceable hook before reading and
 * around writing, which is how refusals, lost answers and slow answers are staged. The stored
 * items, the sent requests and the hook are shared by the whole module and set anew before each
 * test.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { BillableItemToSave } from "../../../data/api/clinic/prices.ts";
import { losingAnswer } from "../../../data/api/lost-answer-fixture.ts";
import type { BillableItem } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { BillableItemsCard } from "./BillableItemsCard.tsx";

/**
 * The given fields come last and win over the defaults. The place in the list is the id as a
 * number, so ids have to be numeric here: item 3 stands third.
 */
const item = (id: Id, fields: Partial<BillableItem> = {}): BillableItem => ({
  ...{ id, kind: "drug", name: `Item ${id}`, nameAr: "", unit: "", unitPriceIqd: 1000 },
  ...{ sortOrder: Number(id), archivedAt: null },
  ...fields,
});

/** What the clinic has, and what it was sent. */
let stored: BillableItem[];
/**
 * Filled before the hook runs, so requests that were refused or lost are counted too. The client
 * reference is left out.
 */
let sent: BillableItemToSave[];
type When = "read" | "before" | "after";
/** Runs before the clinic reads, and before and after it writes. What it throws is the answer. */
let trouble: (when: When) => unknown;
/**
 * Which id each client reference led to. This lets a creation that is sent again find the item it
 * has already made.
 */
let refs: Map<string | undefined, Id>;

beforeEach(async () => {
  // Wide enough for the whole list; the tests of the shortened one set a narrow screen themselves.
  await page.viewport(1000, 900);
  stored = [1, 2, 3].map((id) => item(String(id)));
  sent = [];
  trouble = () => {};
  refs = new Map();
});

const db = {
  listBillableItems: async () => {
    await trouble("read");
    // A copy, so that the screen can't share objects with the clinic and a change on one side
    // never shows on the other by accident.
    return structuredClone(stored);
  },
  saveBillableItem: async ({ clientRef, ...fields }: BillableItemToSave) => {
    sent.push(fields);
    await trouble("before");
    // A change names its id. A repeated creation gets the id from its reference, and a first one
    // the next number: with three items stored, 4.
    const id = fields.id ?? refs.get(clientRef) ?? String(stored.length + 1);
    const last = stored.find((one) => one.id === id);
    // A repeated creation gives back the stored item as it is and ignores the new fields, so these
    // only arrive with a request that names the id. In the other cases the sent fields lie over
    // the stored ones, and those over the defaults, so a field that wasn't sent, such as
    // sortOrder, keeps its value.
    const saved = last && !fields.id ? last : { ...item(id), ...last, ...fields };
    if (!fields.id) refs.set(clientRef, id);
    // The saved item goes to the end of the array, so the array's own order says nothing about the
    // order of the list.
    stored = [...stored.filter((one) => one !== last), saved];
    // An error thrown here means that the item is stored and only the answer is lost.
    await trouble("after");
    return saved;
  },
  archiveBillableItem: async (id: Id) => {
    await trouble("before");
    stored = stored.map((one) => (one.id === id ? { ...one, archivedAt: "2025-03-09T08:00:00.000Z" } : one));
    await trouble("after");
    return { ok: true };
  },
};

/**
 * What a test gives comes last, so it can replace the session or the whole clinic.
 */
const open = (given: Given = {}) =>
  renderStaff(<BillableItemsCard />, { session: { isSuperAdmin: true }, db, ...given });

/**
 * Exact, because "Archive" would otherwise also find "Archived (1)".
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
/**
 * Looks for the text anywhere in the row, so "Item 1" would also find an item 10. The tests stay
 * below ten.
 */
const row = (id: Id) => page.getByRole("listitem").filter({ hasText: `Item ${id}` });
const buttonOf = (id: Id, name: string) => row(id).getByRole("button", { name, exact: true });
/**
 * The ids as the screen has them from top to bottom, such as "132".
 */
const shown = () =>
  [...document.querySelectorAll<HTMLElement>("[data-role=bill-catalog-row]")]
    .map((row) => row.dataset.itemId)
    .join("");
/**
 * The same kind of text from what is stored, sorted by sortOrder, so that it can be compared with
 * the screen.
 */
const order = () =>
  stored
    .toSorted((one, other) => one.sortOrder - other.sortOrder)
    .map(({ id }) => id)
    .join("");
const noAnswer = () => new ApiNetworkError("/api/staff/billable-items", false, undefined);

/** Throws this error the next time, and then no more. */
const once = (time: When, error: Error) => {
  // Calls at other times pass and don't use the error up. The hook is emptied before it throws, so
  // a request that is sent again gets through.
  trouble = (when) => {
    if (when !== time) return;
    trouble = () => {};
    throw error;
  };
};

// Arabic digits, leading zeros, currency names and separators all come down to whole dinars. Two
// digits behind a dot are decimals and fall away, so "2500.00" is 2500; three are a group of
// thousands, so "2.500" is 2500 as well.
test.each([
  ["٢٥٠٠", 2500, "2,500 IQD"],
  ["007000", 7000, "7,000 IQD"],
  ["0", 0, "0 IQD"],
  ["", null, "Not priced yet"],
  ["99999999999", null, "Not priced yet"],
  ["2500.00", 2500, "2,500 IQD"],
  ["IQD 2,500.00 ", 2500, "2,500 IQD"],
  ["٢٬٥٠٠ د.ع", 2500, "2,500 IQD"],
  ["2.500", 2500, "2,500 IQD"],
])("a price typed as “%s” is %s", async (typed, unitPriceIqd, text) => {
  await open();
  await button("+ Add item").click();
  // The spaces around the name are trimmed before it is sent, as the expected request shows.
  await userEvent.fill(field("Name · Arabic"), " Item 4 ");
  await userEvent.fill(field("Unit price (IQD)"), typed);
  await button("Create item").click();
  await expect.element(row("4")).toMatchTextContent(text);
  await expect.element(button("+ Add item")).toHaveFocus();
  expect(sent).toEqual([{ kind: "drug", name: "", nameAr: "Item 4", unit: "", unitPriceIqd }]);
});

// Two guards in turn: 25.5 is refused outright, and 25 leads to a question whose answer makes it
// 25,000. Nothing may be sent before that answer.
test("a price typed in thousands is never saved as dinars", async () => {
  stored = [item("1", { unitPriceIqd: 250 })];
  await open();
  await buttonOf("1", "Edit").click();
  const price = field("Unit price (IQD)");
  await price.clear();
  await userEvent.keyboard("25.5{Enter}");
  await expect.element(page.getByText("The price is in whole dinars, such as 25,500.")).toBeVisible();
  expect(sent).toEqual([]);
  await price.fill("25");
  await button("Save").click();
  await expect.element(page.getByRole("alertdialog", { name: "25,000 or 25 dinars?" })).toHaveFocus();
  await button("25,000 IQD").click();
  await expect.element(row("1")).toMatchTextContent("25,000 IQD");
  expect(sent).toMatchObject([{ unitPriceIqd: 25_000 }]);
});

// The first save changes only the unit and leaves 250 as it was, so it has to go through without a
// question. Both new items are asked about, which shows that one answer doesn't count for the next
// item.
test("a small price is asked about only when it is new", async () => {
  stored = [item("1", { unitPriceIqd: 250 })];
  await open();
  await buttonOf("1", "Edit").click();
  await userEvent.fill(field("Unit"), "tablet");
  await button("Save").click();
  await expect.element(row("1")).toMatchTextContent("tablet");
  for (const id of ["2", "3"]) {
    await button("+ Add item").click();
    await userEvent.fill(field("Name · English"), `Item ${id}`);
    await userEvent.fill(field("Unit price (IQD)"), "250");
    await button("Create item").click();
    await button("250 IQD").click();
    await expect.element(row(id)).toMatchTextContent("250 IQD");
  }
});

test("a new item whose answer is lost stays in the form, and is made once", async () => {
  await open();
  await button("+ Add item").click();
  await button("Create item").click();
  await expect.element(page.getByText("Enter a name.")).toBeVisible();
  await userEvent.fill(field("Name · English"), "Item 4");
  // The item is stored as number 4 without a price, but the form hears of no success and has to
  // stay open.
  once("after", noAnswer());
  await button("Create item").click();
  await expect.element(page.getByText(/hasn’t confirmed/)).toBeVisible();
  await userEvent.fill(field("Unit price (IQD)"), "1500");
  await button("Create item").click();
  await expect.element(row("4")).toMatchTextContent("1,500 IQD");
  // The second press may not make a second item. The clinic answers the repeated creation with the
  // unpriced item, so 1500 can only have come from a change that followed it.
  expect(stored.filter(({ name }) => name === "Item 4")).toEqual([
    expect.objectContaining({ unitPriceIqd: 1500 }),
  ]);
});

test("a change leaves what a colleague changed meanwhile, and the form outlives a refusal", async () => {
  await open();
  await buttonOf("2", "Edit").click();
  await userEvent.fill(field("Unit"), "box");
  // Behind the back of the open form, which still knows the price 1000 and the place 2.
  stored = stored.map((one) => (one.id === "2" ? { ...one, unitPriceIqd: 3000, sortOrder: 9 } : one));
  // Thrown before anything is stored, so the second press has to send the change again from a form
  // that is still filled in.
  once("before", staffFailure("/billable-items/2", 403, { error: "denied" }));
  await button("Save").click();
  await expect.element(page.getByText("Only the clinic owner can manage the price list.")).toBeVisible();
  await expect.element(field("Unit")).toHaveValue("box");
  await button("Save").click();
  await expect.element(row("2")).toMatchTextContent("3,000 IQD");
  await expect.element(buttonOf("2", "Edit")).toHaveFocus();
  // The unit comes from the form, the price and the place from the colleague. Had the form sent
  // everything it was opened with, the price would be 1000 again.
  expect(stored).toContainEqual(item("2", { unit: "box", unitPriceIqd: 3000, sortOrder: 9 }));
});

// Both ways drop the change without a request. Only the closer tells about it, because whoever
// presses Cancel has already said so.
test("closing a form with changes says that they are not saved, and canceling them says nothing", async () => {
  await open();
  await buttonOf("1", "Edit").click();
  await userEvent.fill(field("Unit"), "box");
  await button("Cancel").click();
  await expect.element(buttonOf("1", "Edit")).toHaveFocus();
  await expect.element(page.getByText("Change not saved")).not.toBeInTheDocument();
  await buttonOf("1", "Edit").click();
  await userEvent.fill(field("Unit"), "box");
  await button("Close: Item 1").click();
  await expect.element(page.getByText("Change not saved")).toBeVisible();
  expect(sent).toEqual([]);
});

test("an item moves at once, keeps the focus, and goes as far as it was sent", async () => {
  const answer = Promise.withResolvers<void>();
  await open();
  await expect.element(buttonOf("1", "Move up")).toBeVisible();
  // Holds each write until the test lets it go, while readings get through. The moves below
  // therefore show before the clinic has stored anything.
  trouble = (when) => when === "before" && answer.promise;
  // Changed elsewhere since the list was read.
  stored = stored.map((one) => ({ ...one, unitPriceIqd: 5000 }));
  await buttonOf("3", "Move up").click();
  expect(shown()).toBe("132");
  // Enter works only if the focus stayed on the button while its row moved. It sends item 3 past
  // item 1 as well.
  await userEvent.keyboard("{Enter}");
  expect(shown()).toBe("312");
  await expect.element(buttonOf("3", "Move up")).toHaveFocus();
  // A button with aria-disabled can keep the focus, which one that is really disabled could not be
  // relied on to do.
  await expect.element(buttonOf("3", "Move up")).toHaveAttribute("aria-disabled", "true");
  answer.resolve();
  await expect.poll(order).toBe("312");
  expect(shown()).toBe("312");
  // The screen still had 1000 from its first reading. A move that sent those items would have put
  // the old price back.
  expect(stored.map(({ unitPriceIqd }) => unitPriceIqd)).toEqual([5000, 5000, 5000]);
});

test.each(["before", "after"] as const)(
  "a move is whole although the second request is lost %s it is stored",
  async (time) => {
    await open();
    await expect.element(buttonOf("2", "Move up")).toBeVisible();
    trouble = () => {
      if (sent.length === 2) once(time, noAnswer());
    };
    await buttonOf("2", "Move up").click();
    await expect.poll(order).toBe("213");
    // Items 1 and 2 exchange their places, which takes two requests. Stopped in between, both
    // would have the same sortOrder and only two different ones would be left.
    expect(new Set(stored.map(({ sortOrder }) => sortOrder)).size).toBe(3);
    await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  },
);

test("a move that fails for good is taken back and told, and the next one mends what it left", async () => {
  await open();
  await expect.element(buttonOf("2", "Move up")).toBeVisible();
  // The first request of the move gets through, and the later writes fail, repeated ones included.
  // That leaves two items with the same place.
  trouble = (when) => {
    if (when !== "read" && sent.length > 1) throw noAnswer();
  };
  await buttonOf("2", "Move up").click();
  await expect.element(page.getByText(/hasn’t confirmed/)).toBeVisible();
  trouble = () => {};
  reloadScreen();
  // Items 1 and 2 now both have place 1, and item 3 has 3. Moving 3 between them gives the places
  // 1, 2 and 3 in the new order, so the tie is gone as well.
  await buttonOf("3", "Move up").click();
  await expect.poll(() => new Set(stored.map(({ sortOrder }) => sortOrder)).size).toBe(3);
  expect(order()).toBe(shown());
});

test("a list that can't be read is not empty, and a failed reading after a write takes nothing away", async () => {
  stored = [item("1")];
  once("read", staffFailure("/billable-items", 403));
  await open();
  await expect.element(page.getByText("Could not load the price list.")).toBeVisible();
  await expect.element(page.getByText(/No items yet/)).not.toBeInTheDocument();
  pressIfThere(button("Retry"));
  await buttonOf("1", "Archive").click();
  // From here on each reading fails, so the archived item can only appear from what the card
  // itself changed after the write.
  trouble = (when) => {
    if (when === "read") throw noAnswer();
  };
  await button("Yes, archive").click();
  await expect.element(page.getByText("Item archived")).toBeVisible();
  await expect.element(button("Archived (1)")).toBeVisible();
  // The pressed button is gone with its row, so the focus falls back to the button for adding.
  await expect.element(button("+ Add item")).toHaveFocus();
  trouble = () => {};
  await button("Retry").click();
  await expect.element(page.getByText(/No items yet/)).toBeVisible();
});

test("an item that was archived although the answer is lost is told as archived", async () => {
  // The item does become archived in the clinic, and the card is left without the answer that says
  // so.
  const archiveBillableItem = losingAnswer("archiveBillableItem", (id) => {
    stored = stored.map((one) => (one.id === id ? { ...one, archivedAt: "2025-03-09T08:00:00.000Z" } : one));
  });
  await open({ db: { ...db, archiveBillableItem } });
  await buttonOf("2", "Archive").click();
  await button("Yes, archive").click();
  await expect.element(page.getByText("Item archived")).toBeVisible();
  await expect.element(button("Archived (1)")).toBeVisible();
  expect(shown()).toBe("13");
});

test("a phone shows five items until somebody asks for the rest", async () => {
  await page.viewport(390, 900);
  stored = [1, 2, 3, 4, 5, 6, 7].map((id) => item(String(id)));
  await open();
  // Item 6 exists but isn't shown, so item 5 counts as the last one until the list is opened up.
  const down = buttonOf("5", "Move down");
  await expect.element(down).toHaveAttribute("aria-disabled", "true");
  expect(shown()).toBe("12345");
  await button("Show the rest (2)").click();
  expect(shown()).toBe("1234567");
  await expect.element(down).toHaveAttribute("aria-disabled", "false");
});

test("a phone shows the item that was just added, also behind the first five", async () => {
  await page.viewport(390, 900);
  stored = [1, 2, 3, 4, 5, 6].map((id) => item(String(id)));
  await open();
  await button("+ Add item").click();
  await userEvent.fill(field("Name · English"), "Item 7");
  await button("Create item").click();
  await expect.element(row("7")).toBeVisible();
});

test("nobody but the owner sees it, or asks for it", async () => {
  // Throws at the first call to the clinic, a reading included, so hiding the card after it has
  // read would not do.
  trouble = () => expect.unreachable();
  const { container } = await open({ session: { isSuperAdmin: false } });
  expect(container.querySelector("[data-role=billable-items-card]")).toBeNull();
});
