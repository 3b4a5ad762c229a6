// A patient's invoices with the payments and charges that wait on this device.
import type { Invoice } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { withPayments } from "../../tables/settlement.ts";
import { cacheList } from "../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey } from "../read-policy.ts";
import { isOver, type OfflineScope, workingScope } from "../scope.ts";
import { getSyncSnapshot, subscribeSync } from "../sync-status.ts";
import { invoicesWith } from "../writes/policy/charges.ts";
import { catchUp } from "./catch-up.ts";
import { type Money, moneyHere, withMoney } from "./money-here.ts";
import { currentSignals, type ReadSignals, sampleReadSignals } from "./read-signals.ts";
import { announceRevalidated } from "./revalidation.ts";

/** Asks the server, or else the device's copy. Null is a refusal. */
type ReadInvoices = (patientId: Id, signals: ReadSignals) => Promise<Invoice[] | null>;

export async function withWhatWaits(asked: Id, read: ReadInvoices): Promise<Invoice[] | null> {
  const signals = currentSignals();
  const [patientId] = await catchUp([asked]);
  const scope = workingScope();
  if (!scope) return read(patientId, signals);
  const { told, shown } = await withMoney(scope, () => read(patientId, signals), lay);
  if (shown?.some((invoice, place) => invoice !== told?.[place])) tellWhenSent(scope, patientId, read);
  return shown;
}

const lay = (invoices: Invoice[] | null, { payments, charges }: Money): Invoice[] | null =>
  invoices && withPayments(invoicesWith(invoices, charges), payments);

/**
 * The patients among `rows` whose invoices have other sums than the clinic knows. A changed item does not name its
 * patient, so it is looked for in the copies of invoices.
 */
export async function patientsWithWaiting(rows: { patientId: Id; visitId: Id }[]): Promise<Id[]> {
  const scope = workingScope();
  if (!scope) return [];
  const { payments, charges } = await moneyHere(scope);
  if (payments.length + charges.length === 0) return [];
  const copies = charges.length > 0 ? await cacheList(scope, INVOICES_GROUP) : [];
  const changed = copies.filter(({ value }) => invoicesWith(value as Invoice[], charges) !== value);
  const keys = new Set(changed.map(({ key }) => key));
  const payers = new Set(payments.map(({ patientId }) => patientId));
  const billed = new Set(charges.map(({ added }) => added?.visitId));
  const found = rows.filter(
    ({ patientId, visitId }) =>
      payers.has(patientId) || billed.has(visitId) || keys.has(invoicesKey(patientId)),
  );
  return [...new Set(found.map(({ patientId }) => patientId))];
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
    const [answer, signals] = sampleReadSignals(() => withWhatWaits(patientId, read));
    const value = await answer.catch(() => null);
    if (!value || signals.servedFromCache || isOver(scope)) return;
    announceRevalidated(invoicesKey(patientId), { ok: true, value });
  });
}
