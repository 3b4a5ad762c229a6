/*
 * Checks the figures that the analytics routes work out from visits, billed items, payments and
 * bookings. Nearly every test starts from the same small set of books, adds the rows for its case,
 * and reads a report or a ledger as the dentist would. The expected numbers are sums over those
 * books, so changing an amount or a date there shifts results in many tests. Item costs and report
 * figures are in thousands of dinars, while payments and the ledger are in whole dinars. Dates are
 * stored in UTC but counted by the clinic's own time zone, which is why several of them lie close
 * to midnight.
 */
import { expect, test } from "vitest";
import type { AnalyticsReport, PatientBillingLedger } from "../../../src/data/records/analytics.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { signedIqd } from "../../../src/data/tables/settlement.ts";
import { openClinic } from "../../clinic-fixture.ts";
import type { Stored } from "../../core/store.ts";
import { putBooking, putPatient, putPayment, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

/**
 * The cost is in thousands of dinars and may be negative: a discount is a procedure line with a
 * cost below zero.
 */
type Line = [kind: "procedure" | "drug", name: string, thousands: number];

/** Five visits; today is 9 March 2025. Revenue: December 40; January 200, February 100, March 140. */
function openBooks(startAt = "2025-03-09T08:00:00.000Z") {
  const clinic = openClinic({ startAt });
  const { platform, as } = clinic;
  // The row is spread last, so a caller can replace the id or put the row into another clinic.
  const put = (table: string, row: Record<string, Stored>) =>
    platform.store.insert(table, { id: crypto.randomUUID(), clinicId: clinics.nakhla.id, ...row });
  const visit = (patientId: string, visitDate: string, row: Record<string, Stored>, lines: Line[]) => {
    const visitId = putVisit(platform, patientId, { visitDate, ...row });
    // The items have to be in the same clinic as their visit, so a clinic given for the visit is
    // used for them too.
    const { clinicId = clinics.nakhla.id } = row;
    for (const [kind, name, cost] of lines) {
      put("mxItems", { clinicId, visitId, kind, name, cost, createdAt: visitDate });
    }
    return visitId;
  };
  // Amounts here are whole dinars, unlike the costs of items: 62.5 on a visit is settled by
  // 62_500. A refund is a positive amount too, and its kind makes it count the other way.
  const pay = (patientId: string, visitId: string, paidAtISO: string, amountIqd: number, kind = "payment") =>
    putPayment(platform, patientId, visitId, { paidAtISO, amountIqd, kind });

  const sara = putPatient(platform);
  const omar = putPatient(platform, { fullName: "Omar Elias" });
  const byOwner = { clinicianId: seats.owner.id };
  // Lies before the three months that most tests ask for. It is the 40 that they are compared
  // with, and it begins the course of visits to which the one that "still hurts" belongs.
  visit(sara, "2024-12-10T09:00:00.000Z", { chiefComplaint: "Toothache" }, [["procedure", "Filling", 40]]);
  // Half past midnight on 1 February in Baghdad.
  const filling = visit(sara, "2025-01-31T21:30:00.000Z", { chiefComplaint: "still hurts" }, [
    ["procedure", "Filling", 60],
    ["drug", "Amoxicillin", 2.5],
  ]);
  // The new category begins a new course, so this visit counts under Whitening and not under the
  // earlier Toothache. Its lines come to 150 - 10 = 140. It has the owner as its clinician and
  // also comes from a shared booking, which matters for the filter by clinician.
  const whitening = visit(
    sara,
    "2025-03-05T09:00:00.000Z",
    { ...byOwner, fromSharedBooking: true, visitType: "new_category", chiefComplaint: "Whitening" },
    [
      ["procedure", "Bleaching", 150],
      ["procedure", "Discount", -10],
    ],
  );
  // Omar's visits name no complaint, so their 200 and 37.5 appear in the reports as General.
  const crown = visit(omar, "2025-01-15T09:00:00.000Z", byOwner, [["procedure", "Crown", 200]]);
  visit(omar, "2025-02-20T09:00:00.000Z", { visitType: "new_category" }, [["procedure", "Filling", 37.5]]);
  // 70_000 less the refund of 7_500 is 62_500, exactly what the visit costs (60 + 2.5 thousand),
  // so it counts as paid. The crown has 50_000 of 200_000 and stays outstanding.
  pay(sara, filling, "2025-02-01T09:00:00.000Z", 70_000);
  pay(sara, filling, "2025-02-03T09:00:00.000Z", 7_500, "refund");
  pay(omar, crown, "2025-01-15T09:00:00.000Z", 50_000);

  // None of this counts.
  const archivedAt = platform.clock.iso();
  // Here the item is archived and its visit is not. In the next visit it is the other way round,
  // so both kinds of archiving are covered.
  put("mxItems", {
    visitId: crown,
    kind: "drug",
    name: "Removed",
    cost: 999,
    createdAt: archivedAt,
    archivedAt,
  });
  visit(omar, "2025-03-06T09:00:00.000Z", { archivedAt, chiefComplaint: "Removed" }, [
    ["procedure", "Filling", 999],
  ]);
  const clinicId = clinics.dhifaf.id;
  const stranger = putPatient(platform, { clinicId });
  visit(stranger, "2025-03-05T09:00:00.000Z", { clinicId, chiefComplaint: "Elsewhere" }, [
    ["procedure", "Implant", 500],
  ]);

  // Reads as the dentist and returns just the body. A refusal would show up as an unexpected body,
  // so the tests about access look at the status themselves.
  const read = async (path: string) => (await as("dentist")("GET", `/api/staff/analytics${path}`)).body;
  const report = async (query: string): Promise<AnalyticsReport> => (await read(`/bundle${query}`)).analytics;
  return { ...clinic, sara, omar, stranger, visits: { filling, whitening, crown }, visit, pay, read, report };
}

const revenues = ({ points }: AnalyticsReport) => points.map(({ revenue }) => revenue);
/**
 * Keyed by name, so a comparison of these says nothing about the order of the rows.
 */
const amounts = (shares: AnalyticsReport["byChief"]) =>
  Object.fromEntries(shares.map(({ key, amount }) => [key, amount]));

test("the report sums what visits cost by month, day, item and complaint", async () => {
  const report = await openBooks().report("?range=3m");
  expect(report).toMatchObject({ currency: "IQD", range: "3m", activeFilter: "none", selectedChief: "all" });
  expect(report.points).toEqual([
    { key: "2025-01", label: "Jan", labelAr: "يناير", revenue: 200 },
    { key: "2025-02", label: "Feb", labelAr: "فبراير", revenue: 100 },
    { key: "2025-03", label: "Mar", labelAr: "مارس", revenue: 140 },
  ]);
  // The period takes in whole months: March has 31 days here although today is the 9th.
  expect(report.dailyPoints).toHaveLength(31 + 28 + 31);
  expect(report.dailyPoints.filter(({ revenue }) => revenue > 0)).toEqual([
    { key: "2025-01-15", revenue: 200 },
    { key: "2025-02-01", revenue: 62.5 },
    { key: "2025-02-20", revenue: 37.5 },
    { key: "2025-03-05", revenue: 140 },
  ]);
  // The monthly figure is that of the last month, (140 - 100) / 100 = 40%. The yearly one is
  // twelve times as much: 12 × 140 = 1680. Revenue adds up the period, 200 + 100 + 140 = 440, and
  // (440 - 40) / 40 gives 1000%.
  expect(report.kpis).toMatchObject({
    // March compared with February.
    mrr: { value: 140, deltaPct: 40, spark: [200, 100, 140] },
    arr: { value: 1680, deltaPct: 40, spark: [2400, 1200, 1680] },
    // Compared with 40 from October to December.
    revenue: { value: 440, deltaPct: 1000, spark: [200, 100, 140] },
  });
  // Sorted by amount, with shares of the total of 440: Crown is 200 / 440 = 45.5%. Filling joins
  // two visits, 60 + 37.5. The discount keeps a row of its own with a negative share, so the
  // shares above it add up to more than 100%.
  expect(report.byProcedure.map(({ key, amount, pct }) => [key, amount, pct])).toEqual([
    ["Crown", 200, 45.5],
    ["Bleaching", 150, 34.1],
    ["Filling", 97.5, 22.2],
    ["Amoxicillin", 2.5, 0.6],
    ["Discount", -10, -2.3],
  ]);
  // A course of visits counts under the complaint it began with.
  expect(report.byChief.map(({ label, labelAr, amount, pct }) => [label, labelAr, amount, pct])).toEqual([
    ["General", "عام", 237.5, 54],
    ["Whitening", "Whitening", 140, 31.8],
    ["Toothache", "Toothache", 62.5, 14.2],
  ]);
  expect(report.procOptions).toEqual([
    { name: "Amoxicillin", kind: "drug" },
    { name: "Bleaching", kind: "procedure" },
    { name: "Crown", kind: "procedure" },
    { name: "Discount", kind: "procedure" },
    { name: "Filling", kind: "procedure" },
  ]);
  expect(report.chiefOptions).toEqual(["General", "Toothache", "Whitening"]);
});

// The columns are the query, the months expected, then value and change in percent for the last
// month and for the whole period. Without a query the period is six months. Months given by name
// win over a range and are put in order. Where the time before had no revenue, as with December
// alone, the change is 0 and not a division by zero.
test.each([
  ["range=ytd", ["2025-01", "2025-02", "2025-03"], [140, 40], [440, 1000]],
  ["", ["2024-10", "2024-11", "2024-12", "2025-01", "2025-02", "2025-03"], [140, 40], [480, 0]],
  // March is compared with February, though February wasn't chosen.
  ["months=2025-03%2C2025-01&range=6m", ["2025-01", "2025-03"], [140, 40], [340, 750]],
  ["months=2024-12", ["2024-12"], [40, 0], [40, 0]],
])("the period of %j and the one before it", async (query, months, mrr, revenue) => {
  const report = await openBooks().report(`?${query}`);
  const { kpis, points } = report;
  expect(points.map(({ key }) => key)).toEqual(months);
  expect([kpis.mrr.value, kpis.mrr.deltaPct]).toEqual(mrr);
  expect([kpis.revenue.value, kpis.revenue.deltaPct]).toEqual(revenue);
  // The choice of months is reported back only if the query named them, not when a range led to
  // them.
  expect(report.selectedMonths).toEqual(query.startsWith("months") ? months : undefined);
});

// The books also hold visits after this "today", and they must not leak in. The visit of 31
// January at 21:30 UTC is already February in Baghdad, so January has just the crown: (200 - 40) /
// 40 = 400%. With a single month, the figure of the month and that of the period are the same.
test("in January the year to date is this month, compared with December", async () => {
  const { points, kpis } = await openBooks("2025-01-20T08:00:00.000Z").report("?range=ytd");
  expect(points.map(({ key }) => key)).toEqual(["2025-01"]);
  expect(kpis.revenue).toEqual({ value: 200, deltaPct: 400, spark: [200] });
  expect(kpis.mrr).toEqual(kpis.revenue);
});

test("days begin at midnight by the clinic's clocks, wherever the server stands", async () => {
  // In New York it is still the last evening of February.
  const { platform, report, omar, visit } = openBooks("2025-03-01T03:00:00.000Z");
  platform.store.update("clinics", clinics.nakhla.id, { timezone: "America/New_York" });
  // Midnight in New York is 05:00 UTC in winter, so this visit is one millisecond before 1
  // February and the next one exactly on it. Costs of 1 and 2 show in the sums which side each
  // fell on.
  visit(omar, "2025-02-01T04:59:59.999Z", {}, [["procedure", "Crown", 1]]);
  visit(omar, "2025-02-01T05:00:00.000Z", {}, [["procedure", "Crown", 2]]);
  const { points, dailyPoints } = await report("?range=3m");
  // The clinic's today is still in February, so the three months end there. January has the crown,
  // the visit that is February in Baghdad, and the one before midnight: 200 + 62.5 + 1 = 263.5.
  // February has 37.5 + 2.
  expect(points.map(({ key, revenue }) => [key, revenue])).toEqual([
    ["2024-12", 40],
    ["2025-01", 263.5],
    ["2025-02", 39.5],
  ]);
  // The first two days with revenue are 10 December and 15 January. The two after them are the
  // days on either side of the midnight in question.
  expect(dailyPoints.filter(({ revenue }) => revenue > 0).slice(2, 4)).toEqual([
    { key: "2025-01-31", revenue: 63.5 },
    { key: "2025-02-01", revenue: 2 },
  ]);
});

test("when the chosen months have gaps, each day has the number of its month", async () => {
  const { dailyPoints } = await openBooks().report("?months=2025-01,2025-03");
  // January fills places 0 to 30, so this cut takes its last day and the first of March. The
  // number is the month's place among the chosen ones, not in the calendar. Months without gaps
  // have no such number, as the first report shows.
  expect(dailyPoints.slice(30, 32)).toEqual([
    { key: "2025-01-31", revenue: 0, seg: 0 },
    { key: "2025-03-01", revenue: 0, seg: 1 },
  ]);
});

// The whitening visit of 140 is the owner's but came from a shared booking, so it counts for the
// owner, for the dentist and under "shared". An outstanding visit counts with its full cost: the
// crown gives 200 although 50 of it is paid.
test.each([
  ["clinician=shared", [0, 0, 140]],
  [`clinician=${seats.dentist.id}`, [0, 100, 140]],
  [`clinician=${seats.owner.id}`, [200, 0, 140]],
  ["patient=omar", [200, 37.5, 0]],
  ["paymentStatus=paid", [0, 62.5, 0]],
  ["paymentStatus=outstanding", [200, 37.5, 140]],
])("only the visits of %s count", async (filter, expected) => {
  const { report, omar } = openBooks();
  // Omar's id is made up when the books are opened, after this table is read, so the table holds
  // his name in its place.
  expect(revenues(await report(`?range=3m&${filter.replace("omar", omar)}`))).toEqual(expected);
});

test("a filter by item leaves the list of items whole, and one by complaint the list of complaints", async () => {
  const { report } = openBooks();
  const all = await report("?range=3m&procdrug=all&chief=all");
  // Both filters are given, and the one by item wins: the complaint goes back to "all". With
  // Filling alone, February is 60 + 37.5 = 97.5, without the 2.5 for the drug of the same visit.
  const ofItem = await report("?range=3m&procdrug=Filling&chief=Toothache");
  expect(ofItem).toMatchObject({
    activeFilter: "procdrug",
    selectedProcDrug: "Filling",
    selectedChief: "all",
  });
  expect(revenues(ofItem)).toEqual([0, 97.5, 0]);
  expect(amounts(ofItem.byChief)).toEqual({ Toothache: 60, General: 37.5 });
  // The rows and their amounts are those of the unfiltered report. The filter changes nothing but
  // which row is marked, so that another one can still be picked.
  expect(ofItem.byProcedure).toEqual(
    all.byProcedure.map((share) => ({ ...share, active: share.key === "Filling" })),
  );

  const ofComplaint = await report("?range=3m&chief=Toothache");
  expect(ofComplaint).toMatchObject({ activeFilter: "chief", selectedChief: "Toothache" });
  expect(revenues(ofComplaint)).toEqual([0, 62.5, 0]);
  // A complaint takes whole visits, so the drug on the February visit comes along: 60 + 2.5 =
  // 62.5.
  expect(amounts(ofComplaint.byProcedure)).toEqual({ Filling: 60, Amoxicillin: 2.5 });
  expect(ofComplaint.byChief).toEqual(
    all.byChief.map((share) => ({ ...share, active: share.key === "Toothache" })),
  );
});

test("a treatment that is written in several ways is one row and one choice, and bills keep what was written", async () => {
  const { report, read, omar, visit } = openBooks();
  // The two spellings differ in the last letter of both words. A third below has a doubled space.
  const [usual, other] = ["حشوة ضوئية", "حشوه ضوئيه"];
  // The usual spelling comes twice among four but isn't the first, so a row named after whatever
  // was written first would fail.
  const written = [other, usual, "حشوة  ضوئية", usual];
  for (const [index, name] of written.entries()) {
    visit(omar, `2025-03-0${index + 1}T09:00:00.000Z`, {}, [["procedure", name, 10]]);
  }
  const query = `?months=2025-03&patient=${omar}`;
  for (const [filter, shown] of [
    ["", usual],
    [`&procdrug=${usual}`, usual],
    // The screen finds its choice among the options by its spelling.
    [`&procdrug=${other}`, other],
  ]) {
    const { byProcedure, procOptions, kpis } = await report(query + filter);
    // Four visits of 10 make one row of 40. Omar has nothing else in March that counts, so there
    // is no second row.
    expect(byProcedure).toMatchObject([{ key: shown, label: shown, amount: 40, active: true }]);
    // The list also offers the items of the fixture's other visits, so it is narrowed to the
    // spellings in question.
    expect(procOptions.filter(({ name }) => name.startsWith("حشو"))).toEqual([
      { name: shown, kind: "procedure" },
    ]);
    expect(kpis.revenue.value).toBe(40);
    expect(await read(`/billing/items${query}${filter}`)).toMatchObject([{ name: shown, volume: 4 }]);
    const { charges } = await read(`/billing/patient${query}${filter}`);
    // Without a filter, older debts stand below these.
    expect(charges.slice(0, 4).map(({ items }: { items: object[] }) => items)).toMatchObject(
      written.toReversed().map((description) => [{ description }]),
    );
  }
});

test("a complaint that is written in several ways is one row and one choice, and a typed “general” is no second one", async () => {
  const { platform, report, visit } = openBooks();
  // Three entries are one complaint in two spellings, 3 × 10 = 30. The typed "general" twice and
  // the empty one together make another 30 under General.
  for (const chiefComplaint of ["ألم الأسنان", "الم  الاسنان", "ألم الأسنان", "general", "general", ""]) {
    // Takes a new patient for each entry, because a later visit in the same course would count
    // under the complaint that the course began with.
    const patientId = putPatient(platform);
    visit(patientId, "2025-03-07T09:00:00.000Z", { chiefComplaint }, [["procedure", "Filling", 10]]);
  }
  for (const [filter, shown] of [
    ["", "ألم الأسنان"],
    ["&chief=الم  الاسنان", "الم  الاسنان"],
  ]) {
    const { byChief, chiefOptions } = await report(`?months=2025-03${filter}`);
    expect(amounts(byChief)).toEqual({ Whitening: 140, [shown as string]: 30, General: 30 });
    expect(chiefOptions).toEqual(expect.arrayContaining(["General", shown]));
    // The choices are the two above, Whitening, and Toothache. The last has no visit in March, so
    // the list isn't limited to the chosen months.
    expect(chiefOptions).toHaveLength(4);
  }
});

test("bookings are counted by channel in the month that they are for", async () => {
  const { platform, report } = openBooks();
  const book = (dayKey: string, channel: string | null, row = {}) =>
    putBooking(platform, { dayKey, slotStart: `${dayKey}T09:00:00.000Z`, channel, ...row });
  // Before the period, so it is the 1 with which the website's 2 are compared, hence 100%.
  book("2024-12-30", "website");
  book("2025-01-02", "website", { status: "requested" });
  // Later than today but within March, so it counts. A booking belongs to the month of its day,
  // even if that day is still to come.
  book("2025-03-31", "website");
  // Bookings without a channel count as made at the reception.
  for (const day of ["2025-02-01", "2025-02-02", "2025-03-01"]) book(day, null);
  book("2025-03-01", "website", { clinicId: clinics.dhifaf.id });
  // The filter by clinician leaves the bookings alone: still 2 from the website of 5 in total,
  // which is 40%.
  const { bySource, bookingsTotal, websiteShare, kpis } = await report("?range=3m&clinician=shared");
  expect(bySource).toEqual([
    { key: "website", color: "#2f6f97", count: 2, pct: 40 },
    { key: "reception", color: "#8a6012", count: 3, pct: 60 },
    { key: "phone", color: "#237a50", count: 0, pct: 0 },
  ]);
  expect([bookingsTotal, websiteShare]).toEqual([5, 40]);
  expect(kpis.websiteBookings).toEqual({ value: 2, deltaPct: 100, spark: [1, 0, 1] });
});

test("missed bookings are listed for 12 months, also those for which the patient has a new booking, and counted for ever", async () => {
  const { platform, report } = openBooks();
  const patientId = putPatient(platform, { scamRisk: true });
  const miss = (slotStart: string, row: Record<string, Stored>) =>
    putBooking(platform, { slotStart, ...row });
  // In Baghdad it is the 1st of March from 21:00 on.
  miss("2024-02-29T20:59:00.000Z", { patientId, status: "no_show" });
  // The first minute that is still listed: 21:00 UTC is midnight on 1 March 2024 in Baghdad. The
  // miss a minute earlier isn't listed, yet it raises the patient's count to 3, together with this
  // one and the late one.
  const old = miss("2024-02-29T21:00:00.000Z", { patientId, status: "no_show", chiefComplaint: "Pain" });
  // Belongs to no patient file, so it counts just itself and carries no mark of risk.
  const unlinked = miss("2025-03-04T09:00:00.000Z", { status: "canceled", assignedClinicianId: null });
  const late = miss("2025-04-01T09:00:00.000Z", { patientId, status: "canceled" });
  // The link to the old booking settles that one. The cancelled booking of 1 April is later than
  // this visit and stays open.
  miss("2025-03-03T09:00:00.000Z", { patientId, status: "completed", rebookedFromId: old });
  miss("2025-03-03T09:00:00.000Z", { clinicId: clinics.dhifaf.id, status: "no_show" });
  // A patient who doesn't exist would empty a filtered list, so getting all three shows that the
  // misses ignore the filters. They come with the latest first.
  const { misses } = await report("?range=3m&patient=nobody");
  expect(misses).toMatchObject([
    { id: late, missCount: 3, scamRisk: true, resolved: false },
    { id: unlinked, missCount: 1, scamRisk: false, resolved: false, patientId: null },
    { id: old, missCount: 3, scamRisk: true, resolved: true },
  ]);
  expect(misses[2]).toEqual({
    id: old,
    patientId,
    name: "Sara Ali",
    nameAr: "سارة علي",
    mobilePhone: "07701234567",
    slotStart: "2024-02-29T21:00:00.000Z",
    status: "no_show",
    chiefComplaint: "Pain",
    ...{
      serviceId: null,
      assignedClinicianId: seats.dentist.id,
      missCount: 3,
      scamRisk: true,
      resolved: true,
    },
  });
});

test("a miss counts as that of whoever booked it in their portal, until staff say whose it is", async () => {
  const { platform, report } = openBooks();
  const patientId = putPatient(platform, { scamRisk: true });
  const slotStart = "2025-03-08T09:00:00.000Z";
  putBooking(platform, { patientId, slotStart, status: "no_show" });
  // This booking has no confirmed patient, just the account that made it. It still adds to that
  // patient's count and takes over the mark of risk, so both rows show 2.
  putBooking(platform, { perhapsOf: patientId, bookedInPortalOf: patientId, slotStart, status: "no_show" });
  const { misses } = await report("");
  expect(misses).toMatchObject(Array(2).fill({ missCount: 2, scamRisk: true }));
});

test("missed patients who get another time are no longer among the misses", async () => {
  const { platform, report, as } = openBooks();
  const patientId = putPatient(platform);
  const slotStart = "2025-03-08T09:00:00.000Z";
  const canceled = putBooking(platform, { patientId, slotStart, status: "canceled" });
  const missed = putBooking(platform, { patientId, slotStart, status: "no_show" });
  const newTime = { slotStart: "2025-03-10T09:00:00.000Z" };
  await as("reception")("PATCH", `/api/staff/reservations/${missed}`, newTime);
  // The moved booking has left the list and no longer adds to the count, which falls to 1. The
  // cancelled one stays listed but is settled, as the patient now has a time on 10 March.
  expect((await report("")).misses).toMatchObject([{ id: canceled, missCount: 1, resolved: true }]);
});

// Each case gives what differs in the missed booking, what differs in the other one, and whether
// the miss is then settled. Unless a case says otherwise, the first is cancelled for 4 March and
// the second is a week later, with the same person's details on both.
test.each<[what: string, missed: Record<string, Stored>, other: Record<string, Stored>, isResolved: boolean]>(
  [
    ["came later", { patientId: "sara" }, { patientId: "sara", name: "Sara", status: "completed" }, true],
    ["is here now", { patientId: "sara" }, { patientId: "sara", status: "arrived" }, true],
    ["wasn't there again", { patientId: "sara" }, { patientId: "sara", status: "no_show" }, false],
    ["waits for an answer", { patientId: "sara" }, { patientId: "sara", status: "requested" }, false],
    [
      "was there before",
      { patientId: "sara" },
      { patientId: "sara", slotStart: "2025-03-03T09:00:00.000Z" },
      false,
    ],
    [
      "had two for one time",
      { patientId: "sara" },
      { patientId: "sara", slotStart: "2025-03-04T09:00:00.000Z" },
      true,
    ],
    [
      "gave the phone in another form",
      { mobilePhone: "7701234567" },
      { mobilePhone: "+964 0770 123 4567" },
      true,
    ],
    ["is written differently", { nameAr: "ساره على" }, { name: "سارة علي", nameAr: "" }, true],
    ["got a file since", {}, { patientId: "sara" }, true],
    ["has no file for the new one", { patientId: "sara" }, {}, true],
    ["is a relative with this phone", {}, { name: "Sara Ali Hasan", nameAr: "" }, false],
    ["is a namesake with this phone", { patientId: "sara" }, { patientId: "grandmother" }, false],
    ["is a namesake, as staff have said", { refusedPatientId: "sara" }, { patientId: "sara" }, false],
    ["may have booked for somebody else", { perhapsOf: "sara" }, { patientId: "sara" }, false],
    ["booked for somebody else both times", { perhapsOf: "sara" }, { perhapsOf: "sara" }, true],
    ["has no phone", { mobilePhone: "" }, { mobilePhone: "" }, false],
  ],
)(
  "after a missed booking, another one says whether the patient still has to be called: who %s",
  async (_what, missed, other, isResolved) => {
    const { platform, report } = openBooks();
    // Both files get the same name and phone from the fixture, so what tells the two apart is the
    // id.
    for (const id of ["sara", "grandmother"]) putPatient(platform, { id });
    // The key is worked out from the phone of the case, so that other digits or a country code
    // lead to the same person as they would in a real booking. By default the number is in Arabic
    // digits.
    const book = ({ mobilePhone = "٠٧٧٠١٢٣٤٥٦٧", ...row }: Record<string, Stored>) =>
      putBooking(platform, { mobilePhone, phoneKey: phoneKey(mobilePhone), ...row });
    const id = book({ slotStart: "2025-03-04T09:00:00.000Z", status: "canceled", ...missed });
    book({ slotStart: "2025-03-11T09:00:00.000Z", ...other });
    const { misses } = await report("");
    // Looked up by its id, because the other booking can be a miss too, as where the patient
    // wasn't there again.
    expect(misses.find((miss) => miss.id === id)).toMatchObject({ resolved: isResolved });
  },
);

test("a patient's ledger says all that they owe, and has complete invoices", async () => {
  const { read, sara, visits, visit, pay } = openBooks();
  // A visit without items, paid in advance. It adds to what was paid but gets no invoice among the
  // charges.
  const deposit = visit(sara, "2025-03-06T09:00:00.000Z", {}, []);
  pay(sara, deposit, "2025-03-06T09:00:00.000Z", 20_000);
  const ledger = await read(`/billing/patient?range=3m&patient=${sara}`);
  // Covers the patient's whole history, so December's 40_000 is included although the query asks
  // for three months. The debt is summed visit by visit: 140_000 + 40_000 = 180_000. The deposit
  // of 20_000 belongs to another visit and doesn't lower it, so charged less paid gives a
  // different number.
  expect(ledger.overallTotals).toEqual({
    totalChargedIqd: 242_500,
    totalPaidIqd: 82_500,
    outstandingIqd: 180_000,
  });
  // Newest first. December lies outside the period but is listed because it is still owed. The
  // discount is shown as a positive 10_000 of its own kind and is already taken off the gross:
  // 150_000 - 10_000.
  expect(ledger.charges).toMatchObject([
    {
      id: visits.whitening,
      createdAt: "2025-03-05T09:00:00.000Z",
      grossIqd: 140_000,
      paidIqd: 0,
      balanceIqd: 140_000,
      items: [
        { kind: "service", description: "Bleaching", descriptionAr: "", qty: 1, lineTotalIqd: 150_000 },
        { kind: "discount", description: "Discount", lineTotalIqd: 10_000 },
      ],
    },
    { id: visits.filling, grossIqd: 62_500, paidIqd: 62_500, balanceIqd: 0 },
    { createdAt: "2024-12-10T09:00:00.000Z", balanceIqd: 40_000 },
  ]);
  expect(ledger.payments).toMatchObject([
    { recordedAt: "2025-03-06T09:00:00.000Z", direction: "payment", method: "cash", amountIqd: 20_000 },
    { recordedAt: "2025-02-03T09:00:00.000Z", direction: "refund", amountIqd: 7_500 },
    { recordedAt: "2025-02-01T09:00:00.000Z", direction: "payment", amountIqd: 70_000 },
  ]);

  const ofItem = await read(`/billing/patient?range=3m&patient=${sara}&procdrug=Amoxicillin`);
  // The filter picks visits and not lines: the invoice is the same as without it, with the filling
  // on it too. December's debt has no such item and drops out.
  expect(ofItem.charges).toEqual([ledger.charges[1]]);
  // The payment and the refund of that visit. The deposit was paid on another one.
  expect(ofItem.payments).toHaveLength(2);
});

// After the query come the items charged, newest first, and the payments in thousands, with
// refunds negative. Older debts stay listed until they are settled, so March shows February's
// filling and January's crown. The X-ray is paid up and appears in none of these. Payments go by
// the day they were made, but a filter on visits also drops the payments of visits that it leaves
// out.
test.each([
  ["months=2025-01", ["Crown"], [50]],
  ["months=2025-02", ["Filling", "Crown"], []],
  ["months=2025-03", ["Filling", "Crown"], [-20, 100]],
  ["months=2025-01,2025-03", ["Filling", "Crown"], [-20, 100, 50]],
  ["months=2025-03&procdrug=Crown", ["Crown"], [-20, 100]],
  ["months=2025-03&paymentStatus=outstanding", ["Filling", "Crown"], [-20, 100]],
  ["months=2025-03&paymentStatus=paid", [], []],
  [`months=2025-03&clinician=${seats.dentist.id}`, ["Filling"], []],
])("with %s a patient's ledger has what was paid then, and older debts", async (query, charged, paid) => {
  const { read, omar, visits, visit, pay } = openBooks();
  const settled = visit(omar, "2024-11-20T09:00:00.000Z", {}, [["procedure", "X-ray", 10]]);
  // Fully paid and before every period asked for, so it shows up in the totals alone.
  pay(omar, settled, "2024-11-20T09:00:00.000Z", 10_000);
  // Half past midnight on 1 March in Baghdad.
  pay(omar, visits.crown, "2025-02-28T21:30:00.000Z", 100_000);
  pay(omar, visits.crown, "2025-03-02T09:00:00.000Z", 20_000, "refund");
  const { overallTotals, charges, payments }: PatientBillingLedger = await read(
    `/billing/patient?patient=${omar}&${query}`,
  );
  expect(charges.map(({ items }) => items[0]?.description)).toEqual(charged);
  // The ledger calls it direction what signedIqd expects as kind, so the entry is handed over
  // under that name.
  expect(payments.map((entry) => signedIqd({ ...entry, kind: entry.direction }) / 1000)).toEqual(paid);
  // The same for each query, since the totals ignore period and filters. Paid is 10 + 50 + 100 -
  // 20 = 140 thousand. Still owed are 70 for the crown and 37.5 for the filling.
  expect(overallTotals).toEqual({
    totalChargedIqd: 247_500,
    totalPaidIqd: 140_000,
    outstandingIqd: 107_500,
  });
});

test("a patient who got everything back has paid something, whatever months are asked for", async () => {
  const { platform, read, visit, pay } = openBooks();
  const patient = putPatient(platform);
  const ask = (): Promise<PatientBillingLedger> => read(`/billing/patient?patient=${patient}&months=2025-03`);
  const deposit = visit(patient, "2025-01-07T09:00:00.000Z", {}, []);
  // A visit alone is not enough: with no payment at all the answer is no.
  expect(await ask()).toMatchObject({ payments: [], hasPaid: false });
  pay(patient, deposit, "2025-01-07T09:00:00.000Z", 20_000);
  pay(patient, deposit, "2025-01-08T09:00:00.000Z", 20_000, "refund");
  // The total of 0 can't tell this patient from one who never paid, so the ledger says it
  // separately. Both entries are from January, so March lists neither.
  expect(await ask()).toMatchObject({ overallTotals: { totalPaidIqd: 0 }, payments: [], hasPaid: true });
});

test("billed items are summed by kind and name", async () => {
  const { read, omar, visit } = openBooks();
  visit(omar, "2025-03-07T09:00:00.000Z", {}, [
    ["procedure", "Filling", 20],
    ["procedure", "Filling", 0.25],
    ["drug", "Filling", 5],
    ["procedure", "", 1],
  ]);
  const items = await read("/billing/items?months=2025-02,2025-03");
  const service = { kind: "service", nameAr: "" };
  // Filling has 60 + 37.5 + 20 + 0.25 = 117.75 thousand from four lines on three visits, and
  // 117_750 / 4 = 29_437.5 is rounded up. The drug of the same name is a row of its own. The
  // discount in March has no row here and doesn't lower the 150_000 for bleaching. A line without
  // a name gets a substitute in both languages.
  expect(items).toEqual([
    {
      ...service,
      catalogId: "Bleaching",
      name: "Bleaching",
      revenueIqd: 150_000,
      volume: 1,
      avgPriceIqd: 150_000,
      chargeCount: 1,
    },
    {
      ...service,
      catalogId: "Filling",
      name: "Filling",
      revenueIqd: 117_750,
      volume: 4,
      avgPriceIqd: 29_438,
      chargeCount: 3,
    },
    expect.objectContaining({ kind: "drug", catalogId: "Filling", revenueIqd: 5_000 }),
    expect.objectContaining({ kind: "drug", catalogId: "Amoxicillin", revenueIqd: 2_500 }),
    expect.objectContaining({ name: "Untitled item", nameAr: "بند بلا اسم", revenueIqd: 1_000 }),
  ]);
  expect(await read(`/billing/items?range=3m&patient=${omar}&procdrug=Crown`)).toMatchObject([
    { catalogId: "Crown", revenueIqd: 200_000 },
  ]);
});

test("one request gets staff, report and storage together", async () => {
  const { read, as } = openBooks();
  const { staff, analytics, storage } = await read("/bundle?range=3m");
  expect(staff).toEqual((await as("dentist")("GET", "/api/staff/staff")).body);
  expect(revenues(analytics)).toHaveLength(3);
  expect(analytics).toEqual(await read("?range=3m"));
  expect(storage).toEqual((await as("dentist")("GET", "/api/staff/storage-usage")).body);
});

test("only owner and dentists see the figures, and only their own clinic's", async () => {
  const { as, sara, stranger } = openBooks();
  const statusFor = async (person: Parameters<typeof as>[0], path: string) =>
    (await as(person)("GET", `/api/staff/analytics${path}`)).status;
  for (const path of ["", "/bundle", "/billing/items", `/billing/patient?patient=${sara}`]) {
    expect(await statusFor("owner", path)).toBe(200);
    expect(await statusFor("reception", path)).toBe(403);
  }
  // No patient, no patient with a period, and a patient of another clinic get the same 404, so the
  // answer doesn't reveal that the stranger exists.
  for (const query of ["", "?range=3m", `?patient=${stranger}`]) {
    expect(await statusFor("dentist", `/billing/patient${query}`)).toBe(404);
  }
  // A value that can't be read is refused and not replaced by the default period or by no filter.
  for (const query of ["?months=2025-13", "?months=", "?range=2m", "?paymentStatus=open"]) {
    expect(await statusFor("dentist", `/bundle${query}`)).toBe(400);
  }
  const elsewhere = await as("secondOwner")("GET", "/api/staff/analytics/bundle?range=3m");
  const { analytics } = elsewhere.body;
  // The other clinic's owner sees just the visit that the other tests must not count, with its
  // complaint as the one choice.
  expect(revenues(analytics)).toEqual([0, 0, 500]);
  expect(analytics.chiefOptions).toEqual(["Elsewhere"]);
});

test("former colleagues can be chosen where they have figures, or are chosen already", async () => {
  const { platform, omar, visit, read } = openBooks();
  const { id } = seats.secure;
  visit(omar, "2025-02-01T09:00:00.000Z", { clinicianId: id }, [["procedure", "Filling", 20]]);
  // Returns the matching entries and not a yes or no, so that a test can also look at how the
  // person is marked.
  const isOffered = async (query: string) =>
    (await read(`/bundle${query}`)).staff.filter((one: { id: string }) => one.id === id);
  // Archived after the visit was recorded, so the figures outlast the seat.
  platform.store.update("seats", id, { archivedAt: platform.clock.iso() });
  expect(await isOffered("?range=3m")).toMatchObject([{ fullName: seats.secure.fullName, hasLeft: true }]);
  // The one visit was in February. The gap between the chosen months isn't filled in, so there are
  // no figures to choose this person for.
  expect(await isOffered("?months=2025-01,2025-03")).toEqual([]);
  // There are no figures in March either, but a person who is chosen already stays on offer, so
  // the screen can still show the choice.
  expect(await isOffered(`?months=2025-03&clinician=${id}`)).toHaveLength(1);
  // The seat is in use again but with another role. The person hasn't left, so the entry is marked
  // as a former dentist instead.
  platform.store.update("seats", id, { archivedAt: null, role: "receptionist" });
  expect(await isOffered("?range=3m")).toMatchObject([{ wasDentist: true }]);
});
