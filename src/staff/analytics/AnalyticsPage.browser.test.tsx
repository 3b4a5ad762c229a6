/*
 * Drives the whole analytics page in a browser against two mocked reads, the bundle of figures and
 * the billing items. Most tests choose something on the page and then look at the last filter the
 * bundle was asked for, so they check the question and not the arithmetic of the answer. The rest
 * make a read fail, hang or answer differently and watch which figures stay. The mocks are shared
 * by all the tests, so their calls are cleared before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { AnalyticsBundle } from "../../data/records/analytics.ts";
import type { AnalyticsFilter } from "../../data/records/analytics-filter.ts";
import { comeBack } from "../../kit/come-back-fixture.ts";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { AnalyticsPage } from "./AnalyticsPage.tsx";

const KPI = { value: 1, deltaPct: 0, spark: [1] };
/**
 * One person for each case of the clinician filter: a dentist, a receptionist who must not be
 * offered, a receptionist who was a dentist and must be, and a dentist who has left and is offered
 * with a note.
 */
const STAFF = [
  { id: "zainab", fullName: "Dr. Zainab", role: "clinician" },
  { id: "rana", fullName: "Rana", role: "receptionist" },
  { id: "noor", fullName: "Noor", role: "receptionist", wasDentist: true },
  { id: "hayder", fullName: "Dr. Hayder", role: "clinician", hasLeft: true },
] as AnalyticsBundle["staff"];

/** As a dentist has typed it. */
const PAIN = "Pain\nfor a week";

/** As the clinic answers. What was asked last is the last call. */
const getAnalyticsBundle = vi.fn(async ({ procdrug, chief }: AnalyticsFilter = {}) => {
  // A treatment is looked at first, then a complaint. With procdrug "all" and chief "General" the
  // answer says "chief", with both at "all" it says "none".
  const activeFilter = procdrug !== "all" ? "procdrug" : chief !== "all" ? "chief" : "none";
  const analytics = {
    ...{
      points: [],
      dailyPoints: [],
      byProcedure: [],
      byChief: [],
      bySource: [],
      misses: [],
      websiteShare: 0,
    },
    kpis: { websiteBookings: KPI, mrr: KPI, arr: KPI, revenue: KPI },
    procOptions: [{ name: "Crown  (zirconia)", kind: "procedure" }],
    chiefOptions: [PAIN, "General"],
    activeFilter,
  };
  return { staff: STAFF, analytics, storage: { usedBytes: 2048 } } as unknown as AnalyticsBundle;
});
const getBillingItemAggregate = vi.fn(async () => []);

const show = (lang: "ar" | "en" = "en") =>
  renderStaff(<AnalyticsPage />, { lang, db: { getAnalyticsBundle, getBillingItemAggregate } });

/**
 * Polls, because the page asks only after it has drawn the new choice. Only the last call is
 * looked at, so earlier questions don't disturb it.
 */
const asked = () => expect.poll(() => getAnalyticsBundle.mock.lastCall?.[0]);
const select = (name: string) => page.getByRole("combobox", { name, exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(async () => {
  // Clearing forgets the calls but keeps the implementations, so both reads still answer. The
  // viewport is set again because one test narrows it to a phone.
  vi.clearAllMocks();
  await page.viewport(1280, 900);
});

test("a treatment and a complaint exclude each other, and clearing the filters keeps the period", async () => {
  await show();
  await asked().toEqual({ range: "6m", procdrug: "all", chief: "all" });
  await button("12 months").click();
  // The option's real name has two spaces, which a browser shows as one. It is chosen by what is
  // seen, but the question must carry the name unchanged, or it would match no treatment. The line
  // break in the complaint is the same case.
  await select("Procedures / drugs").selectOptions("Crown (zirconia)");
  await asked().toEqual({ range: "12m", procdrug: "Crown  (zirconia)", chief: "all" });
  await expect.element(select("Chief complaint")).toBeDisabled();
  await select("Procedures / drugs").selectOptions("All");
  await select("Chief complaint").selectOptions("Pain for a week");
  await asked().toEqual({ range: "12m", procdrug: "all", chief: PAIN });
  await expect.element(select("Procedures / drugs")).toBeDisabled();

  // Rana is missing since she is a receptionist who was never a dentist.
  await expect
    .element(select("Clinician"))
    .toMatchTextContent("AllDr. ZainabNoorDr. Hayder · former colleagueShared visits");
  // The note about shared visits belongs to a single dentist's figures. It would say nothing new
  // where the shared visits themselves are chosen.
  await select("Clinician").selectOptions("Shared visits");
  await expect.element(page.getByText("includes shared visits")).not.toBeInTheDocument();
  await select("Clinician").selectOptions("Dr. Zainab");
  await expect.element(page.getByText("includes shared visits")).toBeVisible();
  await asked().toEqual({ range: "12m", procdrug: "all", chief: PAIN, clinician: "zainab" });

  await button("Clear filters").click();
  // The 12 months stay, while the complaint and the clinician are gone.
  await asked().toEqual({ range: "12m", procdrug: "all", chief: "all" });
  await expect.element(button("Clear filters")).not.toBeInTheDocument();
  // The button vanishes with the filters it clears, so the focus must move to the filter section
  // and not get lost.
  expect(document.activeElement).toHaveAttribute("data-screen-section", "filters");
});

test("visits without a complaint can be chosen in Arabic too", async () => {
  await show("ar");
  // The label is translated, the value that is asked for is not.
  await select("الشكوى الرئيسية").selectOptions("عام");
  await asked().toMatchObject({ chief: "General" });
});

test("single months are asked in their order, and only once they are applied", async () => {
  await page.viewport(390, 844);
  await show("ar");
  await button("الأشهر").click();
  const months = page.getByRole("dialog").getByRole("checkbox");
  const keys = [...document.querySelectorAll<HTMLElement>("[data-an-month]")].map(
    ({ dataset }) => dataset.anMonth,
  );
  await expect.element(button("تطبيق")).toBeDisabled();
  await months.nth(1).click();
  await months.nth(4).click();
  await button("تطبيق").click();
  // Place 1 is ticked before place 4, yet the question has place 4 first, so it follows neither
  // the clicks nor the list. Single months also take the place of the range.
  await asked().toEqual({ months: [keys[4], keys[1]], procdrug: "all", chief: "all" });
  // One call for the opening of the page and one for applying. Ticking the boxes asks nothing.
  expect(getAnalyticsBundle).toHaveBeenCalledTimes(2);

  await button("شهران").click();
  // This empties only the choice in the dialog. After closing without applying, the button still
  // says two months, and one more tick makes three.
  await button("مسح الفلاتر").click();
  await expect.element(page.getByText("لا أشهر محددة")).toBeVisible();
  await button("إغلاق").click();
  await button("شهران").click();
  await months.nth(0).click();
  await button("تطبيق").click();
  await expect.element(button("٣ أشهر").last()).toHaveAttribute("data-an-months-count", "3");
  await button("٦ أشهر").click();
  await asked().toEqual({ range: "6m", procdrug: "all", chief: "all" });
});

test("a failure replaces the page, and trying again reads everything with the same filters", async () => {
  await show();
  await expect.element(page.getByText("2 KB")).toBeVisible();
  // The range is new, so no earlier answer belongs to it and the failure takes the whole page.
  getAnalyticsBundle.mockRejectedValueOnce(new Error("→ 500"));
  await button("Year to date").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Analytics didn’t load");
  await expect.element(page.getByText("2 KB")).not.toBeInTheDocument();

  const answer = Promise.withResolvers<AnalyticsBundle>();
  // This answer is never given. The 2 KB seen after the retry are therefore the figures of the
  // earlier question, kept while the new one is awaited.
  getAnalyticsBundle.mockReturnValueOnce(answer.promise);
  getBillingItemAggregate.mockClear();
  await button("Try again").click();
  await expect.element(page.getByText("2 KB")).toBeVisible();
  await expect.element(button("Year to date")).toHaveAttribute("aria-pressed", "true");
  await asked().toMatchObject({ range: "ytd" });
  // The page's retry must reach the billing too, and just once.
  await expect.poll(() => getBillingItemAggregate.mock.calls.length).toBe(1);
});

test("whoever comes back to the page sees the latest figures, and keeps the known ones without a network", async () => {
  await show();
  await expect.element(page.getByText("2 KB")).toBeVisible();
  const newer = { ...(await getAnalyticsBundle()), storage: { usedBytes: 4096 } } as AnalyticsBundle;
  getAnalyticsBundle.mockResolvedValueOnce(newer);
  comeBack();
  await expect.element(page.getByText("4 KB")).toBeVisible();
  expect(getBillingItemAggregate).toHaveBeenCalledTimes(2);

  // The question is the same as before, so its 4 KB answer stays under a notice, unlike the
  // failure after a new range.
  const failure = new TypeError("no network");
  getAnalyticsBundle.mockRejectedValueOnce(failure);
  getBillingItemAggregate.mockRejectedValueOnce(failure);
  comeBack();
  await expect.element(button("Try again")).toBeVisible();
  await expect.element(page.getByText("This could not be read again")).toBeVisible();
  await expect.element(page.getByText("4 KB")).toBeVisible();
});
