// The rows of a card. A phone shows the first four, and a button for all of them.
import { type ReactNode, useState } from "react";
import { num } from "../data/tables/money.ts";
import { usePhoneTier } from "../kit/use-phone-tier.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./ShortList.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

const SHOWN_ON_PHONES = 4;

type ShortListProps<Row> = {
  rows: Row[];
  /** The `data-role` of the button. */
  moreRole: string;
  /** The place of a row that must be among those shown at first. */
  seen?: number;
  /** Each row is an `<li>` with its own key. */
  children: (row: Row) => ReactNode;
};

export function ShortList<Row>({ rows, moreRole, seen = 0, children }: ShortListProps<Row>) {
  const { lang } = useStaff();
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  const [isWhole, showWhole] = useState(seen >= SHOWN_ON_PHONES);
  const isLong = isPhone && rows.length > SHOWN_ON_PHONES;
  return (
    <>
      <ul className={styles.rows}>
        {(isLong && !isWhole ? rows.slice(0, SHOWN_ON_PHONES) : rows).map(children)}
      </ul>
      {isLong && (
        <button
          type="button"
          className={styles.more}
          aria-expanded={isWhole}
          onClick={() => showWhole(!isWhole)}
          data-role={moreRole}
        >
          {isWhole ? t.anShowLess : `${t.anShowAll} (${num(lang, rows.length)})`}
        </button>
      )}
    </>
  );
}
