// Bills: one patient's account, and the revenue of each treatment and drug.
import type { BillingItemAggregate, PatientBillingLedger } from "../../../src/data/records/analytics.ts";
import type { Invoice } from "../../../src/data/records/billing.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { foldText } from "../../../src/data/tables/search-text.ts";
import { balanceOf } from "../../../src/data/tables/settlement.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Call } from "../../core/route.ts";
import { invoicesOfPatient } from "../billing/invoices.ts";
import { patientRecords } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import { inMonths, isOfComplaint, isOfItem, readLines, readVisitIds, UNTITLED } from "./billed-lines.ts";
import { monthOfDay } from "./months.ts";
import { readQuestion } from "./question.ts";

const kinds = { procedure: "service", drug: "drug" } as const;

/** Without an Arabic name, the app shows the other one. */
const titled = (name: string) => (name ? { name, nameAr: "" } : UNTITLED);

/**
 * Charges are the invoices of the period, and older ones on which something is still owed. Payments are listed by the day on which
 * they were paid, whatever the date of their invoice. Nobody pays for a single line, so invoices are listed as a whole. The totals
 * are those of all invoices, whatever the period and the filters leave out.
 */
export function readPatientLedger(call: Call<Staff>): PatientBillingLedger {
  const question = readQuestion(call);
  const { months, procdrug } = question;
  const { id } = patientRecords.own(call, question.patient);
  const zone = clinicZone(call.platform, call.who.clinicId);
  const monthOf = (instant: string) => monthOfDay(dayKeyInTz(instant, zone));
  const visitIds = readVisitIds(call, question);
  const all = invoicesOfPatient(call.platform, id);
  // Invoices have the names as they were written.
  const item = procdrug && foldText(procdrug);
  const invoices = all.filter(
    ({ visitId, lines }) =>
      visitIds.has(visitId) && (!item || lines.some(({ name }) => foldText(name) === item)),
  );
  const lastMonth = months.at(-1) as string;
  const isListed = ({ lines, dateISO, remainingIqd }: Invoice) => {
    const month = monthOf(dateISO);
    const isOldDebt = month < lastMonth && remainingIqd > 0;
    return lines.length > 0 && (months.includes(month) || isOldDebt);
  };
  const sumOf = (column: "totalIqd" | "paidIqd") => all.reduce((sum, invoice) => sum + invoice[column], 0);
  return {
    overallTotals: {
      totalChargedIqd: sumOf("totalIqd"),
      totalPaidIqd: sumOf("paidIqd"),
      outstandingIqd: balanceOf(all).owedIqd,
    },
    charges: invoices.filter(isListed).map(toCharge),
    payments: invoices
      .flatMap(({ payments }) => payments)
      .filter(({ paidAtISO }) => months.includes(monthOf(paidAtISO)))
      .sort((a, b) => b.paidAtISO.localeCompare(a.paidAtISO))
      .map(({ id, paidAtISO, kind, method, amountIqd }) => ({
        id,
        recordedAt: paidAtISO,
        direction: kind,
        method,
        amountIqd,
      })),
    hasPaid: all.some(({ payments }) => payments.length > 0),
  };
}

const toCharge = ({ visitId, dateISO, totalIqd, paidIqd, remainingIqd, lines }: Invoice) => ({
  id: visitId,
  createdAt: dateISO,
  grossIqd: totalIqd,
  paidIqd,
  balanceIqd: remainingIqd,
  items: lines.map(({ id, kind, name, costIqd }) => {
    const title = titled(name);
    return {
      id,
      // A discount is a ledger item with a negative cost.
      kind: costIqd < 0 ? ("discount" as const) : kinds[kind],
      description: title.name,
      descriptionAr: title.nameAr,
      qty: 1,
      lineTotalIqd: Math.abs(costIqd),
    };
  }),
});

/** Largest revenue first. Discounts are left out, and not taken off the items. */
export function sumItems(call: Call<Staff>): BillingItemAggregate[] {
  const question = readQuestion(call);
  const lines = readLines(call, question, question.months[0] as string)
    .filter(inMonths(question.months))
    .filter(isOfItem(question))
    .filter(isOfComplaint(question))
    .filter(({ costIqd }) => costIqd >= 0);
  const items = Map.groupBy(lines, ({ kind, name }) => `${kind} ${name}`).values();
  return Array.from(items, (same) => {
    const [{ kind, name }] = same as [(typeof same)[0]];
    const revenueIqd = same.reduce((sum, { costIqd }) => sum + costIqd, 0);
    return {
      kind: kinds[kind],
      // Ledger lines don't name an entry of the catalogue, so the item's name stands for it.
      catalogId: name,
      ...titled(name),
      revenueIqd,
      volume: same.length,
      avgPriceIqd: Math.round(revenueIqd / same.length),
      chargeCount: new Set(same.map(({ visitRow }) => visitRow)).size,
    };
  }).sort((a, b) => b.revenueIqd - a.revenueIqd);
}
