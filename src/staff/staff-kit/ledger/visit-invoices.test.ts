/*
 * Checks how visits and their charges become invoice summaries, and which of these counts as the
 * last one.
 */
import { expect, test } from "vitest";
import type { Visit } from "../../../data/records/patients.ts";
import { lastInvoice, summariseVisitInvoices } from "./visit-invoices.ts";

const visit = (id: string, fields: Partial<Visit> = {}) =>
  ({
    id,
    visitDate: "2024-11-05T12:00:00.000Z",
    createdAt: "",
    chiefComplaint: "",
    invoiceNo: null,
    ...fields,
  }) as Visit;
const item = (cost: number) => ({ id: "i", visitId: "v", kind: "drug" as const, name: "Gel", cost });

test("the visits are the invoices", () => {
  const visits = [visit("new", { invoiceNo: 79 }), visit("old")];
  // 150 + 12.5 makes 162.5 over two lines. The old visit has no entry here, and still gets a row
  // with zeros.
  const mx = { new: { procedures: [item(150)], drugs: [item(12.5)] } };
  expect(summariseVisitInvoices(visits, mx)).toMatchObject([
    { invoiceNo: 79, mxTotal: 162.5, itemCount: 2 },
    { invoiceNo: null, mxTotal: 0, itemCount: 0 },
  ]);
});

test("the last invoice is the newest with items, or else the newest", () => {
  const visits = [visit("new"), visit("old")];
  // An item that costs nothing still counts: the choice goes by `itemCount`, not by `mxTotal`.
  expect(lastInvoice(visits, { old: { procedures: [item(0)], drugs: [] } })?.visitId).toBe("old");
  expect(lastInvoice(visits, {})?.visitId).toBe("new");
  expect(lastInvoice([], {})).toBeNull();
});
