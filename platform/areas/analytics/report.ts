// The clinic's figures for a period.
import type { AnalyticsReport, Share } from "../../../src/data/records/analytics.ts";
import { GENERAL_COMPLAINT } from "../../../src/data/tables/invoice-words.ts";
import type { Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";
import { type BilledLine, inMonths, isOfComplaint, isOfItem, readLines, UNTITLED } from "./billed-lines.ts";
import { countBookings, missedBookings } from "./booking-figures.ts";
import { daysOfMonth, monthName, shiftMonth } from "./months.ts";
import { GENERAL, readNames } from "./names-in-figures.ts";
import { percent } from "./percent.ts";
import { readQuestion } from "./question.ts";

type Sum = (months: string[]) => number;

/**
 * The order of the reads matters. The names need the question, because a chosen item or complaint
 * keeps its own spelling, and the lines need the names. `shares` then finds the selected entry by
 * comparing exactly these spellings.
 */
export function makeReport(call: Call<Staff>): AnalyticsReport {
  const question = readQuestion(call);
  const { range, months, monthsBefore, procdrug, chief } = question;
  const names = readNames(call, question);
  const lines = readLines(call, question, monthsBefore[0] as string, names);
  const inPeriod = lines.filter(inMonths(months));
  // Unlike `inPeriod`, this is not cut to the chosen months, since the figures are also compared
  // with the months before them.
  const counted = lines.filter(isOfItem(question)).filter(isOfComplaint(question));

  const byMonth = sumBy(counted, ({ month }) => month);
  const iqdOf: Sum = (some) => some.reduce((sum, month) => sum + (byMonth.get(month) ?? 0), 0);
  const revenueOf: Sum = (some) => thousands(iqdOf(some));
  const yearlyOf: Sum = (some) => thousands(12 * iqdOf(some));
  // `websiteOf` is a function for `figure` below, so it is taken out before the rest is spread
  // into the report.
  const { websiteOf, ...bookings } = countBookings(call, months);
  // A change from 100 to 150 gives a `deltaPct` of 50. When the sum before is 0, `percent` gives
  // 0, however large the new one is. `spark` has one value for each chosen month, even where `now`
  // is the last month alone.
  const figure = (of: Sum, now: string[], before: string[]) => ({
    value: of(now),
    deltaPct: percent(of(now) - of(before), of(before)),
    spark: months.map((month) => of([month])),
  });
  const lastMonth = months.slice(-1);
  // The calendar month before, which need not be a chosen one: with "2025-01" and "2025-03"
  // chosen, March is compared with February.
  const monthBeforeLast = lastMonth.map((month) => shiftMonth(month, -1));

  return {
    currency: "IQD",
    range,
    ...(range === "months" ? { selectedMonths: months } : {}),
    points: months.map((key) => ({
      key,
      label: monthName(key, "en"),
      labelAr: monthName(key, "ar"),
      revenue: revenueOf([key]),
    })),
    dailyPoints: dailyPoints(months, counted),
    kpis: {
      websiteBookings: figure(websiteOf, months, monthsBefore),
      mrr: figure(revenueOf, lastMonth, monthBeforeLast),
      arr: figure(yearlyOf, lastMonth, monthBeforeLast),
      revenue: figure(revenueOf, months, monthsBefore),
    },
    byProcedure: shares(inPeriod.filter(isOfComplaint(question)), ({ name }) => name, procdrug),
    byChief: shares(inPeriod.filter(isOfItem(question)), ({ complaint }) => complaint, chief),
    procOptions: names.items.sort((a, b) => byName(a.name, b.name)),
    chiefOptions: names.complaints.sort(byName),
    selectedProcDrug: procdrug ?? "all",
    selectedChief: chief ?? "all",
    activeFilter: procdrug !== null ? "procdrug" : chief !== null ? "chief" : "none",
    ...bookings,
    misses: missedBookings(call),
  };
}

/** Costs are summed in whole dinars, which is exact, and reported in thousands. */
const thousands = (iqd: number) => iqd / 1000;

/**
 * A key without lines is missing from the map instead of being 0, so callers that look up a month
 * or a day add the 0 themselves.
 */
function sumBy(lines: BilledLine[], keyOf: (line: BilledLine) => string): Map<string, number> {
  const sums = new Map<string, number>();
  for (const line of lines) {
    const key = keyOf(line);
    sums.set(key, (sums.get(key) ?? 0) + line.costIqd);
  }
  return sums;
}

/** When the chosen months have gaps, `seg` numbers the months, and the chart draws a line for each. */
function dailyPoints(months: string[], lines: BilledLine[]): AnalyticsReport["dailyPoints"] {
  const byDay = sumBy(lines, ({ day }) => day);
  // With "2025-01" and "2025-03", the month before March is "2025-02", which is not its neighbour
  // in the list, so there is a gap. The first month has no neighbour and is passed over.
  const hasGaps = months.some((month, index) => index > 0 && months[index - 1] !== shiftMonth(month, -1));
  // Days without lines are kept at 0, so that each month has all its days on the chart.
  return months.flatMap((month, seg) =>
    daysOfMonth(month).map((key) => ({
      key,
      revenue: thousands(byDay.get(key) ?? 0),
      ...(hasGaps ? { seg } : {}),
    })),
  );
}

const COLOURS = [
  "#2f6f97",
  "#237a50",
  "#8a6012",
  "#8a5a93",
  "#a05a4a",
  "#3f7f86",
  "#6b7340",
  "#5b6b9a",
  "#96557a",
  "#6f6a62",
];

/** Names for things that nobody has named. */
const labels = new Map([
  ["", UNTITLED],
  [GENERAL, { name: GENERAL, nameAr: GENERAL_COMPLAINT.ar }],
]);

/** Largest first. */
function shares(lines: BilledLine[], keyOf: (line: BilledLine) => string, selected: string | null): Share[] {
  // `selected` removes nothing here and takes no part in the total. It only decides which entries
  // are `active`, so the others stay on the screen to be chosen instead.
  const amounts = [...sumBy(lines, keyOf)].sort(([, a], [, b]) => b - a);
  const total = amounts.reduce((sum, [, amount]) => sum + amount, 0);
  // Each `pct` is rounded by itself, so three equal amounts give 33.3 each and 99.9 together. The
  // colours go by rank and start again after the tenth.
  return amounts.map(([key, amount], index) => ({
    key,
    label: labels.get(key)?.name ?? key,
    labelAr: labels.get(key)?.nameAr ?? key,
    color: COLOURS[index % COLOURS.length] as string,
    amount: thousands(amount),
    pct: percent(amount, total),
    active: selected === null || selected === key,
  }));
}

const byName = new Intl.Collator("ar").compare;
