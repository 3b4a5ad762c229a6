/*
 * Renders the revenue chart, the figure tiles and the breakdown card in a real browser and checks
 * what a reader gets: texts, places, visibility and bar lengths. Elements are found mainly through
 * the `data-anx-` attributes that the components carry, so renaming one there breaks the lookups
 * here. What follows a pointer move or a new window size is awaited with `expect.poll`, since
 * React may render it a moment later. Sample revenues are in thousands of dinars, so 3 reads as
 * "3K IQD".
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { BreakdownCard } from "./BreakdownCard.tsx";
import { KpiTiles } from "./KpiTiles.tsx";
import { RevenueChart } from "./RevenueChart.tsx";

/**
 * The first match counts, so `find("y")` is the first tick. Null means that nothing carries the
 * mark, which is how the tests see that the readout is gone.
 */
const find = (mark: string) => document.querySelector<HTMLElement>(`[data-anx-${mark}]`);
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const textsOf = (selector: string) => all(selector).map(({ textContent }) => textContent);

const month = (key: string, revenue: number) => ({ key, label: "", labelAr: "", revenue });
/**
 * Each day's revenue is its index, so the amount in the readout also tells which day was found: 3
 * belongs to January 4. The keys are real dates up to a count of 31.
 */
const days = (count: number): AnalyticsReport["dailyPoints"] =>
  Array.from({ length: count }, (_, index) => ({
    key: `2025-01-${String(index + 1).padStart(2, "0")}`,
    revenue: index,
  }));

test("the chart tells about the day under the pointer, on the side that has room", async () => {
  await page.viewport(1280, 800);
  // 465 is the sum of 0 to 30, so the month agrees with its days.
  const view = await renderStaff(<RevenueChart points={[month("2025-01", 465)]} dailyPoints={days(31)} />);
  const plot = find("spline") as HTMLElement;
  const { left, width } = plot.getBoundingClientRect();
  // The pointer goes to the parent because `DayReadout` lies over the drawing and takes the
  // events.
  const pointAt = (share: number) =>
    userEvent.hover(plot.parentElement as HTMLElement, { position: { x: width * share, y: 60 } });

  // A tenth of the way along 31 days is 0.1 × 30 = 3, the fourth day. It lies in the first half,
  // so the box starts 6 pixels to the right of the day's line.
  await pointAt(0.1);
  await expect.poll(() => find("hover")?.textContent).toBe("3K IQD Jan 4");
  expect(find("hover")?.getBoundingClientRect().left).toBeCloseTo(left + width * 0.1 + 6, 0);
  // 0.9 × 30 = 27 is January 28, in the second half. The box now ends 6 pixels to the left of the
  // line, where there is room.
  await pointAt(0.9);
  await expect.poll(() => find("hover")?.textContent).toBe("27K IQD Jan 28");
  expect(find("hover")?.getBoundingClientRect().right).toBeCloseTo(left + width * 0.9 - 6, 0);

  // The next report has fewer days than the one that the pointer shows.
  await view.show(<RevenueChart points={[month("2025-01", 45)]} dailyPoints={days(10)} />);
  // The readout still holds index 27, but ten days have no such entry, so nothing may show until
  // the pointer moves again.
  expect(find("hover")).toBeNull();
  // 0.99 × 9 = 8.91 rounds to 9, the last of the ten days.
  await pointAt(0.99);
  await expect.poll(() => find("hover")?.textContent).toBe("9K IQD Jan 10");
  await userEvent.unhover(plot.parentElement as HTMLElement);
  await expect.poll(() => find("hover")).toBeNull();
});

test("months of the same name have their year, and so do their days", async () => {
  await page.viewport(1280, 800);
  const months = ["2025-03", "2026-02", "2026-03"];
  await renderStaff(
    <RevenueChart
      points={months.map((key) => month(key, 1))}
      dailyPoints={months.map((key, seg) => ({ key: `${key}-09`, revenue: 1, seg }))}
    />,
  );
  // March occurs in two years and needs them; February occurs once and stays bare.
  expect(textsOf("[data-anx-x]")).toEqual(["Mar 2025", "Feb", "Mar 2026"]);
  const plot = find("spline")?.parentElement as HTMLElement;
  // Three days lie at indexes 0 to 2, so the shares give 0.2, 1 and 1.8, which round to 0, 1 and
  // 2.
  for (const [share, day] of [
    [0.1, "Mar 9, 2025"],
    [0.5, "Feb 9"],
    [0.9, "Mar 9, 2026"],
  ] as const) {
    await userEvent.hover(plot, { position: { x: plot.clientWidth * share, y: 60 } });
    await expect.poll(() => find("hover")?.textContent).toBe(`1K IQD ${day}`);
  }
});

test("in Arabic the chart runs from left to right too", async () => {
  await renderStaff(<RevenueChart points={[month("2025-01", 12)]} dailyPoints={days(31)} />, { lang: "ar" });
  await expect.element(page.getByRole("img")).toHaveAccessibleName("الإيرادات يوماً بيوم: ١٢ ألف د.ع");
  // The highest day is 30 and the scale ends at 40. The ticks run upwards from 0 in the document.
  expect(textsOf("[data-anx-y]")).toEqual(["٠ د.ع", "١٠ ألف د.ع", "٢٠ ألف د.ع", "٣٠ ألف د.ع", "٤٠ ألف د.ع"]);
  const [ticks, plot] = [find("y"), find("spline")] as HTMLElement[];
  expect(ticks?.getBoundingClientRect().right).toBeLessThan(plot?.getBoundingClientRect().left ?? 0);
});

// The step between names follows from months × room ÷ width. In the last case 24 × 24 = 576 would
// fit the chart, but years raise the room to 30, and 24 × 30 = 720 exceeds even the window, so
// every second name shows.
test.each([
  ["ar", 320, 6, 12, "ديسمبر"],
  ["ar", 390, 8, 24, "ديسمبر 2026"],
  // All names would have room, but not their years.
  ["en", 700, 12, 24, "Dec 2026"],
] as const)(
  "in %s and a window %i pixels wide, the chart names %i of %i months, and none over another",
  async (lang, width, named, count, last) => {
    await page.viewport(width, 700);
    const months = Array.from({ length: 24 }, (_, index) =>
      month(`${index < 12 ? 2025 : 2026}-${String((index % 12) + 1).padStart(2, "0")}`, 1),
    );
    // The last 12 months all lie in 2026 and need no years, while 24 months bring each name twice.
    await renderStaff(<RevenueChart points={months.slice(-count)} dailyPoints={days(31)} />, { lang });
    // Names without room stay in the document and are only hidden, so the computed style has to
    // tell them apart.
    const shown = all("[data-anx-x]").filter((label) => getComputedStyle(label).visibility === "visible");
    expect(shown.at(-1)?.textContent).toBe(last);
    // A range measures the text itself, which can be wider than the element around it.
    const ends = shown.map((label) => {
      const text = new Range();
      text.selectNodeContents(label);
      return text.getBoundingClientRect();
    });
    expect(ends).toHaveLength(named);
    for (const [index, { left }] of ends.entries()) {
      // The first name has no neighbour, so -1 stands in and it only has to begin inside the
      // window.
      expect(left).toBeGreaterThan(ends[index - 1]?.right ?? -1);
    }
  },
);

test("each figure shows its trend, and its digits large; those of a month say while it isn't over", async () => {
  // Only `Date` is faked; the timers that polling relies on keep running.
  vi.useFakeTimers({ now: Date.parse("2025-03-03T09:00:00.000Z"), toFake: ["Date"] });
  await page.viewport(1280, 800);
  const kpi = (value: number, deltaPct: number) => ({ value, deltaPct, spark: [1, 2] });
  const kpis = { websiteBookings: kpi(8, 0), mrr: kpi(12.5, 12.5), arr: kpi(150, -3), revenue: kpi(0, 0) };
  await renderStaff(<KpiTiles kpis={kpis} lastMonth="2025-02" />);
  expect(page.getByText(/isn’t over yet/).elements()).toEqual([]);
  // The blank in front is the one between the icon and the number.
  expect(textsOf("header > span")).toEqual([" 0%", " +12.5%", " -3%", " 0%"]);
  expect(textsOf("header + p")).toEqual(["8", "12.5K IQD", "150K IQD", "0 IQD"]);
  expect(all("svg[viewBox='0 0 100 26']")).toHaveLength(4);
  await page.viewport(390, 800);
  await expect.poll(() => all("svg[viewBox='0 0 100 26']")).toHaveLength(0);
  await renderStaff(<KpiTiles kpis={kpis} lastMonth="2025-03" />, {
    lang: "ar",
  });
  // Only the two monthly figures, `mrr` and `arr`, carry the notice.
  expect(page.getByText("الشهر لم ينتهِ بعد").elements()).toHaveLength(2);
  vi.useRealTimers();
  expect(textsOf("[data-money-unit]")).toContain("ألف د.ع");
});

test.each([
  ["en", 57.5, "57.5K IQD", ""],
  ["en", 12_345.678, "12.3M IQD", "12,345,678 IQD"],
  ["ar", 12_345.678, "١٢٫٣ مليون د.ع", "١٢٬٣٤٥٬٦٧٨ د.ع"],
] as const)("in %s a revenue of %d thousand is %s, and written out if that is rounded", async (...given) => {
  const [lang, value, short, whole] = given;
  await page.viewport(390, 800);
  const kpi = { value, deltaPct: 0, spark: [] };
  const kpis = { websiteBookings: kpi, mrr: kpi, arr: kpi, revenue: kpi };
  await renderStaff(<KpiTiles kpis={kpis} lastMonth="2025-02" />, { lang });
  // The first tile is a plain count and is skipped. Of the other three only the revenue adds the
  // full amount, directly after the short one in the text.
  expect(textsOf("header + p").slice(1)).toEqual([short, short, short + whole]);
});

test("a phone shows four rows of a breakdown until somebody asks for all", async () => {
  await page.viewport(390, 800);
  const rows = [400, 200, 1, 1, 1, 1, 1].map((amount, index) => ({
    key: `${index}`,
    label: `Clear aligners with all their refinements and retainers ${index}`,
    labelAr: "",
    color: "#2f6f97",
    amount,
    pct: 1,
    active: index === 0,
  }));
  await renderStaff(<BreakdownCard title="Revenue" rows={rows} />);
  // The last child of a row is its track, and the span inside it is the bar. 1 of 400 would round
  // to 0%, so the 2% are the lower limit.
  const bars = () => all("li > :last-child > span").map(({ style }) => style.width);
  await expect.poll(bars).toEqual(["100%", "50%", "2%", "2%"]);
  expect(all("li").map((row) => getComputedStyle(row).opacity)).toEqual(["1", "0.32", "0.32", "0.32"]);
  // Equal scroll and client sizes mean that no part of the label is cut off.
  const label = page.getByTitle(rows[0]?.label ?? "").element();
  // A long label is readable to its end.
  expect([label.scrollWidth, label.scrollHeight]).toEqual([label.clientWidth, label.clientHeight]);
  await page.getByRole("button", { name: "Show all (7)" }).click();
  expect(bars()).toHaveLength(7);
  await page.getByRole("button", { name: "Show less" }).click();
  expect(bars()).toHaveLength(4);
});
