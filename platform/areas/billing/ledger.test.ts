/*
 * Sends requests to the ledger's routes as the reception, the dentist, the owner or the owner of a
 * second clinic, and checks the answers as well as the rows left in the store. `openLedger` gives
 * each test a new clinic with one patient and one visit, so invoice numbers start at 1 each time.
 * Costs are sent in thousands of dinars, but the activity log writes whole dinars: 62.5 appears
 * there as 62,500 IQD. Several tests depend on the order of their requests, because the log and
 * the invoice numbers follow it.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putVisit } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

/**
 * `add` uses the first visit unless it is given another, and returns the whole response, so that a
 * test can look at the status. `read` returns the body alone.
 */
function openLedger() {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const visitId = putVisit(platform, patientId);
  const add = (item: object, visit = visitId) =>
    as("reception")("POST", `/api/staff/visits/${visit}/mx`, item);
  const read = async () => (await as("dentist")("GET", `/api/staff/patients/${patientId}/mx`)).body;
  return { as, platform, patientId, visitId, add, read };
}

test("items are listed under their visit by kind, and a visit without items is listed too", async () => {
  const { as, platform, patientId, visitId, add, read } = openLedger();
  const empty = putVisit(platform, patientId);
  const filling = (await add({ kind: "procedure", name: "Filling 36", cost: 2.5, clientRef: "once" })).body;
  const stored = { visitId, kind: "procedure", name: "Filling 36", cost: 2.5, clientRef: "once" };
  // The id is taken from the answer itself, so this compares the other fields and shows that
  // nothing else, such as the creation time, is sent along.
  expect(filling).toEqual({ id: filling.id, ...stored });
  // The repeat leaves out the name and cost. It still gets the first item back, because the
  // `clientRef` is the same, and the list below holds that item once.
  expect((await add({ kind: "procedure", clientRef: "once" })).body).toEqual(filling);
  const gel = (await add({ kind: "drug", name: "Gel" })).body;
  expect(gel.cost).toBe(0);
  const discount = (await add({ kind: "procedure", name: "Discount", cost: -0.25 })).body;
  // The discount is a procedure like any other. Items of a kind stay in the order in which they
  // were added.
  expect(await read()).toEqual({
    [visitId]: { procedures: [filling, discount], drugs: [gel] },
    [empty]: { procedures: [], drugs: [] },
  });

  const dearer = (await as("reception")("PATCH", `/api/staff/mx/${gel.id}`, { cost: 7 })).body;
  // A change of the cost leaves the name and kind as they were.
  expect(dearer).toEqual({ ...gel, cost: 7 });
  await as("reception")("DELETE", `/api/staff/mx/${filling.id}`);
  expect((await read())[visitId]).toEqual({ procedures: [discount], drugs: [dearer] });
});

// One value is missing, one is text and one is a number far beyond the price limit. Creation and
// change must both refuse them, and the cost of 5 at the end shows that the refused change wrote
// nothing.
test.each([[null], ["2.5"], [1e300]])("a cost of %j is refused", async (cost) => {
  const { as, visitId, add, read } = openLedger();
  expect((await add({ kind: "drug", name: "Gel", cost })).status).toBe(400);
  const { id } = (await add({ kind: "drug", name: "Gel", cost: 5 })).body;
  expect((await as("reception")("PATCH", `/api/staff/mx/${id}`, { cost })).status).toBe(400);
  expect((await read())[visitId].drugs).toMatchObject([{ cost: 5 }]);
});

test("the first item gives its visit the clinic's next invoice number, which stays", async () => {
  const { as, platform, patientId, visitId, add } = openLedger();
  const later = putVisit(platform, patientId);
  // Ordered by rowid, so the visit of `openLedger` comes first and `later` second.
  const numbers = () =>
    platform.store
      .all("select invoiceNo from visits order by rowid")
      .map((visit) => Object.values(visit as object)[0]);
  // The later visit is billed first and so gets number 1. Its second item doesn't use up another
  // number.
  const { id } = (await add({ kind: "drug" }, later)).body;
  await add({ kind: "drug" }, later);
  expect(numbers()).toEqual([null, 1]);
  // Deleting an item gives no number back: the other visit gets 2.
  await as("reception")("DELETE", `/api/staff/mx/${id}`);
  await add({ kind: "drug" });
  expect(numbers()).toEqual([2, 1]);
  // One entry per visit and not per item, although `later` was given two items.
  const charge = { action: "charge.create", entityType: "patient_charge", actorId: seats.reception.id };
  expect(
    platform.store.all("select action, entityType, actorId, entityId, ref from activity order by ref"),
  ).toEqual([
    { ...charge, entityId: later, ref: "1" },
    { ...charge, entityId: visitId, ref: "2" },
  ]);
});

test("another clinic finds neither the ledger nor an item", async () => {
  const { as, patientId, visitId, add } = openLedger();
  const { id } = (await add({ kind: "drug" })).body;
  // An owner has the widest rights, so what stops this request is the clinic and not the role. The
  // answer is 404, as for something that doesn't exist.
  const stranger = as("secondOwner");
  expect((await stranger("GET", `/api/staff/patients/${patientId}/mx`)).status).toBe(404);
  expect((await stranger("POST", `/api/staff/visits/${visitId}/mx`, { kind: "drug" })).status).toBe(404);
  expect((await stranger("PATCH", `/api/staff/mx/${id}`, { cost: 0 })).status).toBe(404);
  expect((await stranger("DELETE", `/api/staff/mx/${id}`)).status).toBe(404);
});

test("the activity log tells who changed the price of an invoice's line or deleted it", async () => {
  const { as, platform, add } = openLedger();
  const reception = as("reception");
  const { id } = (await add({ kind: "procedure", name: "Crown" })).body;
  const path = `/api/staff/mx/${id}`;
  // From 0 to 80 is only filling in a price, and leaves no entry. Of the requests that follow, the
  // first cut to 62.5 and the first deletion are logged. The repeated cut, the new name and the
  // second deletion are not.
  await reception("PATCH", path, { cost: 80 });
  await reception("PATCH", path, { cost: 62.5, clientRef: "once" });
  await reception("PATCH", path, { cost: 62.5, clientRef: "once" });
  await reception("PATCH", path, { name: "Crown 16" });
  await reception("DELETE", path);
  await reception("DELETE", path);
  const found = platform.store.all("select * from activity where action <> 'charge.create' order by rowid");
  // The `ref` is the invoice's number, here 1, and not the item's id.
  const entry = { entityType: "patient_charge_item", entityId: id, ref: "1", actorId: seats.reception.id };
  expect(found).toMatchObject([
    {
      ...entry,
      action: "charge.edit",
      changes: { line: { before: "80,000 IQD · Crown", after: "62,500 IQD · Crown" } },
    },
    {
      ...entry,
      action: "charge.delete",
      changes: { line: { before: "62,500 IQD · Crown 16", after: null } },
    },
  ]);
});

test("the activity log tells who gave a discount, also in a line that cost nothing so far", async () => {
  const { as, platform, add } = openLedger();
  const owner = as("owner");
  // A positive price on a new line is no edit, so the query below must not find this item.
  await add({ kind: "procedure", name: "Crown", cost: 80 });
  const { id } = (await add({ kind: "procedure", name: "Discount", cost: -8 })).body;
  const blank = (await add({ kind: "procedure", name: "Friend" })).body;
  await owner("PATCH", `/api/staff/mx/${blank.id}`, { cost: -30 });
  const entries = platform.store.all(
    "select entityId, changes from activity where action = 'charge.edit' order by rowid",
  );
  // A discount added as such has no earlier text, while one made from a free line shows the 0 IQD
  // it had before.
  expect(entries).toEqual([
    { entityId: id, changes: { line: { before: null, after: "-8,000 IQD · Discount" } } },
    {
      entityId: blank.id,
      changes: { line: { before: "0 IQD · Friend", after: "-30,000 IQD · Friend" } },
    },
  ]);
});
