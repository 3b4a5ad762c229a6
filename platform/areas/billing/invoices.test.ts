/*
 * Checks the clinic's list of invoices and the invoices of one patient through the staff routes:
 * order, sums, search, filters, pages and who may see them. Most tests start from `openBooks`,
 * which opens a new clinic, puts the patients and visits in directly and posts items and payments
 * as the owner. Its `list` then turns visit ids into short names, so that expectations can be
 * read. The amounts and dates in `openBooks` carry the expected numbers of nearly all the tests,
 * so changing one means working those out again.
 */
import { expect, test } from "vitest";
import type { ClinicInvoiceRow } from "../../../src/data/records/billing.ts";
import { settle } from "../../../src/data/tables/settlement.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putVisit } from "../../records-fixture.ts";

/** Five invoices of two patients, one in each state and one without lines. Their days meet at midnight in Baghdad. */
async function openBooks() {
  const { as, platform } = openClinic();
  const owner = as("owner");
  const sara = putPatient(platform);
  // Without a phone key, Omar can't be found by number, so the searches for digits of a phone
  // reach Sara alone. The accent in his name is there for the search that spells it in small
  // letters.
  const omar = putPatient(platform, { fullName: "Omar Élias", fullNameAr: "عمر الياس", phoneKey: null });
  // Costs are in thousands, payments in single dinars: `[10, 2.5]` with 5_000 is a total of 12,500
  // of which 5,000 is paid.
  const bill = async (patientId: string, visitDate: string, costs: number[], paidIqd: number) => {
    const visitId = putVisit(platform, patientId, { visitDate, createdAt: "2025-03-02T21:30:00.000Z" });
    for (const cost of costs) await owner("POST", `/api/staff/visits/${visitId}/mx`, { kind: "drug", cost });
    if (paidIqd > 0) {
      const path = `/api/staff/patients/${patientId}/invoices/${visitId}/payments`;
      await owner("POST", path, { kind: "payment", amountIqd: paidIqd, method: "cash" });
    }
    return visitId;
  };
  // Made strictly in turn, because the order gives the invoice numbers: `open` gets 1 and
  // `overpaid` 3, which the searches rely on. In Baghdad, three hours ahead of UTC, 20:59 is the
  // last minute of a day and 21:00 the first of the next. `empty` falls back on its creation, at
  // 00:30 on 3 March, and so is the newest.
  const visits = {
    open: await bill(sara, "2025-03-01T20:59:00.000Z", [10, 2.5], 5_000),
    settled: await bill(omar, "2025-03-01T21:00:00.000Z", [10], 10_000),
    overpaid: await bill(sara, "2025-03-02T20:59:00.000Z", [30, -10], 25_000),
    free: await bill(omar, "2025-03-02T21:00:00.000Z", [0], 0),
    // Without a date, the visit has that of its creation.
    empty: await bill(sara, "", [], 0),
  };
  const nameOf = (id: string) => Object.entries(visits).find(([, visitId]) => visitId === id)?.[0];
  // Everything beside the rows is kept as `sums`, so a strict comparison also notices a field too
  // many.
  const list = async (query = "") => {
    const { invoices, ...sums } = (await as("owner")("GET", `/api/staff/invoices${query}`)).body;
    const rows: ClinicInvoiceRow[] = invoices;
    return { rows, names: rows.map((row) => nameOf(row.visitId)), sums };
  };
  return { as, visits, sara, list };
}

test("the clinic's list and a patient's invoices agree, the newest first", async () => {
  const { as, visits, sara, list } = await openBooks();
  const { rows, names, sums } = await list();
  expect(names).toEqual(["empty", "free", "overpaid", "settled", "open"]);
  // 12,500 + 10,000 + 20,000 + 0 + 0. Nothing is paid of `free` and `empty`, so these two need
  // attention.
  expect(sums).toEqual({ filteredTotalIqd: 42_500, matched: 5, patientCount: 2, attentionCount: 2 });
  expect(rows.at(-1)).toEqual({
    visitId: visits.open,
    invoiceNo: 1,
    dateISO: "2025-03-01T20:59:00.000Z",
    lineCount: 2,
    totalIqd: 12_500,
    paidIqd: 5_000,
    remainingIqd: 7_500,
    patientId: sara,
    patientName: "Sara Ali",
    patientNameAr: "سارة علي",
  });

  const { invoices } = (await as("reception")("GET", `/api/staff/patients/${sara}/invoices`)).body;
  // The patient's invoices may hold more fields, such as their lines, but must be as many and in
  // the same order.
  expect(invoices).toMatchObject(
    rows
      .filter((row) => row.patientId === sara)
      .map(({ patientId, patientName, patientNameAr, ...invoice }) => invoice),
  );
  // Sara's second newest is `overpaid`: 30,000 less 10,000 is 20,000, and 25,000 was paid.
  expect(invoices[1]).toMatchObject({
    lines: [
      { kind: "drug", name: "", costIqd: 30_000 },
      { kind: "drug", name: "", costIqd: -10_000 },
    ],
    payments: [{ amountIqd: 25_000 }],
    remainingIqd: -5_000,
  });
  expect(invoices[0]).toMatchObject({ invoiceNo: null, lineCount: 0, lines: [], payments: [] });
});

// The days are those of the clinic, so 2 March takes in both of its edges. A number is found with
// or without zeros, sign or Arabic digits, even with the invisible mark U+2069 after it. Of a
// phone, `0770` and `770123` find nothing, while the last seven digits or the whole number do.
test.each([
  ["?from=2025-03-02&to=2025-03-02", ["overpaid", "settled"], 30_000],
  ["?from=2025-03-03", ["empty", "free"], 0],
  ["?q=SARA", ["empty", "overpaid", "open"], 32_500],
  ["?q=%20élias%20", ["free", "settled"], 10_000],
  ["?q=عمر", ["free", "settled"], 10_000],
  ["?q=000003", ["overpaid"], 20_000],
  ["?q=٣", ["overpaid"], 20_000],
  ["?q=%23000003", ["overpaid"], 20_000],
  ["?q=%23٣", ["overpaid"], 20_000],
  ["?q=فاتورة %23000003%E2%81%A9", ["overpaid"], 20_000],
  ["?q=0770", [], 0],
  ["?q=770123", [], 0],
  ["?q=1234567", ["empty", "overpaid", "open"], 32_500],
  ["?q=%2B964%20٧٧٠%20١٢٣%20٤٥٦٧", ["empty", "overpaid", "open"], 32_500],
])("%s finds its invoices and sums them", async (query, expected, total) => {
  const { list } = await openBooks();
  expect(await list(query)).toMatchObject({
    names: expected,
    sums: { filteredTotalIqd: total, matched: expected.length },
  });
});

test("a patient's last invoice is that of the visit made last, whatever day it was dated", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const first = putVisit(platform, patientId, { createdAt: "2025-03-01T08:00:00.000Z" });
  const dated = { createdAt: "2025-03-02T08:00:00.000Z", visitDate: "2025-02-01T08:00:00.000Z" };
  const last = putVisit(platform, patientId, dated);
  const { invoices } = (await as("reception")("GET", `/api/staff/patients/${patientId}/invoices`)).body;
  // The later visit is dated a month back and still comes first.
  expect(invoices.map(({ visitId }: ClinicInvoiceRow) => visitId)).toEqual([last, first]);
});

test("a page has some of the invoices, and the sums count all of them", async () => {
  const { list } = await openBooks();
  expect(await list("?offset=1&limit=2")).toMatchObject({
    names: ["free", "overpaid"],
    sums: { filteredTotalIqd: 42_500, matched: 5 },
  });
});

test("the filter by state finds the invoices whose settlement is in that state", async () => {
  const { list } = await openBooks();
  const all = (await list()).rows;
  for (const state of ["unbilled", "open", "settled", "overpaid"] as const) {
    // The expectation comes from `settle`, so the server's filter and the shared rule can't part
    // unnoticed. The check for length keeps a state without invoices from passing with two empty
    // lists.
    const expected = all.filter(({ totalIqd, paidIqd }) => settle(totalIqd, paidIqd).state === state);
    expect(expected.length).toBeGreaterThan(0);
    expect((await list(`?status=${state}`)).rows).toEqual(expected);
  }
});

test.each([
  ["", 5, 2, 2],
  ["?from=2025-03-03", 2, 2, 2],
  ["?q=sara", 3, 1, 1],
  ["?q=nobody", 0, 0, 0],
  ["?status=attention", 2, 2, 2],
  ["?status=attention&q=omar", 1, 1, 1],
])("%s counts invoices, patients and what needs attention over all that match", async (query, ...counts) => {
  const { list } = await openBooks();
  const [matched, patientCount, attentionCount] = counts;
  // With one row to a page, the counts can't come from the rows that are sent.
  const page = await list(`${query || "?"}&limit=1`);
  expect(page.sums).toMatchObject({ matched, patientCount, attentionCount });
  expect(page.rows).toHaveLength(Math.min(matched, 1));
});

test("an invoice needs attention as long as nothing of it is paid, also after a refund", async () => {
  const { as, visits, sara, list } = await openBooks();
  const payments = (visitId: string) => `/api/staff/patients/${sara}/invoices/${visitId}/payments`;
  const money = { amountIqd: 5_000, method: "cash" };
  // This payment takes `empty` off the list, although its total is zero. The refund below brings
  // `open` back to nothing paid, so its 12,500 is the whole sum.
  await as("owner")("POST", payments(visits.empty), { ...money, kind: "payment" });
  await as("owner")("POST", payments(visits.open), { ...money, kind: "refund" });
  expect(await list("?status=attention")).toMatchObject({
    names: ["free", "open"],
    sums: { filteredTotalIqd: 12_500, matched: 2, patientCount: 2, attentionCount: 2 },
  });
});

test("only the clinic's owner sees the list of its invoices", async () => {
  const { as, sara } = await openBooks();
  expect((await as("dentist")("GET", "/api/staff/invoices")).status).toBe(403);
  // The second owner has another clinic: the list answers but is empty, and Sara is not found
  // there.
  expect((await as("secondOwner")("GET", "/api/staff/invoices")).body.matched).toBe(0);
  expect((await as("secondOwner")("GET", `/api/staff/patients/${sara}/invoices`)).status).toBe(404);
  expect((await as("owner")("GET", "/api/staff/invoices?limit=201")).status).toBe(400);
});
