// A visit is billed too. So it lies in the copies of its patient's visits, ledger and invoices, and comes and goes in all three.
import type { MxByVisit } from "../../../api/clinic/chart.ts";
import type { Invoice } from "../../../records/billing.ts";
import type { Visit } from "../../../records/patients.ts";
import type { Id } from "../../../records/session.ts";
import { INVOICES_GROUP, invoicesKey, LEDGER_GROUP } from "../../read-policy.ts";
import { itemsOfInvoice } from "./charges.ts";
import { changedOfPatient, withSaved } from "./copies.ts";
import type { AnswerChange } from "./entry.ts";
import { listOf } from "./values.ts";

const emptyInvoice = ({ id, invoiceNo, visitDate, createdAt }: Visit): Invoice => ({
  visitId: id,
  invoiceNo,
  dateISO: visitDate || createdAt,
  lineCount: 0,
  lines: [],
  totalIqd: 0,
  paidIqd: 0,
  remainingIqd: 0,
  payments: [],
});

/**
 * What waits is charged and paid only under a visit that ledger and invoices have. `bill`: the clinic's, of a visit on which
 * colleagues may have billed something before this device heard of it.
 */
export function openedVisit(visit: Visit, bill?: Invoice | null): AnswerChange[] {
  const { id, patientId } = visit;
  const invoice = bill ?? emptyInvoice(visit);
  const { procedure = [], drug = [] } = Object.groupBy(itemsOfInvoice(invoice), ({ kind }) => kind);
  const items = { [id]: { procedures: procedure, drugs: drug } };
  return [
    changedOfPatient("getVisits", patientId, (visits) =>
      withSaved(listOf<Visit>(visits), visit, "newest first"),
    ),
    changedOfPatient(LEDGER_GROUP, patientId, (ledger) => ({
      ...items,
      ...(ledger as MxByVisit),
      ...(bill && items),
    })),
    {
      group: INVOICES_GROUP,
      meant: invoicesKey(patientId),
      change(invoices) {
        const known = listOf<Invoice>(invoices);
        if (!known.some(({ visitId }) => visitId === id)) return [invoice, ...known];
        return bill ? known.map((each) => (each.visitId === id ? bill : each)) : known;
      },
    },
  ];
}

/** Nothing says here whose visit it was, so all copies are looked through. Those without it stay as they are. */
export function removedVisit(id: Id): AnswerChange[] {
  const without =
    <Item>(isOfVisit: (item: Item) => boolean) =>
    (answer: unknown) => {
      const items = listOf<Item>(answer);
      return items.some(isOfVisit) ? items.filter((item) => !isOfVisit(item)) : answer;
    };
  const everywhere = { meant: () => true };
  return [
    { ...everywhere, group: "getVisits", change: without<Visit>((visit) => visit.id === id) },
    {
      ...everywhere,
      group: LEDGER_GROUP,
      change(ledger) {
        const { [id]: removed, ...others } = (ledger ?? {}) as MxByVisit;
        return removed ? others : ledger;
      },
    },
    { ...everywhere, group: INVOICES_GROUP, change: without<Invoice>(({ visitId }) => visitId === id) },
  ];
}
