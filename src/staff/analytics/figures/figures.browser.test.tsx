import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { BreakdownCard } from "./BreakdownCard.tsx";
import { KpiTiles } from "./KpiTiles.tsx";
import { RevenueChart } from "./RevenueChart.tsx";

const find = (mark: string) => document.querySelector<HTMLElement>(`[data-anx-${mark}]`);
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const textsOf = (selector: string) => all(selector).map(({ textContent }) => textContent);

const month = (key: string, revenue: number) => ({ key, label: "", labelAr: "", revenue });
const days = (count: number): AnalyticsReport["dailyPoints"] =>
  Array.from({ length: count }, (_, index) => ({
    key: `2025-01-${String(index + 1).padStart(2, "0")}`,
    revenue: index,
  }));

test("the chart tells about the day under the pointer, on the side that has room", async () => {
  await page.viewport(1280, 800);
  const view = await renderStaff(<RevenueChart points={[month("2025-01", 465)]} dailyPoints={days(31)} />);
  const plot = find("spline") as HTMLElement;
  const { left, width } = plot.getBoundingClientRect();
  const pointAt = (share: number) =>
    userEvent.hover(plot.parentElement as HTMLElement, { position: { x: width * share, y: 60 } });

  await pointAt(0.1);
  await expect.poll(() => find("hover")?.textContent).toBe("3K IQD Jan 4");
  expect(find("hover")?.getBoundingClientRect().left).toBeCloseTo(left + width * 0.1 + 6, 0);
  await pointAt(0.9);
  await expect.poll(() => find("hover")?.textContent).toBe("27K IQD Jan 28");
  expect(find("hover")?.getBoundingClientRect().right).toBeCloseTo(left + width * 0.9 - 6, 0);

  // The next report has fewer days than the one that the pointer shows.
  await view.show(<RevenueChart points={[month("2025-01", 45)]} dailyPoints={days(10)} />);
  expect(find("hover")).toBeNull();
  await pointAt(0.99);
  await expect.poll(() => find("hover")?.textContent).toBe("9K IQD Jan 10");
  await userEvent.unhover(plot.parentElement as HTMLElement);
  await expect.poll(() => find("hover")).toBeNull();
});

test("in Arabic the chart runs from left to right too, and names what it can where there is little room", async () => {
  await page.viewport(320, 700);
  const year = Array.from({ length: 12 }, (_, index) =>
    month(`2025-${String(index + 1).padStart(2, "0")}`, 1),
  );
  await renderStaff(<RevenueChart points={year} dailyPoints={days(31)} />, { lang: "ar" });
  await expect.element(page.getByRole("img")).toHaveAccessibleName("الإيرادات يوماً بيوم: ١٢ ألف د.ع");
  expect(textsOf("[data-anx-y]")).toEqual(["٠ د.ع", "١٠ ألف د.ع", "٢٠ ألف د.ع", "٣٠ ألف د.ع", "٤٠ ألف د.ع"]);
  const shown = all("[data-anx-x]").filter((label) => getComputedStyle(label).visibility === "visible");
  expect(shown.at(-1)?.textContent).toBe("ديسمبر");
  const ends = shown.map((label) => {
    const text = new Range();
    text.selectNodeContents(label);
    return text.getBoundingClientRect();
  });
  expect(ends.length).toBeGreaterThan(2);
  for (const [index, { left }] of ends.entries()) expect(left).toBeGreaterThan(ends[index - 1]?.right ?? -1);
});

test("each figure shows its trend, and its digits large; those of a month say while it isn't over", async () => {
  vi.useFakeTimers({ now: Date.parse("2025-03-03T09:00:00.000Z"), toFake: ["Date"] });
  await page.viewport(1280, 800);
  const kpi = (value: number, deltaPct: number) => ({ value, deltaPct, spark: [1, 2] });
  const kpis = { websiteBookings: kpi(8, 0), mrr: kpi(12.5, 12.5), arr: kpi(150, -3), revenue: kpi(0, 0) };
  await renderStaff(<KpiTiles kpis={kpis} lastMonth="2025-02" />);
  expect(page.getByText(/isn’t over yet/).elements()).toEqual([]);
  expect(textsOf("header > span")).toEqual([" 0%", " +12.5%", " -3%", " 0%"]);
  expect(textsOf("header + p")).toEqual(["8", "12.5K IQD", "150K IQD", "0 IQD"]);
  expect(all("svg[viewBox='0 0 100 26']")).toHaveLength(4);
  await page.viewport(390, 800);
  await expect.poll(() => all("svg[viewBox='0 0 100 26']")).toHaveLength(0);
  await renderStaff(<KpiTiles kpis={kpis} lastMonth="2025-03" />, {
    lang: "ar",
  });
  expect(page.getByText("الشهر لم ينتهِ بعد").elements()).toHaveLength(2);
  vi.useRealTimers();
  expect(textsOf("[data-money-unit]")).toContain("ألف د.ع");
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
  const bars = () => all("li > :last-child > span").map(({ style }) => style.width);
  await expect.poll(bars).toEqual(["100%", "50%", "2%", "2%"]);
  expect(all("li").map((row) => getComputedStyle(row).opacity)).toEqual(["1", "0.32", "0.32", "0.32"]);
  const label = page.getByTitle(rows[0]?.label ?? "").element();
  // A long label is readable to its end.
  expect([label.scrollWidth, label.scrollHeight]).toEqual([label.clientWidth, label.clientHeight]);
  await page.getByRole("button", { name: "Show all (7)" }).click();
  expect(bars()).toHaveLength(7);
  await page.getByRole("button", { name: "Show less" }).click();
  expect(bars()).toHaveLength(4);
});
