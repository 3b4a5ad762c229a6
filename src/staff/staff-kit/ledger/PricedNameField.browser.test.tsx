/*
 * Runs the name field inside a whole ledger in a real browser, with a mocked clinic whose price
 * list has one priced, one unpriced and one free item. Each test opens a new drug line through
 * `openDrug`, types into the field, and checks the offers, the price beside them or what reaches
 * `addMxItem`.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { BillableItem } from "../../../data/records/billing.ts";
import { button, clinic, openLedger, price, toast } from "./ledger-fixture.tsx";

beforeEach(forgetPageMemory);

/**
 * A `null` price means not priced yet, while 0 means free, and the tests below rely on the two
 * being kept apart.
 */
const listed = (name: string, nameAr: string, unitPriceIqd: number | null, unit = "") =>
  ({ id: name, kind: "drug", name, nameAr, unit, unitPriceIqd }) as BillableItem;

const field = page.getByRole("combobox", { name: "Drug dispensed" });
/**
 * Reads the page at once without waiting, so offers that are still to come need `expect.poll`
 * around it.
 */
const offers = () =>
  page
    .getByRole("option")
    .elements()
    .map((option) => option.textContent);

async function openDrug() {
  const db = clinic();
  db.getPriceList.mockResolvedValue([
    listed("Amoxicillin 500mg", "أموكسيسيلين", 2500, "box"),
    listed("Amalgam capsule", "كبسولة أملغم", null),
    listed("Wax", "شمع", 0),
  ]);
  await openLedger(db);
  await button("+ Add drug").first().click();
  return db;
}

test("drugs and materials are offered with their prices, and the keyboard picks one", async () => {
  const db = await openDrug();
  await field.fill("am");
  // `textContent` puts no space between the name and the small print, hence "500mg2,500". Wax
  // doesn't begin with "am" and is left out.
  await expect.poll(offers).toEqual(["Amoxicillin 500mg2,500 IQD · box", "Amalgam capsuleNot priced yet"]);
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(page.getByRole("option", { selected: true })).toMatchTextContent("Amoxicillin");
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("Amoxicillin 500mg");
  // The list has dinars and the ledger thousands of them, so 2,500 becomes 2.5.
  await expect.element(price).toHaveValue("2.5");
  expect(offers()).toEqual([]);
  // The first Enter took the marked offer and closed the list. With nothing marked any more, this
  // one goes on to the line's editor, which saves.
  await userEvent.keyboard("{Enter}");
  await toast("Saved");
  const picked = { name: "Amoxicillin 500mg", cost: 2.5 };
  expect(db.addMxItem).toHaveBeenCalledExactlyOnceWith("v2", "drug", expect.objectContaining(picked));
});

test("whoever scrolls the offers stays in the field", async () => {
  await openDrug();
  await field.fill("am");
  const list = page.getByRole("listbox");
  // Into the edge beside the offers, where a scrollbar may be.
  await list.click({ position: { x: 2, y: 40 } });
  await expect.element(field).toHaveFocus();
  await expect.element(list).toBeVisible();
});

test("one without a price leaves the price empty, and a free one costs 0", async () => {
  await openDrug();
  await field.fill("w");
  await page.getByRole("option", { name: "Wax" }).click();
  await expect.element(price).toHaveValue("0");
  await expect.element(field).toHaveFocus();
  // Puts a price there first, so the empty field at the end shows that picking an unpriced item
  // clears it.
  await price.fill("3");
  await field.fill("أملغم");
  await page.getByRole("option", { name: "كبسولة أملغم" }).click();
  await expect.element(field).toHaveValue("كبسولة أملغم");
  await expect.element(price).toHaveValue("");
});

test("what isn't in the list is saved as it was typed, and Escape closes only the offers", async () => {
  const db = await openDrug();
  await field.fill("Amox");
  await expect.poll(offers).toHaveLength(1);
  await userEvent.keyboard("{Escape}");
  expect(offers()).toEqual([]);
  await expect.element(field).toHaveValue("Amox");
  // Typing opens the offers again after Escape.
  await field.fill("Amo");
  await expect.poll(offers).toHaveLength(1);
  // An offer is in sight but none is marked, so Enter saves "Amo" and doesn't turn it into
  // Amoxicillin. The price was left empty and is saved as 0.
  await userEvent.keyboard("{Enter}");
  await toast("Saved");
  expect(db.addMxItem.mock.lastCall?.[2]).toMatchObject({ name: "Amo", cost: 0 });
});
