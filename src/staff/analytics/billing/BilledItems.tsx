// What the clinic has billed for each treatment and drug, the most first.
import { memo } from "react";
import type { BillingItemAggregate } from "../../../data/records/analytics.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { num } from "../../../data/tables/money.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./BilledItems.module.css";
import { BillingAnswer } from "./BillingAnswer.tsx";
import { Dinars } from "./Dinars.tsx";

/**
 * `onRetry` comes from outside and isn't the read's own retry, so the owner decides what else is
 * read again with it.
 */
type BilledItemsProps = { read: Read<BillingItemAggregate[]>; onRetry: () => void };

/**
 * Names both the scrolling section and the table by the heading. It is a fixed id, so this list
 * can stand only once on a page.
 */
const TITLE_ID = "ah-billed-items";

/**
 * The function inside BillingAnswer is called only once there is an answer. An empty list
 * therefore means that nothing was billed, and never that the items are still loading or couldn't
 * be read.
 */
export function BilledItems({ read, onRetry }: BilledItemsProps) {
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  return (
    <section className={styles.items}>
      <header>
        <h3 id={TITLE_ID}>{t.ahItemsTitle}</h3>
        {!isPhone && <p>{t.ahItemsSub}</p>}
      </header>
      <BillingAnswer name="items" read={read} onRetry={onRetry}>
        {(items) =>
          items.length === 0 ? <p className={styles.none}>{t.ahNoItems}</p> : <ItemTable items={items} />
        }
      </BillingAnswer>
    </section>
  );
}

/** A phone has room for three columns. */
const ItemTable = memo(function ItemTable({ items }: { items: BillingItemAggregate[] }) {
  // Drawn again when the list is another one, or when a hook in here reports a change. The rows
  // keep the order of the answer, as nothing is sorted here. Their key joins the kind and the id,
  // so a drug and a service with the same id stay two rows.
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  // The columns left out on a phone, average price and charges, must be the same ones ItemRow
  // leaves out, or the cells would stand under the wrong headings.
  return (
    <section
      className={styles.scroller}
      aria-labelledby={TITLE_ID}
      // A phone may have to scroll it, and there is nothing in it that takes the focus.
      tabIndex={isPhone ? 0 : undefined}
    >
      <table aria-labelledby={TITLE_ID} data-ah-billing-item-table="">
        <thead>
          <tr>
            <th scope="col">{t.ahColItem}</th>
            <th scope="col">{t.ahColRevenue}</th>
            <th scope="col">{t.ahColVolume}</th>
            {!isPhone && <th scope="col">{t.ahColAvgPrice}</th>}
            {!isPhone && <th scope="col">{t.ahColCharges}</th>}
          </tr>
        </thead>
        <tbody>
          {items.map((item) => (
            <ItemRow key={`${item.kind} ${item.catalogId}`} item={item} />
          ))}
        </tbody>
      </table>
    </section>
  );
});

/**
 * Five cells, or three on a phone, in the order of the table's head. The name is a row heading, so
 * that a screen reader can say it with each figure.
 */
function ItemRow({ item }: { item: BillingItemAggregate }) {
  const { lang, isAr } = useStaff();
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  // Any kind other than "drug" is labelled a service. Sums are written out exactly: 1,234,250
  // stays so and isn't shortened to millions.
  return (
    <tr data-ah-billing-item-agg-row="">
      <th scope="row">
        <span {...AUTO_DIR}>{inLanguage(item.name, item.nameAr, isAr)}</span>{" "}
        <small>{item.kind === "drug" ? t.ahKindDrug : t.ahKindService}</small>
      </th>
      <td>
        <strong>
          <Dinars sum={item.revenueIqd} data-ah-billing-item-revenue="" />
        </strong>
      </td>
      <td>{num(lang, item.volume)}</td>
      {!isPhone && (
        <td>
          <Dinars sum={item.avgPriceIqd} />
        </td>
      )}
      {!isPhone && <td>{num(lang, item.chargeCount)}</td>}
    </tr>
  );
}
