/*
 * Sends requests to the staff endpoints of the price list as different people and compares the
 * answers with what the list must hold. Each test opens a clinic of its own, so places count from
 * 1 and no item reaches another test. The order of requests matters in the first test, because
 * later expectations build on the places and prices that earlier requests have set.
 */
import { expect, test } from "vitest";
import { MAX_UNIT_PRICE } from "../../../src/data/tables/price-list-limits.ts";
import { openClinic } from "../../clinic-fixture.ts";

const prices = "/api/staff/billable-items";
const tablets = { kind: "drug", name: " Ibuprofen ", nameAr: "", unit: "strip", unitPriceIqd: 1500 };

test("the owner adds, changes, moves and archives items, each once, and everybody reads them", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  // Sent twice with the same clientRef, this must answer the item made the first time and not add
  // a second one.
  const named = { ...tablets, clientRef: "1" };
  const first = (await owner("POST", prices, named)).body;
  expect(first).toEqual({
    ...tablets,
    id: expect.any(String),
    name: "Ibuprofen",
    sortOrder: 1,
    archivedAt: null,
  });
  expect((await owner("POST", prices, named)).body).toEqual(first);
  const unpriced = { kind: "material", nameAr: "شمع", unitPriceIqd: null };
  const second = (await owner("POST", prices, unpriced)).body;
  expect(second).toMatchObject({ name: "", nameAr: "شمع", unit: "", unitPriceIqd: null, sortOrder: 2 });

  const path = `${prices}/${first.id}`;
  const change = { ...first, unitPriceIqd: 0, sortOrder: 3, clientRef: "2" };
  expect((await owner("PATCH", path, change)).body).toEqual({ ...first, unitPriceIqd: 0, sortOrder: 3 });
  // Without a place it stays where it is.
  const { sortOrder: _, ...priced } = { ...first, unitPriceIqd: 2000 };
  const now = { ...first, unitPriceIqd: 2000, sortOrder: 3 };
  expect((await owner("PATCH", path, priced)).body).toEqual(now);
  // The repeated change is known by its clientRef "2" and isn't applied again: the price stays
  // 2000, although this body says 0.
  expect((await owner("PATCH", path, change)).body).toEqual(now);
  expect((await as("reception")("GET", prices)).body).toEqual({ items: [second, now] });

  for (const _ of ["first", "again"]) expect((await owner("DELETE", path)).status).toBe(200);
  expect((await owner("GET", prices)).body).toEqual({ items: [second] });
  expect((await owner("PATCH", path, priced)).status).toBe(404);
  // Its place is not given away.
  expect((await owner("POST", prices, tablets)).body.sortOrder).toBe(4);
  const all = (await as("dentist")("GET", `${prices}?includeArchived=1`)).body.items;
  expect(all).toContainEqual({ ...now, archivedAt: expect.any(String) });
  // The second owner has another clinic, so even the archived items of this one don't show.
  expect((await as("secondOwner")("GET", `${prices}?includeArchived=1`)).body).toEqual({ items: [] });
});

test("an item needs a name that can be seen", async () => {
  const owner = openClinic().as("owner");
  const pasted = { ...tablets, name: "\u200e", nameAr: "\u200fشمع\u200f" };
  const { id, name, nameAr } = (await owner("POST", prices, pasted)).body;
  expect([name, nameAr]).toEqual(["", "شمع"]);
  // The change is judged together with the stored name, which is empty here, so this would leave
  // the item without any name.
  expect((await owner("PATCH", `${prices}/${id}`, { nameAr: " \u200f" })).status).toBe(400);
});

test("nobody else writes the list", async () => {
  const { as } = openClinic();
  const path = `${prices}/${(await as("owner")("POST", prices, tablets)).body.id}`;
  for (const [method, address] of [
    ["POST", prices],
    ["PATCH", path],
    ["DELETE", path],
  ] as const) {
    for (const person of ["dentist", "reception"] as const) {
      const { status, body } = await as(person)(method, address, tablets);
      expect([method, person, status, body]).toEqual([method, person, 403, { error: "denied" }]);
    }
    // This person passes the check for owners but works in another clinic: POST adds to their own
    // list, while PATCH and DELETE don't find the item there.
    const { status } = await as("secondOwner")(method, address, tablets);
    expect([method, status]).toEqual([method, method === "POST" ? 200 : 404]);
  }
});

test.each([
  ["no name at all", { name: " ", nameAr: "" }],
  ["a long name", { name: "x".repeat(121) }],
  ["a long unit", { unit: "x".repeat(41) }],
  ["another kind", { kind: "procedure" }],
  ["a price below 0", { unitPriceIqd: -1 }],
  ["a part of a dinar", { unitPriceIqd: 0.5 }],
  ["a text as price", { unitPriceIqd: "" }],
  ["a price that is surely a slip", { unitPriceIqd: MAX_UNIT_PRICE + 1 }],
])("%s is refused", async (_, wrong) => {
  const owner = openClinic().as("owner");
  const { body: item } = await owner("POST", prices, tablets);
  expect((await owner("POST", prices, { ...tablets, ...wrong })).status).toBe(400);
  // In the nameless case both names are sent, so the stored "Ibuprofen" can't make up for them.
  expect((await owner("PATCH", `${prices}/${item.id}`, wrong)).status).toBe(400);
  expect((await owner("GET", prices)).body).toEqual({ items: [item] });
});
