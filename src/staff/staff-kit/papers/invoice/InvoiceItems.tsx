// The table of what was done and what it costs, in which names and prices can be corrected.
import type { MxItem } from "../../../../data/records/billing.ts";
import { UNTITLED_ITEM } from "../../../../data/tables/invoice-words.ts";
import { fmtIqd, fmtIqdParts, inDinars } from "../../../../data/tables/money.ts";
import { readPrice } from "../../../../data/tables/typed-number.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { DiscountWarning } from "../../ledger/DiscountWarning.tsx";
import { Money } from "../../payments/Money.tsx";
import styles from "./InvoicePaper.module.css";
import type { ItemEdits } from "./use-item-edits.ts";

/**
 * Rows are keyed by the item's id, so a field keeps its focus while its text changes. The printed
 * number is just the place in the list, counted from 1.
 */
export function InvoiceItems({ items, edits }: { items: MxItem[]; edits: ItemEdits }) {
  const { t } = useStaff();
  // Summed from the stored costs, not from what is being typed. Each row takes its own stored cost
  // off again to get the sum of the others: with 10,000, 25,000 and 5,000 dinars the total is
  // 40,000, and the second row hands 15,000 to its DiscountWarning.
  const totalIqd = items.reduce((sum, { cost }) => sum + inDinars(cost), 0);
  return (
    <section>
      <h3 className={styles.heading}>{t.invLines}</h3>
      {items.length === 0 ? (
        <p data-inv-empty="">{t.invNoLines}</p>
      ) : (
        <table className={styles.table} data-inv-table="">
          <thead>
            <tr>
              <th>#</th>
              <th>{t.invItem}</th>
              <th>{t.invAmount}</th>
            </tr>
          </thead>
          <tbody>
            {items.map((item, at) => (
              <Row key={item.id} item={item} position={at + 1} totalIqd={totalIqd} edits={edits} />
            ))}
          </tbody>
        </table>
      )}
    </section>
  );
}

/**
 * `totalIqd` is the sum over all items, including this one.
 */
type RowProps = { item: MxItem; position: number; totalIqd: number; edits: ItemEdits };

/** Under a field lies what the clinic has stored: that is what the browser's own menu would print. */
function Row({ item, position, totalIqd, edits }: RowProps) {
  const { t, lang, isAr } = useStaff();
  // The row keeps no draft of its own. Both fields show `textOf` and report each change through
  // `type`, so what is typed lives in `edits`, where the save and cancel buttons reach it too.
  const { isEditing, textOf, type } = edits;
  // Read anew at each change. It is null when the text gives no price, and then no amount is shown
  // beside the field.
  const price = readPrice(textOf(item, "cost"));
  // Has to have a text for each kind that an item can be of.
  const kinds = { procedure: t.mxProcedures, drug: t.mxDrugs };
  return (
    <tr>
      <td>{position}</td>
      <td>
        {isEditing && (
          <input
            className={styles.field}
            data-sheet-input=""
            data-inv-edit-name={item.id}
            aria-label={t.invItem}
            placeholder={UNTITLED_ITEM[lang]}
            {...AUTO_DIR}
            value={textOf(item, "name")}
            onChange={(event) => type(item, "name", event.target.value)}
          />
        )}
        <span className={styles.stored} {...AUTO_DIR}>
          {item.name || UNTITLED_ITEM[lang]}
        </span>
        <small>{kinds[item.kind]}</small>
      </td>
      <td>
        {isEditing && (
          <input
            className={styles.field}
            data-sheet-input=""
            data-inv-edit-cost={item.id}
            aria-label={t.invAmount}
            inputMode="decimal"
            dir="ltr"
            value={textOf(item, "cost")}
            onChange={(event) => type(item, "cost", event.target.value)}
          />
        )}
        {isEditing && (
          <>
            <strong className={styles.whole} data-print-hide="">
              {price !== null && fmtIqd(inDinars(price), isAr)}
            </strong>
            <DiscountWarning price={price} othersIqd={totalIqd - inDinars(item.cost)} />
          </>
        )}
        <Money className={styles.stored} parts={fmtIqdParts(inDinars(item.cost), isAr)} plain />
      </td>
    </tr>
  );
}
