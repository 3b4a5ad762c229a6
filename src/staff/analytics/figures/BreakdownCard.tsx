// What the revenue comes from, largest first. Rows that the page's filter leaves out are faint.
import type { Share } from "../../../data/records/analytics.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtMoneyParts, fmtQty } from "../../../data/tables/money.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { ShortList } from "../ShortList.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./BreakdownCard.module.css";
import colours from "./colours.module.css";

type BreakdownCardProps = { title: string; rows: Share[] };

export function BreakdownCard({ title, rows }: BreakdownCardProps) {
  const t = useAnalyticsTexts();
  // The 1 keeps the division in `BreakdownRow` sound: without it, no rows would give -Infinity and
  // rows of only 0 would divide by 0. All rows count, also those that `ShortList` doesn't show
  // yet, so the bars keep their lengths when the list is opened.
  const largest = Math.max(1, ...rows.map(({ amount }) => amount));
  return (
    <AnalyticsCard title={title} sub={t.anShareOf}>
      {rows.length === 0 && <p className={styles.empty}>{t.ahNoItems}</p>}
      <ShortList name={title} rows={rows} moreRole="an-breakdown-more">
        {(row) => <BreakdownRow key={row.key} row={row} largest={largest} />}
      </ShortList>
    </AnalyticsCard>
  );
}

function BreakdownRow({ row, largest }: { row: Share; largest: number }) {
  const { lang, isAr } = useStaff();
  const label = inLanguage(row.label, row.labelAr, isAr);
  // The bar's length is a percentage of the largest row, not of the whole revenue; that share is
  // `pct`. With a largest amount of 400, a row of 200 gets 50. A row of 1 would round to 0, so the
  // lower limit of 2 keeps its bar visible.
  const length = Math.max(2, Math.round((row.amount / largest) * 100));
  // A row that the filter leaves out keeps its place, amount and bar, and only gets another style.
  return (
    <li className={`${styles.row} ${row.active ? "" : styles.leftOut}`}>
      <span className={colours.swatch} style={{ background: row.color }} />
      <span className={styles.label} dir="auto" title={label}>
        {label}
      </span>
      <span>
        {joinParts([
          <b key="amount">
            <Money parts={fmtMoneyParts(lang, row.amount)} plain />
          </b>,
          <span key="share" dir={isAr ? "rtl" : "ltr"}>
            {isAr ? `${fmtQty(row.pct, true)}٪` : `${row.pct}%`}
          </span>,
        ])}
      </span>
      <span className={styles.track}>
        <span className={colours.colour} style={{ width: `${length}%`, background: row.color }} />
      </span>
    </li>
  );
}
