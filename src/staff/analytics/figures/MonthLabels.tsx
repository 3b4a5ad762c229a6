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
  const hasYears = months.some(({ key }) => needsYear(key, months));
  const room = hasYears ? Math.max(NAME_WIDTH[lang], YEAR_WIDTH) : NAME_WIDTH[lang];
  const step = Math.ceil((months.length * room) / (width || Number.POSITIVE_INFINITY));
  return (
    <div ref={box} className={styles.months}>
      {months.map(({ key, revenue }, index) => (
        <span
          key={key}
          className={(months.length - 1 - index) % step === 0 ? undefined : styles.withoutRoom}
          data-anx-x=""
          data-anx-rev={revenue}
        >
          {monthLabel(lang, key)}
          {needsYear(key, months) && <span> {key.slice(0, 4)}</span>}
        </span>
      ))}
    </div>
  );
}
