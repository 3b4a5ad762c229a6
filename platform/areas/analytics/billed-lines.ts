// The treatments and drugs that a question is about, each with its day and the complaint it was for.
import type { PaymentFilter } from "../../../src/data/records/analytics-filter.ts";
import type { MxItem } from "../../../src/data/records/billing.ts";
import { dayKeyInTz, localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { UNTITLED_ITEM } from "../../../src/data/tables/invoice-words.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Call } from "../../core/route.ts";
import { COST_IQD } from "../billing/invoice-sums.ts";
import { invoiceStates } from "../billing/invoices.ts";
import { VISIT_DATE } from "../chart/visits.ts";
import type { Staff } from "../staff/staff-access.ts";
import { monthOfDay, shiftMonth } from "./months.ts";
import { readNames } from "./names-in-figures.ts";
import type { Question } from "./question.ts";

export type BilledLine = Pick<MxItem, "kind" | "name"> &
  ClinicDay & { visitRow: number; costIqd: number; complaint: string };

type ClinicDay = { day: string; month: string };

/** For items with a price but no name. */
export const UNTITLED = { name: UNTITLED_ITEM.en, nameAr: UNTITLED_ITEM.ar };

/** The lines from `firstMonth` to the end of the period, not yet narrowed by item or complaint. */
export function readLines(
  call: Call<Staff>,
  question: Question,
  firstMonth: string,
  names = readNames(call, question),
): BilledLine[] {
  const lines = readOfVisits<Omit<BilledLine, "complaint" | keyof ClinicDay>>(call, question, firstMonth, {
    columns: `visits.rowid as visitRow, kind, name, ${COST_IQD} as costIqd`,
    join: LINES,
  });
  const dayOf = clinicDays(call);
  return lines.map(({ visitRow, kind, name, costIqd, date }) => {
    const { day, month } = dayOf(date);
    const complaint = names.complaintOf(visitRow);
    return { visitRow, kind, name: names.itemOf(name), costIqd, day, month, complaint };
  });
}

/** Whose visits have been billed in the period. */
export function readEarners(call: Call<Staff>, question: Question): Set<string> {
  const { months } = question;
  const ofAll = { ...question, clinician: null };
  const visits = readOfVisits<{ clinicianId: string }>(call, ofAll, months[0] as string, {
    columns: "visits.clinicianId",
    join: LINES,
  });
  const dayOf = clinicDays(call);
  return new Set(
    visits.filter(({ date }) => months.includes(dayOf(date).month)).map(({ clinicianId }) => clinicianId),
  );
}

/** The patient's visits of all years, even those without any line. */
export function readVisitIds(
  { platform }: Call<Staff>,
  { patient, clinician, paymentStatus }: Question,
): Set<string> {
  const visits = platform.store.all<{ id: string }>(
    `select id from visits
     where patientId = :patient and archivedAt is null and ${OF_CLINICIAN} and ${payments[paymentStatus]}`,
    { patient, clinician },
  );
  return new Set(visits.map(({ id }) => id));
}

export const inMonths =
  (months: string[]) =>
  ({ month }: ClinicDay): boolean =>
    months.includes(month);

export const isOfItem =
  ({ procdrug }: Question) =>
  ({ name }: { name: string }): boolean =>
    procdrug === null || name === procdrug;

export const isOfComplaint =
  ({ chief }: Question) =>
  ({ complaint }: { complaint: string }): boolean =>
    chief === null || complaint === chief;

const payments: Record<PaymentFilter, string> = {
  all: "true",
  outstanding: invoiceStates.open,
  paid: `(${invoiceStates.settled} or ${invoiceStates.overpaid})`,
};

/** A clinician's figures include shared visits. "shared" is nobody's id, so it finds only those. */
const OF_CLINICIAN = "(:clinician is null or visits.clinicianId = :clinician or visits.fromSharedBooking)";

type Parts = { columns: string; join?: string };

const LINES = "join mxItems on mxItems.visitId = visits.id and mxItems.archivedAt is null";

function readOfVisits<Row>(
  { platform, who }: Call<Staff>,
  { months, clinician, patient, paymentStatus }: Question,
  firstMonth: string,
  { columns, join = "" }: Parts,
): (Row & { date: string })[] {
  const zone = clinicZone(platform, who.clinicId);
  const beginOf = (month: string) => localInputToISO(`${month}-01T00:00`, zone);
  return platform.store.all(
    `select ${columns}, ${VISIT_DATE} as date from visits ${join}
     where visits.clinicId = :clinicId and visits.archivedAt is null
       and ${VISIT_DATE} >= :first and ${VISIT_DATE} < :end
       and ${OF_CLINICIAN}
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
}

/** Answers the clinic's day and month at an instant. To be asked in the order of time, so that few days are worked out. */
function clinicDays({ platform, who }: Call<Staff>): (instant: string) => ClinicDay {
  const zone = clinicZone(platform, who.clinicId);
  let last: ClinicDay = { day: "", month: "" };
  let end = "";
  return (instant) => {
    if (instant >= end) {
      const day = dayKeyInTz(instant, zone);
      last = { day, month: monthOfDay(day) };
      end = localInputToISO(`${day}T24:00`, zone) as string;
    }
    return last;
  };
}
