/*
 * Sends requests to the stock routes as different people and checks the status and body of each
 * kind of answer. Every test opens a clinic of its own, and `as` gives a function that asks in the
 * name of one person. The expected lists are exact, so the clinic's stock has to be empty at the
 * start. The tests follow an item from creation to removal, and a reported use from "pending" to
 * its decision, with the quantity read back from the item.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";

const stock = "/api/staff/inventory";

test("stock items are added once, changed field by field and retired", async () => {
  const { as } = openClinic();
  const dentist = as("dentist");
  // `clientRef` marks the request, so that sending it a second time is recognised as a repetition.
  const gloves = { name: "Gloves", quantity: 2.5, kind: "disposable", unit: "box", clientRef: "1" };
  const item = (await dentist("POST", stock, gloves)).body;
  // `toEqual` also fails on additional fields, so this holds the answer to exactly these: what
  // wasn't sent is null, and `createdAt` stays out.
  expect(item).toEqual({
    id: expect.any(String),
    name: "Gloves",
    nameAr: null,
    unit: "box",
    quantity: 2.5,
    notes: null,
    kind: "disposable",
    archivedAt: null,
  });
  // The repetition answers with the first item. The list further down, with one entry for gloves,
  // shows that no second one was made.
  expect((await dentist("POST", stock, gloves)).body).toEqual(item);
  const lamp = (await dentist("POST", stock, { name: "Lamp", quantity: 0, kind: "device" })).body;

  const path = `${stock}/${item.id}`;
  // One field at a time, so that `changed` also proves that a patch leaves the other fields alone.
  // The empty unit is stored as null, and 0 is a valid quantity.
  for (const changes of [{ unit: "" }, { nameAr: "كفوف" }, { quantity: 0 }]) {
    expect((await dentist("PATCH", path, changes)).status).toBe(200);
  }
  const changed = { ...item, unit: null, nameAr: "كفوف", quantity: 0 };
  // Below the minimum, a number as text, a name of spaces only, and an unknown kind. The list read
  // afterwards shows that none of them changed the item.
  for (const wrong of [{ quantity: -1 }, { quantity: "3" }, { name: " " }, { kind: "tool" }]) {
    expect((await dentist("PATCH", path, wrong)).status).toBe(400);
  }
  // For another clinic's owner the item doesn't exist: 404, not 403.
  expect((await as("secondOwner")("PATCH", path, { name: "Mine" })).status).toBe(404);
  expect((await dentist("GET", stock)).body).toEqual({ items: [changed, lamp] });

  expect((await dentist("DELETE", path)).status).toBe(200);
  expect((await dentist("GET", stock)).body).toEqual({ items: [lamp] });
  const all = (await dentist("GET", `${stock}?includeArchived=1`)).body.items;
  expect(all).toEqual([{ ...changed, archivedAt: expect.any(String) }, lamp]);
});

// Each row has the item's fields, the units reported, the action, and what the decision must
// answer. In the second row plain subtraction would leave 0.19999999999999998. In the third only
// 1.5 of the 2 units can be taken, so the quantity stops at 0.
test.each([
  ["what was used", { quantity: 5 }, 2, "confirm", { applied: 2, remaining: 3 }],
  ["a fraction, exactly", { quantity: 0.3 }, 0.1, "confirm", { applied: 0.1, remaining: 0.2 }],
  ["no more than there is", { quantity: 1.5 }, 2, "confirm", { applied: 1.5, remaining: 0 }],
  ["nothing of a device", { quantity: 5, kind: "device" }, 2, "confirm", { applied: 0, remaining: 5 }],
  ["nothing when it is dismissed", { quantity: 5 }, 2, "dismiss", { applied: 0, remaining: 5 }],
])(
  "a decision on a reported use deducts %s",
  async (_name, fields, units, action, { applied, remaining }) => {
    const { as } = openClinic();
    const { id: itemId } = (await as("dentist")("POST", stock, { name: "Gloves", ...fields })).body;
    // The name sent along is ignored because there is an `itemId`: the event carries "Gloves", the
    // item's own name.
    const report = { itemId, itemName: "gloves?", units, patientId: null, clientRef: "1" };
    const event = (await as("dentist")("POST", `${stock}/usage`, report)).body;
    expect(event).toMatchObject({ itemName: "Gloves", units, status: "pending", appliedUnits: null });
    expect((await as("dentist")("POST", `${stock}/usage`, report)).body).toEqual(event);
    expect((await as("reception")("GET", `${stock}/usage`)).body).toEqual({ events: [event] });

    const path = `${stock}/usage/${event.id}`;
    // The dentist may report but not decide. The second clinic's owner has the right role, and
    // fails because the event belongs to another clinic. Neither attempt may settle the event, or
    // reception's decision below would be refused.
    expect((await as("dentist")("PATCH", path, { action })).status).toBe(403);
    expect((await as("secondOwner")("PATCH", path, { action })).status).toBe(404);
    const decision = (await as("reception")("PATCH", path, { action, clientRef: "2" })).body;
    // Pressed again after a lost answer.
    expect((await as("reception")("PATCH", path, { action, clientRef: "2" })).body).toEqual(decision);
    const isConfirmed = action === "confirm";
    expect(decision).toMatchObject({ applied, remaining });
    // `appliedUnits` tells the two outcomes apart: a confirmed use of a device has 0, a dismissed
    // use has null, though `applied` is 0 for both.
    expect(decision.event).toMatchObject({
      status: isConfirmed ? "confirmed" : "dismissed",
      appliedUnits: isConfirmed ? applied : null,
    });
    // A colleague on another device comes too late.
    expect((await as("owner")("PATCH", path, { action: "confirm" })).status).toBe(409);

    expect((await as("dentist")("GET", stock)).body.items[0].quantity).toBe(remaining);
    // Without `status=all` only pending events are listed, so a decided one disappears from here.
    expect((await as("dentist")("GET", `${stock}/usage`)).body).toEqual({ events: [] });
    expect((await as("dentist")("GET", `${stock}/usage?status=all`)).body).toEqual({
      events: [decision.event],
    });
  },
);

test("nothing is deducted of a material that was removed from the list, also when the press is repeated", async () => {
  const { as } = openClinic();
  const { id: itemId } = (await as("dentist")("POST", stock, { name: "Gloves", quantity: 5 })).body;
  const { id } = (await as("dentist")("POST", `${stock}/usage`, { itemId, units: 2 })).body;
  await as("reception")("DELETE", `${stock}/${itemId}`);
  // The first round decides, the second takes the path for repeated requests. Both must find that
  // the item was removed before the decision, and so answer null for `remaining`.
  for (const _ of ["pressed", "repeated"]) {
    const confirm = { action: "confirm", clientRef: "1" };
    const { body } = await as("reception")("PATCH", `${stock}/usage/${id}`, confirm);
    expect(body).toMatchObject({ applied: 0, remaining: null, event: { status: "confirmed" } });
  }
  const { items } = (await as("owner")("GET", `${stock}?includeArchived=1`)).body;
  expect(items).toMatchObject([{ quantity: 5 }]);
});

test("a typed quantity or text never replaces one that its writer hasn't seen", async () => {
  const { as } = openClinic();
  const gloves = { name: "Gloves", quantity: 14, unit: "box" };
  const { id } = (await as("dentist")("POST", stock, gloves)).body;
  const use = { itemId: id, units: 6, clientRef: "1" };
  const report = (await as("dentist")("POST", `${stock}/usage`, use)).body;
  // The confirmed use takes 6 of 14, so 8 are left while reception still has 14 on the screen.
  await as("owner")("PATCH", `${stock}/usage/${report.id}`, { action: "confirm" });

  const change = (body: object) => as("reception")("PATCH", `${stock}/${id}`, body);
  // 24 was typed over 14, but 8 is stored. The refusal carries the present value, so the client
  // can show it.
  const late = await change({ quantity: 24, seen: { quantity: [14] } });
  expect(late).toMatchObject({ status: 409, body: { error: "changed_meanwhile", present: { quantity: 8 } } });
  // Now 8 is among the values seen, so 18 may replace it.
  expect((await change({ quantity: 18, seen: { quantity: [14, 8] } })).body.quantity).toBe(18);
  expect((await change({ unit: "", seen: { unit: ["pair"] } })).body).toMatchObject({
    present: { unit: "box" },
  });
  // What nobody has typed over may have changed meanwhile.
  expect((await change({ notes: "Latex", seen: { notes: [""] } })).status).toBe(200);
  // Without `seen` there is nothing to compare, and the quantity is simply set.
  expect((await change({ quantity: 3 })).status).toBe(200);
});

test("a use of something that is not in stock has a name and no quantity", async () => {
  const { as } = openClinic();
  const report = (fields: object) => as("dentist")("POST", `${stock}/usage`, { units: 1, ...fields });
  const { id } = (await report({ itemName: "Borrowed clamp" })).body;
  const decision = await as("reception")("PATCH", `${stock}/usage/${id}`, { action: "confirm" });
  expect(decision.body).toMatchObject({ applied: 0, remaining: null });
  // An `itemId` that can't be found is refused, and not treated as a use without an item.
  expect((await report({ itemId: "unknown" })).status).toBe(404);
  expect((await report({ itemName: "Clamp", units: 0 })).status).toBe(400);
});
