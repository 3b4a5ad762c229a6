// What becomes of a write when its page is left, and shown again as it was: somebody may have done the same elsewhere since.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { createInvoicePayment } from "../../clinic-data/invoices.ts";
import { cutNetwork, openPageAt, pathOf, restoreNetwork, server, writes } from "../clinic-fixture.ts";
import { comeBack, leavePage } from "../device/device-fixture.ts";
import { queueCount, queueDelete, queueListAll } from "../device/stored-queue.ts";
import type { OfflineScope } from "../scope.ts";
import { drain } from "./drain.ts";

const db = getClinicData();
const payment = { kind: "payment", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;
let scope: OfflineScope;

beforeEach(async () => {
  scope = await openPageAt();
});

/**
 * Only the date is moved, and before the page is shown again, so code that reads the clock on
 * return finds the whole gap without a real wait.
 */
function comeBackAfter(ms: number): void {
  vi.setSystemTime(Date.now() + ms);
  comeBack();
}

test.each([
  ["with a network", () => {}],
  ["without one", cutNetwork],
])(
  "%s, what wasn't stored when its page was left fails when somebody comes back after minutes",
  async (_, begin) => {
    begin();
    const saves = [
      createInvoicePayment("p1", "v1", payment),
      db.putTooth("p1", "11", { status: "ok" }),
      db.putTooth("p1", "12", { status: "ok" }),
    ];
    // No await stands between starting the saves and leaving, so none of them can have got any
    // further than its first synchronous steps.
    leavePage();
    comeBackAfter(120_000);
    for (const save of saves)
      await expect(save).rejects.toMatchObject({ isUnsent: true, name: "PageLeftError" });
    // Sending gets its chance before the check, so a write that was reported as unsent but still
    // kept somewhere would show up in the queue or at the server.
    await restoreNetwork();
    expect([await queueCount(scope), writes()]).toEqual([0, []]);
  },
);

test("what wasn't stored when its page was left is made once when somebody comes back at once", async () => {
  const save = db.putTooth("p1", "11", { status: "ok" });
  leavePage();
  comeBackAfter(1000);
  await save;
  await drain();
  expect(writes().map(pathOf)).toEqual(["PUT /patients/p1/teeth/11"]);
});

/** Another page sends what it finds in the queue. */
async function sendElsewhere(): Promise<void> {
  // Sends no request itself: it only takes the rows away, so writes() goes on counting this page's
  // requests alone. A queue that gives no list counts as empty.
  const rows = (await queueListAll(scope)) ?? [];
  await queueDelete(
    scope,
    rows.map(({ seq }) => seq),
  );
}

test("a page doesn't send again what another one has sent since it was left", async () => {
  const slow = Promise.withResolvers<Response>();
  server.answers["PUT /patients/p1/teeth/11"] = () => slow.promise;
  const saves = [db.putTooth("p1", "11", { status: "ok" }), db.putTooth("p1", "12", { status: "ok" })];
  await vi.waitFor(async () => expect(await queueListAll(scope)).toHaveLength(2));
  // Both rows are stored but one request is out, because its answer is held back. Tooth 12 is
  // still waiting when the rows disappear.
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await sendElsewhere();
  leavePage();
  comeBackAfter(1000);
  // The request for tooth 11 fails as a lost connection does, which would be a reason to send it
  // again if its row were still there.
  slow.reject(new TypeError("Load failed"));
  await Promise.all(saves);
  await drain();
  expect(writes()).toHaveLength(1);
});

test("nor does it go on sending what waited", async () => {
  cutNetwork();
  for (const tooth of ["11", "12", "13"]) await db.putTooth("p1", tooth, { status: "ok" });
  const slow = Promise.withResolvers<Response>();
  server.answers["PUT /patients/p1/teeth/11"] = () => slow.promise;
  // Not awaited here, since it can't finish before the held answer for tooth 11 comes.
  const sending = restoreNetwork();
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await sendElsewhere();
  leavePage();
  comeBackAfter(1000);
  // This time the answer is a success, so sending could move on to 12 and 13, whose rows are gone.
  // The count must stay at one.
  slow.resolve(Response.json({}));
  await sending;
  await drain();
  expect(writes()).toHaveLength(1);
});
