// The rows of a card. A phone shows the first four, and a button for all of them.
import { createContext, type ReactNode, useContext, useState } from "react";
import { num } from "../../data/tables/money.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./ShortList.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

const SHOWN_ON_PHONES = 4;

/** The names of the open lists. The page holds them, so that a list is still open after the page has shown a failure. */
export const OpenLists = createContext<Set<string> | null>(null);

type ShortListProps<Row> = {
  /** Tells the lists of the page apart. */
  name: string;
  rows: Row[];
  /** The `data-role` of the button. */
  moreRole: string;
  /** The place of a row that must be among those shown at first. */
  seen?: number;
  /** Each row is an `<li>` with its own key. */
  children: (row: Row, place: number) => ReactNode;
};

export function ShortList<Row>({ name, rows, moreRole, seen = 0, children }: ShortListProps<Row>) {
  const { lang } = useStaff();
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  const openLists = useContext(OpenLists);
  const [isWhole, setWhole] = useState(seen >= SHOWN_ON_PHONES || openLists?.has(name));
  const isLong = isPhone && rows.length > SHOWN_ON_PHONES;
  const toggle = () => {
    setWhole(!isWhole);
    if (isWhole) openLists?.delete(name);
    else openLists?.add(name);
  };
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
          onClick={toggle}
          data-role={moreRole}
        >
          {isWhole ? t.anShowLess : `${t.anShowAll} (${num(lang, rows.length)})`}
        </button>
      )}
    </>
  );
}
