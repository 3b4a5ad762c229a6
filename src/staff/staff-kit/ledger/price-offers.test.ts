/*
 * Checks `offersFor` against a price list of four items: which names are offered, in which
 * language and in what order.
 */
import { expect, test } from "vitest";
import type { BillableItem } from "../../../data/records/billing.ts";
import { offersFor } from "./price-offers.ts";

const item = (name: string, nameAr: string) => ({ id: name, name, nameAr, unit: "", unitPriceIqd: 500 });
const items = [
  item("Amoxicillin 500mg", "أموكسيسيلين ٥٠٠"),
  item("Metronidazole", "مترونيدازول"),
  item("Local anaesthetic", "مخدّر موضعي"),
  item("Wax", ""),
] as BillableItem[];

// "anaes" begins a second word and is found, "cillin" stands inside one and isn't. Wax has no
// Arabic name, so its English one is offered.
test.each<[typed: string, isAr: boolean, offered: string[]]>([
  ["am", true, ["Amoxicillin 500mg"]],
  ["اموكس", false, ["أموكسيسيلين ٥٠٠"]],
  ["أموكسيسيلين 50", true, ["أموكسيسيلين ٥٠٠"]],
  ["anaes", false, ["Local anaesthetic"]],
  ["م", true, ["مترونيدازول", "مخدّر موضعي"]],
  [" WAX", true, ["Wax"]],
  ["cillin", false, []],
  [" ", false, []],
])("%j is offered by its first letters, in the language that is typed", (typed, isAr, offered) => {
  expect(offersFor(typed, items, isAr).map(({ name }) => name)).toEqual(offered);
});
