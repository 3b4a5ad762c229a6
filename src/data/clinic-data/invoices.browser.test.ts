/*
 * Runs the invoice functions against the fixture's pretend clinic and checks both what they return
 * and which requests reached it. A test puts an answer into `server.answers` under the method and
 * path, calls a function, then reads `server.log` or `writes()`. An answer can depend on `before`,
 * which is falsy for the first such request, so one entry can fail first and succeed later. The
 * payment tests also steer the network and the queue, through `cutNetwork`, `restoreNetwork` and
 * `drainNow`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import {
  bodyOf,
  cutNetwork,
  noAnswer,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../offline/clinic-fixture.ts";
import { openTab } from "../offline/device/device-fixture.ts";
import { drainNow } from "../offline/writes/drain.ts";
import { listAttention } from "../offline/writes/write-queue.ts";
import { settledWrites } from "../requests/api-fetch.ts";
import {
  createInvoicePayment,
  deleteInvoicePayment,
  fetchClinicInvoices,
  fetchPatientInvoices,
  fmtInvoiceNo,
  type InvoiceQuery,
  invoicePaymentMethodLabel,
} from "./invoices.ts";

const cash = { kind: "payment", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;

beforeEach(async () => {
  await openPage();
});

// Blank text, the status "all" and a zero offset leave the address without a query. The parameters
// come in the order the code lists them, not the caller's: the last row gives `limit` first and
// still ends in `limit=200`.
test.each<[InvoiceQuery, string]>([
  [{}, ""],
  [{ q: "  ", status: "all", offset: 0 }, ""],
  [
    { q: " سارة ", from: "2025-03-01", to: "2025-03-31" },
    "?q=%D8%B3%D8%A7%D8%B1%D8%A9&from=2025-03-01&to=2025-03-31",
  ],
  [{ limit: 200, offset: 200, status: "open" }, "?status=open&offset=200&limit=200"],
])("the clinic's invoices are asked for by %j", async (query, search) => {
  await fetchClinicInvoices(query);
  expect(server.log.map(pathOf)).toEqual([`GET /invoices${search}`]);
});

test("a refused list gives null, not an empty list", async () => {
  server.answers["GET /invoices"] = refuse(403);
  server.answers["GET /patients/p1/invoices"] = refuse(500);
  expect([await fetchClinicInvoices(), await fetchPatientInvoices("p1")]).toEqual([null, null]);
  // No answer at all is different from a refusal: it rejects, so a caller can't mistake a lost
  // connection for null.
  server.answers["GET /invoices"] = noAnswer;
  await expect(fetchClinicInvoices()).rejects.toMatchObject({ name: "ApiNetworkError" });
});

test("a server in trouble is asked once more for what a patient owes, because money is taken by the answer", async () => {
  const invoices = [{ visitId: "v1" }];
  server.answers["GET /patients/p1/invoices"] = ({ before }) =>
    before ? Response.json({ invoices }) : Response.json({}, { status: 502 });
  expect(await fetchPatientInvoices("p1")).toEqual(invoices);
});

/** Another tab of the same browser sends a write. */
async function writeInOtherTab(): Promise<void> {
  const tab = await openTab();
  const { apiFetch }: typeof import("../requests/api-fetch.ts") = await tab.load(
    "data/requests/api-fetch.ts",
  );
  // The count is taken before the write, and the poll waits until this tab has heard of it.
  // Without the wait, a read made at once could still join the old request.
  const before = settledWrites();
  await apiFetch("/api/staff/none", { method: "DELETE" });
  await expect.poll(settledWrites).toBeGreaterThan(before);
  tab.close();
}

test.each([
  ["here", () => deleteInvoicePayment("p1", "v1", "pay 1")],
  ["in another tab", writeInOtherTab],
])(
  "reads of a patient's invoices at the same time share one request, but a read after a write %s makes a new one",
  async (_where, write) => {
    const slow = Promise.withResolvers<Response>();
    // The first request for p1 hangs on `slow` while the second is answered at once, so the read
    // after the write can only finish if it made its own request.
    server.answers["GET /patients/p1/invoices"] = ({ before }) =>
      before ? Response.json({ invoices: [{ visitId: "new" }] }) : slow.promise;
    const early = [fetchPatientInvoices("p1"), fetchPatientInvoices("p1")];
    await fetchPatientInvoices("p2"); // It began last, so the other two have asked by now.
    await write();
    expect(await fetchPatientInvoices("p1")).toEqual([{ visitId: "new" }]);
    slow.resolve(Response.json({}));
    expect(await Promise.all(early)).toEqual([[], []]);
    const reads = server.log.map(pathOf).filter((path) => path.startsWith("GET"));
    expect(reads.sort()).toEqual([
      "GET /patients/p1/invoices",
      "GET /patients/p1/invoices",
      "GET /patients/p2/invoices",
    ]);
  },
);

test.each([
  ["an hour ahead", "2025-03-09T10:00:00Z"],
  ["right", "2025-03-09T09:00:00Z"],
  ["an hour behind", "2025-03-09T08:00:00Z"],
])(
  "with the desk's clock %s, a payment has the clinic's time, and a reference that stays",
  async (_, desk) => {
    // Only `Date` is faked. Timers stay real, so waits inside the code still end.
    vi.useFakeTimers({ now: Date.parse(desk), toFake: ["Date"] });
    const pay = "POST /patients/p1/invoices/v1/payments";
    const entry = { ...cash, clientRef: "one" };
    const { headers } = new Response(null, { headers: { date: "Sun, 09 Mar 2025 09:00:00 GMT" } });
    // The failed answer still carries a `date` header, and from it the device learns how far its
    // own clock is off: 10:00 here against 09:00 there is one hour.
    server.answers[pay] = () => new Response("{}", { status: 500, headers });
    await createInvoicePayment("p1", "v1", entry);
    server.answers[pay] = noAnswer;
    expect(await createInvoicePayment("p1", "v1", entry)).toMatchObject({ ok: true });
    // Four hours pass before the queue is sent. `paidAtISO` must still be 09:00, the time of the
    // entry and not of the sending.
    vi.setSystemTime(Date.parse(desk) + 4 * 3_600_000);
    server.answers[pay] = () => Response.json({ payment: { id: "1" } });
    expect(await drainNow()).toBe(true);
    const paidAtISO = "2025-03-09T09:00:00.000Z";
    // A server in trouble is asked twice.
    expect(writes().map(bodyOf)).toEqual([entry, entry, entry, { ...entry, paidAtISO }]);
    vi.useRealTimers();
  },
);

test("a waiting payment is sent again when its answer breaks off, and doesn't count as refused", async () => {
  cutNetwork();
  await createInvoicePayment("p1", "v1", cash);
  server.answers["POST /patients/p1/invoices/v1/payments"] = ({ before }) =>
    before ? Response.json({ payment: { id: "1" } }) : new Response('{"payment":{"id"');
  // The body breaks off in the middle, so the payment stays in the queue and the first result is
  // false; the second drain sends it again and gets a whole answer.
  expect(await restoreNetwork()).toBe(false);
  expect(await drainNow()).toBe(true);
  expect(writes()).toHaveLength(2);
  expect(await listAttention()).toEqual([]);
});

test("a payment that cannot be taken or deleted says why, in both languages", async () => {
  const refusal = { error: "مسترد · Refunded", messageAr: "مسترد", messageEn: "Refunded", detail: "refund" };
  const path = "DELETE /patients/p1/invoices/v1/payments?paymentId=1";
  server.answers["POST /patients/p1/invoices/v1/payments"] = refuse(409, refusal);
  server.answers[path] = refuse(409, refusal);
  const told = { ok: false, ...refusal, httpStatus: 409 };
  expect(await createInvoicePayment("p1", "v1", cash)).toEqual(told);
  expect(await deleteInvoicePayment("p1", "v1", "1")).toEqual(told);
  server.answers[path] = () => new Response("", { status: 502 });
  expect(await deleteInvoicePayment("p1", "v1", "1")).toEqual({
    ok: false,
    error: "failed",
    httpStatus: 502,
  });
});

test("numbers and methods are written for people", () => {
  expect([42, 1_234_567, null, undefined].map(fmtInvoiceNo)).toEqual(["000042", "1234567", "—", "—"]);
  expect(invoicePaymentMethodLabel("cash", true)).toBe("نقداً");
  expect(invoicePaymentMethodLabel("mixed", false)).toBe("Mixed");
});
