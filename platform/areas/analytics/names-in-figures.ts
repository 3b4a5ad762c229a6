// What treatments, drugs and complaints are called in the figures. People write one treatment in several ways, such as
// "حشوة ضوئية" and "حشوه ضوئيه", and here these are one. Bills keep what was written.
import type { AnalyticsReport } from "../../../src/data/records/analytics.ts";
import type { Visit } from "../../../src/data/records/patients.ts";
import { GENERAL_COMPLAINT } from "../../../src/data/tables/invoice-words.ts";
import { foldText } from "../../../src/data/tables/search-text.ts";
import type { Call } from "../../core/route.ts";
import { VISIT_DATE } from "../chart/visits.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { Question } from "./question.ts";

export const GENERAL = GENERAL_COMPLAINT.en;

export type Names = {
  /** Everything that the clinic has ever billed. */
  items: AnalyticsReport["procOptions"];
  complaints: string[];
  itemOf: (written: string) => string;
  complaintOf: (visitRow: number) => string;
};

export function readNames(call: Call<Staff>, { procdrug, chief }: Question): Names {
  const billed = billedItems(call);
  const itemNames = oneForAll(billed, [procdrug]);
  const itemOf = (written: string) => itemNames.get(written) ?? written;
  const items = billed.map(({ name, kind }) => ({ name: itemOf(name), kind }));

  const ofVisits = complaintsOfVisits(call);
  const complaints = oneForAll(countEach(ofVisits.values()), [GENERAL, chief]);
  return {
    items: [...new Map(items.map((item) => [`${item.kind} ${item.name}`, item])).values()],
    complaints: [...new Set(complaints.values())],
    itemOf,
    complaintOf: (visitRow) => complaints.get(ofVisits.get(visitRow) ?? GENERAL) ?? GENERAL,
  };
}

type Written = { name: string; count: number };

/**
 * For each spelling the one that is shown in its place: the most frequent of all that are alike, or the `kept` one. A filter
 * that is on keeps its own, because the screen finds its choice by it.
 */
function oneForAll(written: Written[], kept: (string | null)[]): Map<string, string> {
  const keptOf = new Map(kept.map((name) => [foldText(name ?? ""), name]));
  const names = new Map<string, string>();
  for (const [folded, alike] of Map.groupBy(written, ({ name }) => foldText(name))) {
    const [mostFrequent] = alike.sort((a, b) => b.count - a.count) as [Written];
    for (const { name } of alike) names.set(name, keptOf.get(folded) ?? mostFrequent.name);
  }
  return names;
}

function countEach(names: Iterable<string>): Written[] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return Array.from(counts, ([name, count]) => ({ name, count }));
}

const billedItems = ({ platform, who }: Call<Staff>) =>
  platform.store.all<Written & Names["items"][number]>(
    `select name, kind, count(*) as count from mxItems
     where clinicId = ? and archivedAt is null and name <> '' group by name, kind`,
    who.clinicId,
  );

type Course = Pick<Visit, "patientId" | "visitType" | "chiefComplaint"> & { visitRow: number };

/**
 * The complaint behind each visit. A patient's first visit and every "new_category" begin a new course of visits, which
 * has one complaint. If none is given, the complaint before it stays. Visits are told apart by the numbers of their rows,
 * which are read faster than ids.
 */
function complaintsOfVisits({ platform, who }: Call<Staff>): Map<number, string> {
  const visits = platform.store.all<Course>(
    `select rowid as visitRow, patientId, visitType, chiefComplaint from visits
     where clinicId = ? and archivedAt is null order by patientId, ${VISIT_DATE}, rowid`,
    who.clinicId,
  );
  const complaints = new Map<number, string>();
  let patientId = "";
  let complaint = GENERAL;
  for (const visit of visits) {
    const isFirst = visit.patientId !== patientId;
    if (isFirst) complaint = GENERAL;
    if (isFirst || visit.visitType === "new_category") complaint = visit.chiefComplaint.trim() || complaint;
    complaints.set(visit.visitRow, complaint);
    patientId = visit.patientId;
  }
  return complaints;
}
