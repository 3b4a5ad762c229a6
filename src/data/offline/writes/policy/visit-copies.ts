// A visit is billed too. So it lies in the copies of its patient's visits, ledger and invoices, and comes and goes in all three.
import type { MxByVisit } from "../../../api/clinic/chart.ts";
import type { Invoice } from "../../../records/billing.ts";
import type { Visit } from "../../../records/patients.ts";
import type { Id } from "../../../records/session.ts";
import { INVOICES_GROUP, invoicesKey, LEDGER_GROUP } from "../../read-policy.ts";
import { changedOfPatient, withSaved } from "./copies.ts";
import type { AnswerChange } from "./entry.ts";
import { listOf } from "./values.ts";

/** What waits is charged and paid only under a visit that ledger and invoices have. */
export function openedVisit(visit: Visit): AnswerChange[] {
  const { id, patientId, invoiceNo, visitDate, createdAt } = visit;
  const invoice: Invoice = {
    visitId: id,
    invoiceNo,
    dateISO: visitDate || createdAt,
    lineCount: 0,
    lines: [],
    totalIqd: 0,
    paidIqd: 0,
    remainingIqd: 0,
    payments: [],
  };
  return [
    changedOfPatient("getVisits", patientId, (visits) =>
      withSaved(listOf<Visit>(visits), visit, "newest first"),
    ),
    changedOfPatient(LEDGER_GROUP, patientId, (ledger) => ({
      [id]: { procedures: [], drugs: [] },
      ...(ledger as MxByVisit),
    })),
    {
      group: INVOICES_GROUP,
      meant: invoicesKey(patientId),
      change(invoices) {
        const known = listOf<Invoice>(invoices);
        return known.some(({ visitId }) => visitId === id) ? known : [invoice, ...known];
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
