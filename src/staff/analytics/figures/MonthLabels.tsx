// The months under the revenue chart. Where not all names have room, every second one shows, or fewer.
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { useWidth } from "../../../kit/use-width.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { monthLabel, needsYear } from "./date-labels.ts";
import styles from "./MonthLabels.module.css";

/** The room that the longest name takes, in pixels. A year stands below its month. */
const NAME_WIDTH = { en: 24, ar: 38 };
const YEAR_WIDTH = 30;

export function MonthLabels({ months }: { months: AnalyticsReport["points"] }) {
  const { lang } = useStaff();
  const { box, width } = useWidth();
  const labels = months.map(({ key, revenue }) => ({
    ...{ key, revenue, name: monthLabel(lang, key) },
    year: needsYear(key, months) ? key.slice(0, 4) : "",
  }));
  const room = Math.max(NAME_WIDTH[lang], labels.some(({ year }) => year) ? YEAR_WIDTH : 0);
  const step = Math.ceil((months.length * room) / (width || Number.POSITIVE_INFINITY));
  return (
    <div ref={box} className={styles.months}>
      {labels.map(({ key, revenue, name, year }, index) => (
        <span
          key={key}
          className={(months.length - 1 - index) % step === 0 ? undefined : styles.withoutRoom}
          data-anx-x=""
          data-anx-rev={revenue}
        >
          {name}
          {year && <span> {year}</span>}
        </span>
      ))}
    </div>
  );
}
