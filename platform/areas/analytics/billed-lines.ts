// The treatments and drugs that a question is about, each with its day and the complaint it was for.
import type { MxItem } from "../../../src/data/records/billing.ts";
import type { Visit } from "../../../src/data/records/patients.ts";
import { dayKeyInTz, localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { UNTITLED_ITEM } from "../../../src/data/tables/invoice-words.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Call } from "../../core/route.ts";
import { invoiceStates } from "../billing/invoices.ts";
import { COST_IQD } from "../billing/ledger.ts";
import { VISIT_DATE } from "../chart/visits.ts";
import type { Staff } from "../staff/staff-access.ts";
import { monthOfDay, shiftMonth } from "./months.ts";
import type { Question } from "./question.ts";

export type BilledLine = Pick<MxItem, "visitId" | "kind" | "name"> & {
  costIqd: number;
  day: string;
  complaint: string;
};

/** For visits without a complaint. */
export const GENERAL = "General";

/** For items with a price but no name. */
export const UNTITLED = { name: UNTITLED_ITEM.en, nameAr: UNTITLED_ITEM.ar };

/** The lines from `firstMonth` to the end of the period, not yet narrowed by item or complaint. */
export function readLines(
  call: Call<Staff>,
  question: Question,
  firstMonth: string,
  complaints = complaintsOfVisits(call),
): BilledLine[] {
  const lines = readOfVisits<Omit<BilledLine, "day" | "complaint">>(call, question, firstMonth, {
    columns: `visits.id as visitId, kind, name, ${COST_IQD} as costIqd`,
    join: "join mxItems on mxItems.visitId = visits.id and mxItems.archivedAt is null",
  });
  return lines.map((line) => ({ ...line, complaint: complaints.get(line.visitId) ?? GENERAL }));
}

/** All visits of the period, even those without any line. */
export function readVisitIds(call: Call<Staff>, question: Question): Set<string> {
  const visits = readOfVisits<{ id: string }>(call, question, question.months[0] as string, {
    columns: "visits.id",
  });
  return new Set(visits.filter(inMonths(question.months)).map(({ id }) => id));
}

export const inMonths =
  (months: string[]) =>
  ({ day }: { day: string }): boolean =>
    months.includes(monthOfDay(day));

export const isOfItem =
  ({ procdrug }: Question) =>
  ({ name }: { name: string }): boolean =>
    procdrug === null || name === procdrug;

export const isOfComplaint =
  ({ chief }: Question) =>
  ({ complaint }: { complaint: string }): boolean =>
    chief === null || complaint === chief;

const payments = {
  all: "true",
  outstanding: invoiceStates.open,
  paid: `(${invoiceStates.settled} or ${invoiceStates.overpaid})`,
};

function readOfVisits<Row>(
  { platform, who }: Call<Staff>,
  { months, clinician, patient, paymentStatus }: Question,
  firstMonth: string,
  { columns, join = "" }: { columns: string; join?: string },
): (Row & { day: string })[] {
  const zone = clinicZone(platform, who.clinicId);
  const beginOf = (month: string) => localInputToISO(`${month}-01T00:00`, zone);
  // A clinician's figures include shared visits. "shared" is nobody's id, so it finds only those.
  const rows = platform.store.all<Row & { date: string }>(
    `select ${columns}, ${VISIT_DATE} as date from visits ${join}
     where visits.clinicId = :clinicId and visits.archivedAt is null
       and ${VISIT_DATE} >= :first and ${VISIT_DATE} < :end
       and (:clinician is null or visits.clinicianId = :clinician or visits.fromSharedBooking)
       and (:patient is null or visits.patientId = :patient)
       and ${payments[paymentStatus]}
     order by ${VISIT_DATE}`,
    {
      clinicId: who.clinicId,
      first: beginOf(firstMonth),
      end: beginOf(shiftMonth(months.at(-1) as string, 1)),
      clinician,
      patient,
    },
  );
  // Most rows have the same day as the row before. Working it out for each would be slow.
  let day = "";
  let endOfDay = "";
  return rows.map((row) => {
    if (row.date >= endOfDay) {
      day = dayKeyInTz(row.date, zone);
      endOfDay = localInputToISO(`${day}T24:00`, zone) as string;
    }
    return { ...row, day };
  });
}

/**
 * The complaint behind each visit. A patient's first visit and every "new_category" begin a new course of visits, which
 * has one complaint. If none is given, the complaint before it stays.
 */
export function complaintsOfVisits({ platform, who }: Call<Staff>): Map<string, string> {
  const visits = platform.store.all<Pick<Visit, "id" | "patientId" | "visitType" | "chiefComplaint">>(
    `select id, patientId, visitType, chiefComplaint from visits
     where clinicId = ? and archivedAt is null order by patientId, ${VISIT_DATE}, rowid`,
    who.clinicId,
  );
  const complaints = new Map<string, string>();
  let patientId = "";
  let complaint = GENERAL;
  for (const visit of visits) {
    const isFirst = visit.patientId !== patientId;
    if (isFirst) complaint = GENERAL;
    if (isFirst || visit.visitType === "new_category") complaint = visit.chiefComplaint.trim() || complaint;
    complaints.set(visit.id, complaint);
    patientId = visit.patientId;
  }
  return complaints;
}
