/*
 * Checks how visits and their ledger lines become numbered invoices, and which invoice counts as
 * the last.
 */
import { expect, test } from "vitest";
import type { Visit } from "../../data/records/patients.ts";
import { lastInvoice, summariseVisitInvoices } from "./visit-invoices.ts";

const visit = (id: string, fields: Partial<Visit> = {}) =>
  ({ id, visitDate: "2024-11-05T12:00:00.000Z", createdAt: "", chiefComplaint: "", ...fields }) as Visit;
const item = (cost: number) => ({ id: "i", visitId: "v", kind: "drug" as const, name: "Gel", cost });

// The day gives 241105 and the end of the id 77C2 in capitals; without a date or Latin characters,
// zeros fill both places. The total is 150 + 12.5 = 162.5.
test("an invoice is named by the day and the id of its visit, and counted from the oldest one", () => {
  const visits = [visit("new-visit-77c2"), visit("٣", { visitDate: "" })];
  const mx = { "new-visit-77c2": { procedures: [item(150)], drugs: [item(12.5)] } };
  expect(summariseVisitInvoices(visits, mx)).toMatchObject([
    { seq: 2, number: "INV-241105-77C2", mxTotal: 162.5, itemCount: 2 },
    { seq: 1, number: "INV-000000-0000", mxTotal: 0, itemCount: 0 },
  ]);
});

// A line priced 0 still counts as an item, so "old" wins over the newer, empty visit.
test("the last invoice is the newest with items, or else the newest", () => {
  const visits = [visit("new"), visit("old")];
  expect(lastInvoice(visits, { old: { procedures: [item(0)], drugs: [] } })?.visitId).toBe("old");
  expect(lastInvoice(visits, {})?.visitId).toBe("new");
  expect(lastInvoice([], {})).toBeNull();
});
