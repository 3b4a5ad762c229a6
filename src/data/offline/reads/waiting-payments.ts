// A patient's invoices with the payments that wait on this device. The kept copies hold only what the server said, so
// every answer gets these payments anew: a refused one leaves the sums by itself, and what colleagues took stays in.
import { isSame } from "../../is-same.ts";
import type { Invoice, Payment } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { withPayments } from "../../tables/settlement.ts";
import { queueList } from "../device/stored-queue.ts";
import { invoicesKey } from "../read-policy.ts";
import { type OfflineScope, workingScope } from "../scope.ts";
import { getSyncSnapshot, subscribeSync } from "../sync-status.ts";
import { toServerIds } from "../writes/id-map.ts";
import { paymentOf } from "../writes/policy/payments.ts";
import type { LaneWrite } from "../writes/replay-lanes.ts";
import { catchUp } from "./catch-up.ts";
import { currentSignals, type ReadSignals, sampleReadSignals } from "./read-signals.ts";
import { announceRevalidated } from "./revalidation.ts";

/** Asks the server, or else the device's copy. Null is a refusal. */
type ReadInvoices = (patientId: Id, signals: ReadSignals) => Promise<Invoice[] | null>;

export async function withWaitingPayments(asked: Id, read: ReadInvoices): Promise<Invoice[] | null> {
  const signals = currentSignals();
  const [patientId] = await catchUp([asked]);
  const scope = workingScope();
  for (;;) {
    const waiting = await paymentsHere(scope, patientId);
    const invoices = await read(patientId, signals);
    // The answer may or may not include a payment that was made, sent or refused meanwhile.
    if (!isSame(waiting, await paymentsHere(scope, patientId))) continue;
    if (scope && waiting.length > 0) tellWhenSent(scope, patientId, read);
    return invoices && withPayments(invoices, waiting);
  }
}

/** The payments that wait on this device, of one patient or of all. */
export async function paymentsHere(scope = workingScope(), patientId?: Id): Promise<Payment[]> {
  if (!scope) return [];
  const op: LaneWrite = "invoice:createPayment";
  const payments = (await queueList(scope)).flatMap(({ write }) => {
    if (write.op !== op) return [];
    const [patient = "", visit = "", body] = write.args as [Id?, Id?, Partial<Payment>?];
    const made = { id: write.pendingId ?? "", at: new Date(write.createdAt), by: scope.userId };
    return [paymentOf([patient, visit, body], made)];
  });
  const known = await toServerIds(scope, payments);
  return patientId === undefined ? known : known.filter((payment) => payment.patientId === patientId);
}

/** Patients whose invoices are read again soon. */
const watched = new Set<Id>();

/** Once a waiting write has been sent or refused, screens that show these invoices get them anew. */
function tellWhenSent(scope: OfflineScope, patientId: Id, read: ReadInvoices): void {
  if (watched.has(patientId)) return;
  watched.add(patientId);
  const { queued, attention } = getSyncSnapshot();
  const stop = subscribeSync(async () => {
    const now = getSyncSnapshot();
    if (now.queued === queued && now.attention === attention) return;
    stop();
    watched.delete(patientId);
    if (workingScope()?.db !== scope.db) return;
    const [answer, signals] = sampleReadSignals(() => withWaitingPayments(patientId, read));
    const value = await answer.catch(() => null);
    if (value && !signals.servedFromCache) announceRevalidated(invoicesKey(patientId), { ok: true, value });
  });
}
