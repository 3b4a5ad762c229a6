/*
 * Checks that a patient's invoices and ledger end up agreeing when their answers come from
 * different moments. `Totals` shows both side by side, and the server's answers are scripted per
 * route, so a test decides which reading is old. A difference must lead to new readings, and
 * agreement must end them.
 */
import { expect, test } from "vitest";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { openPage, server } from "../../../data/offline/clinic-fixture.ts";
import { reloadScreen, useClinicRead } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { notifyLedgerChanged } from "./notify-ledger-changed.ts";
import { useChargedInvoices } from "./use-charged-invoices.ts";

function Totals() {
  const visits = useClinicRead("getVisits", "p1");
  const mx = useClinicRead("getMx", "p1");
  // Gets the same two reads that are shown, since the hook reloads them when they don't match the
  // invoices.
  const invoices = useChargedInvoices({ patientId: "p1", visits, mx });
  return (
    <p>
      {visits.value?.length} visits: {mx.value?.v1?.procedures[0]?.cost} / {invoices.value?.[0]?.totalIqd}
    </p>
  );
}

/** What each reading of the two answers, in thousands; the last one again and again. */
test.each([
  ["the invoices were read before a colleague's change, the ledger after it", [25, 50], [25, 25, 50]],
  ["the ledger was read before it, the invoices after it", [25, 25, 50], [25, 50]],
])("%s: both are read again", async (_when, charged, billed) => {
  await openPage();
  // Takes the answers in turn and keeps repeating the last. In the first row the reload gives 50
  // against 25, and the reading that follows brings the invoices to 50 as well.
  const next = (costs: number[]) => (costs.length > 1 ? costs.shift() : costs[0]) ?? 0;
  server.answers["GET /patients/p1/mx"] = () => {
    const line = { id: "a", visitId: "v1", kind: "procedure", name: "Scaling", cost: next(charged) };
    return Response.json({ v1: { procedures: [line], drugs: [] } });
  };
  server.answers["GET /patients/p1/invoices"] = () =>
    Response.json({ invoices: [{ visitId: "v1", totalIqd: next(billed) * 1000, paidIqd: 0, payments: [] }] });
  const view = await renderStaff(<Totals />, { db: getClinicData() });
  await expect.element(view.getByText("25 / 25000")).toBeVisible();
  reloadScreen();
  await expect.element(view.getByText("50 / 50000")).toBeVisible();
  // Answers that agree end it.
  const askedInTwoFrames = async () => {
    // Counts the requests sent within two frames. The poll below repeats this until such a span
    // passes without one, so an endless round of readings would fail.
    const asked = server.log.length;
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    return server.log.length - asked;
  };
  await expect.poll(askedInTwoFrames).toBe(0);
});

test("they are read once more when the answer on its way was from before the change", async () => {
  await openPage();
  const late = Promise.withResolvers<void>();
  const costs = [25, 25, 50];
  server.answers["GET /patients/p1/mx"] = async () => {
    const line = { id: "a", visitId: "v1", kind: "procedure", name: "Scaling", cost: costs.shift() ?? 50 };
    // One cost is left once the second reading has taken its own. That answer is held back and
    // still says 25, so 50 can only come from a further reading.
    if (costs.length === 1) await late.promise;
    return Response.json({ v1: { procedures: [line], drugs: [] } });
  };
  let totalIqd = 25_000;
  server.answers["GET /patients/p1/invoices"] = () =>
    Response.json({ invoices: [{ visitId: "v1", totalIqd, paidIqd: 0, payments: [] }] });
  const view = await renderStaff(<Totals />, { db: getClinicData() });
  await expect.element(view.getByText("25 / 25000")).toBeVisible();
  // Changed before the reload, so the invoices are new while the ledger's answer is still on its
  // way.
  totalIqd = 50_000;
  reloadScreen();
  await expect.element(view.getByText("25 / 50000")).toBeVisible();
  late.resolve();
  await expect.element(view.getByText("50 / 50000")).toBeVisible();
});

test("a visit that a colleague has deleted leaves the ledger with its invoice", async () => {
  await openPage();
  // Replaces all three routes together, as a deletion changes them together on the server.
  const answer = (visits: object[], mx: object, invoices: object[]) =>
    Object.assign(server.answers, {
      "GET /patients/p1/visits": () => Response.json(visits),
      "GET /patients/p1/mx": () => Response.json(mx),
      "GET /patients/p1/invoices": () => Response.json({ invoices }),
    });
  const none = { procedures: [], drugs: [] };
  // An invoice of 0 agrees with a visit without lines, so nothing is read again at first.
  answer([{ id: "v1" }], { v1: none }, [{ visitId: "v1", totalIqd: 0, paidIqd: 0, payments: [] }]);
  const view = await renderStaff(<Totals />, { db: getClinicData() });
  await expect.element(view.getByText("1 visits")).toBeVisible();
  answer([], {}, []);
  // Asks only for the invoices anew. The old ledger still has v1, whose total is now missing
  // rather than 0, and that difference makes the hook read the visits and the ledger too.
  notifyLedgerChanged("p1");
  await expect.element(view.getByText("0 visits")).toBeVisible();
});
