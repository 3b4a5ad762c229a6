// The clinic's revenue day by day. It runs from left to right in Arabic too.
import { useMemo } from "react";
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { fmtMoney, fmtMoneyParts } from "../../../data/tables/money.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import { DayReadout } from "./DayReadout.tsx";
import { MonthLabels } from "./MonthLabels.tsx";
import { niceCeiling, ticksOf } from "./nice-ceiling.ts";
import styles from "./RevenueChart.module.css";
import { revenueLines } from "./revenue-lines.ts";

type RevenueChartProps = Pick<AnalyticsReport, "points" | "dailyPoints">;

export function RevenueChart({ points, dailyPoints }: RevenueChartProps) {
  const { lang } = useStaff();
  const t = useAnalyticsTexts();
  // The ticks, the lines and `DayReadout` must share this one ceiling, or the dot of the readout
  // would leave the line. Both values depend on nothing but `dailyPoints`, so they are worked out
  // again only when that array is replaced.
  const { ceiling, lines } = useMemo(() => {
    const ceiling = niceCeiling(dailyPoints.map(({ revenue }) => revenue));
    return { ceiling, lines: revenueLines(dailyPoints, ceiling) };
  }, [dailyPoints]);
  const ticks = ticksOf(ceiling);
  // Adding decimals leaves residue, as 0.1 + 0.2 gives 0.30000000000000004. Amounts are in
  // thousands, so three places still keep single dinars, and `Number` drops the zeros at the end.
  const total = Number(points.reduce((sum, { revenue }) => sum + revenue, 0).toFixed(3));
  // Assistive technology takes an element with the role `img` as one picture, so the label has to
  // carry the title and the total. A tick's `height` counts from the bottom as a part of 1, while
  // `top` and `y1` count from the top: a height of 0.25 lies at 75. Labels and grid lines use the
  // same sum and stay level. The gradient spans the whole plot through `userSpaceOnUse`, so
  // separate areas fade alike instead of each over its own height.
  return (
    <div
      className={styles.chart}
      dir="ltr"
      role="img"
      aria-label={`${t.anRevOverTime}: ${fmtMoney(lang, total)}`}
      data-anx-chart=""
      data-anx-current-rev={points.at(-1)?.revenue ?? 0}
      data-anx-total-rev={total}
      data-anx-daily-count={dailyPoints.length}
      data-anx-seg-count={lines.length}
    >
      <div className={styles.ticks}>
        {ticks.map(({ height, value }) => (
          <Money
            key={height}
            parts={fmtMoneyParts(lang, value)}
            plain
            style={{ top: `${(1 - height) * 100}%` }}
            data-anx-y=""
            data-anx-y-val={value}
          />
        ))}
      </div>
      <div className={styles.plot}>
        <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true" data-anx-spline="">
          <linearGradient id="anx-rev-fill" gradientUnits="userSpaceOnUse" x2="0" y2="100">
            <stop stopColor="var(--cta)" stopOpacity="0.22" />
            <stop offset="1" stopColor="var(--cta)" stopOpacity="0" />
          </linearGradient>
          {ticks.map(({ height }) => (
            <line
              key={height}
              className={styles.grid}
              x2="100"
              y1={(1 - height) * 100}
              y2={(1 - height) * 100}
            />
          ))}
          {lines.map(({ area }) => (
            <path key={area} fill="url(#anx-rev-fill)" d={area} />
          ))}
          {lines.map(({ line }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line that changes isn't drawn in again
            <path key={place} className={styles.line} d={line} />
          ))}
        </svg>
        <DayReadout days={dailyPoints} ceiling={ceiling} />
      </div>
      <span className={styles.unit}>{t.anxAxisIqd}</span>
      <MonthLabels months={points} />
    </div>
  );
}
