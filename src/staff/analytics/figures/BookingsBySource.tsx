// A ring that shows how bookings were made, with the web site's share in its middle.
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./BookingsBySource.module.css";
import colours from "./colours.module.css";
import { ringOf } from "./ring.ts";

type BookingsBySourceProps = Pick<AnalyticsReport, "bySource" | "websiteShare">;

export function BookingsBySource({ bySource, websiteShare }: BookingsBySourceProps) {
  const t = useAnalyticsTexts();
  // A source without a name here shows its raw key in the legend, so a new kind of booking still
  // gets a row.
  const names: Record<string, string> = { website: t.anWebsite, reception: t.anReception, phone: t.anPhone };
  // The length is that of the number without its percent sign. "100" has three characters and
  // keeps the normal size, while "12.5" has four and gets the `long` style so that it fits the
  // hole of the ring.
  const isLong = String(websiteShare).length >= 4;
  // The legend takes its colours and shares from the same rows that `ringOf` gets.
  return (
    <div className={styles.source}>
      <div className={styles.circle}>
        <div className={`${styles.ring} ${colours.colour}`} style={{ backgroundImage: ringOf(bySource) }} />
        <div className={styles.hole} data-anx-donut-circle="">
          <b className={isLong ? styles.long : undefined} data-anx-donut-pct="">
            {websiteShare}%
          </b>
          <span>{t.anWebsite}</span>
        </div>
      </div>
      <ul className={styles.legend}>
        {bySource.map(({ key, color, pct }) => (
          <li key={key}>
            <span className={colours.swatch} style={{ background: color }} />
            {names[key] ?? key}
            <b>{pct}%</b>
          </li>
        ))}
      </ul>
    </div>
  );
}
