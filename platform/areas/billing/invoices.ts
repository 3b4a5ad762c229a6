// Invoices. Every visit has one, put together from its ledger items and payments whenever it is read.
import type { ClinicInvoiceRow, ClinicInvoices, Invoice } from "../../../src/data/records/billing.ts";
import { INVOICE_PAGE_MAX } from "../../../src/data/tables/invoice-limits.ts";
import { invoiceNoIn } from "../../../src/data/tables/invoice-words.ts";
import { phoneDigits } from "../../../src/data/tables/phones.ts";
import { SETTLEMENT_STATES, type SettlementState, settle } from "../../../src/data/tables/settlement.ts";
import { askedSpan } from "../../core/clinic-time.ts";
import { oneOf, optional, orNull, readFields, wholeNumber } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { VISIT_DATE } from "../chart/visits.ts";
import { isFound, isNamed } from "../patients/patient-search.ts";
import { patientRecords } from "../patients/patients.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { COST_IQD, LIVE_ITEMS, PAID_IQD, TOTAL_IQD } from "./invoice-sums.ts";
import { deletePayment, newPayment, PAYMENTS_PATH, paymentRecords, paymentTable } from "./payments.ts";

/**
 * Payments keep no area of their own here: their table and both of their routes are registered
 * with the invoices, which are computed from them.
 */
export const invoices: Area = {
  name: "invoices",
  tables: paymentTable,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/invoices", listClinicInvoices, { may: owner, isLong: () => true });
    // `invoicesOfPatient` filters by patient and not by clinic, so the patient has to pass `own`
    // for this call first.
    staff.get("/api/staff/patients/:id/invoices", (call) => ({
      invoices: invoicesOfPatient(platform, patientRecords.own(call, call.path.id).id),
    }));
    staff.create(PAYMENTS_PATH, newPayment);
    staff.delete(PAYMENTS_PATH, deletePayment, { may: owner });
  },
};

/**
 * What one SQL row can hold. The lines and payments come from queries of their own, and the
 * remainder is worked out from the two sums.
 */
type Head = Omit<Invoice, "lines" | "payments" | "remainingIqd">;
/**
 * The sums refer to the current row of `visits`, so a query that uses this must have `visits` in
 * its `from`.
 */
const HEAD = `
  visits.id as visitId, visits.invoiceNo, ${VISIT_DATE} as dateISO, (select count(*) ${LIVE_ITEMS}) as lineCount,
  ${TOTAL_IQD} as totalIqd, ${PAID_IQD} as paidIqd`;

/**
 * Both lists go through here, so a remainder means the same in each. With 80,000 billed and 30,000
 * paid, 50,000 remains.
 */
const withRemaining = <Row extends Head>(row: Row) => ({
  ...row,
  remainingIqd: settle(row.totalIqd, row.paidIqd).remainingIqd,
});

/** In the order of the patient's visits, so that all screens mean the same one by the last invoice. */
export function invoicesOfPatient(platform: Platform, patientId: string): Invoice[] {
  const { store } = platform;
  // Lines and payments are read apart from the heads, since one join would multiply them: 2 lines
  // and 3 payments would come back as 6 rows. The rowid settles the order of visits created at the
  // same instant.
  const heads = store.all<Head>(
    `select ${HEAD} from visits where patientId = ? and archivedAt is null
     order by visits.createdAt desc, visits.rowid desc`,
    patientId,
  );
  // `visitId` is selected for the grouping below and taken out again before the answer.
  const lines = store.all<Invoice["lines"][number] & { visitId: string }>(
    `select id, kind, name, ${COST_IQD} as costIqd, clientRef, visitId from mxItems
     where visitId in (select id from visits where patientId = ?) and archivedAt is null order by createdAt, rowid`,
    patientId,
  );
  const payments = paymentRecords.list(
    platform,
    `where visitId in (select id from visits where patientId = ?) and archivedAt is null
     order by createdAtISO desc, rowid desc`,
    patientId,
  );
  // Grouping keeps the order of the queries: lines from the oldest on, payments from the latest.
  const linesOf = Map.groupBy(lines, (line) => line.visitId);
  const paymentsOf = Map.groupBy(payments, (payment) => payment.visitId);
  // The heads decide what is listed. Lines and payments of an archived visit are read too, but no
  // head asks for them. A visit with neither gets two empty lists.
  return heads.map((head) => ({
    ...withRemaining(head),
    lines: (linesOf.get(head.visitId) ?? []).map(({ visitId, ...line }) => line),
    payments: paymentsOf.get(head.visitId) ?? [],
  }));
}

/** The states of `settle` as SQL conditions on a row of `visits`. */
export const invoiceStates: Record<SettlementState, string> = {
  unbilled: `${TOTAL_IQD} <= 0`,
  open: `${TOTAL_IQD} > 0 and ${TOTAL_IQD} > ${PAID_IQD}`,
  settled: `${TOTAL_IQD} > 0 and ${TOTAL_IQD} = ${PAID_IQD}`,
  overpaid: `${TOTAL_IQD} > 0 and ${TOTAL_IQD} < ${PAID_IQD}`,
};

/** By which of them the list can be narrowed. "attention" is `needsAttention` in SQL. */
const listedStates = { ...invoiceStates, attention: `${PAID_IQD} <= 0` };

/** Fewer are an invoice's number, or could be in anybody's phone number. */
const PHONE_DIGITS = 7;

/** Answers one page of invoices, and the figures of all that match. Rows of patients are counted faster than ids. */
function listClinicInvoices({ platform, who, query }: Call<Staff>) {
  const { store } = platform;
  // Query values arrive as text, so "20" must become 20 before it can be checked as a whole
  // number.
  const asked = readFields(Object.fromEntries(query), {
    status: orNull(oneOf(...SETTLEMENT_STATES, "attention" as const)),
    offset: optional((value) => wholeNumber(0)(Number(value)), 0),
    limit: optional((value) => wholeNumber(1, INVOICE_PAGE_MAX)(Number(value)), INVOICE_PAGE_MAX),
  });
  const typed = query.get("q")?.trim() ?? "";
  const [first, end] = askedSpan(platform, who.clinicId, query);
  // "123456" has six digits and is looked up among names and invoice numbers, while a seventh
  // digit brings in the wider search of `isFound`.
  const patient = phoneDigits(typed).length < PHONE_DIGITS ? isNamed(typed) : isFound(typed);
  // Both queries below share this text, so the page and its figures can't disagree about what
  // matches. The parentheses around the `or` matter: without them a matching invoice number would
  // bypass the clinic and the dates. The status picks one of our own conditions and is never put
  // into the SQL itself.
  const matches = `
    from visits join patients on patients.id = visits.patientId
    where visits.clinicId = :clinicId and visits.archivedAt is null
      and ${VISIT_DATE} >= :first and ${VISIT_DATE} < :end
      and (${patient.sql} or invoiceNo = :invoiceNo)
      ${asked.status ? `and ${listedStates[asked.status]}` : ""}`;
  // `patient.values` is spread after the clinic and the dates, so a parameter of the same name in
  // it would replace them.
  const values = {
    clinicId: who.clinicId,
    first,
    end,
    ...patient.values,
    invoiceNo: invoiceNoIn(typed),
  };
  // The rowid makes the order definite among visits of one date. Otherwise an invoice could turn
  // up on two pages or on none.
  const rows = store.all<Omit<ClinicInvoiceRow, "remainingIqd">>(
    `select ${HEAD}, patients.id as patientId, fullName as patientName, fullNameAr as patientNameAr
     ${matches} order by ${VISIT_DATE} desc, visits.rowid desc limit :limit offset :offset`,
    { ...values, limit: asked.limit, offset: asked.offset },
  );
  // No limit applies here, so the figures cover all pages. A condition counts as 1 or 0 in SQLite,
  // so its sum is a count: paid sums of 0, 0 and 50,000 give 2. A sum over no rows is null, hence
  // `coalesce`.
  const figures = store.get<Omit<ClinicInvoices, "invoices">>(
    `select coalesce(sum(${TOTAL_IQD}), 0) as filteredTotalIqd, count(*) as matched,
       count(distinct patients.rowid) as patientCount, coalesce(sum(${listedStates.attention}), 0) as attentionCount
     ${matches}`,
    values,
  );
  return { invoices: rows.map(withRemaining), ...figures };
}
