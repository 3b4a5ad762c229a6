/*
 * Draws one material of the stock as a list item: its name, a badge if `isDevice` holds, the
 * Arabic name and notes beneath, and the amount with its unit.
 */
import { memo } from "react";
import type { InventoryItem } from "../../data/records/stock.ts";
import { isDevice, kindLabel } from "../../data/tables/stock-kinds.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./StockRow.module.css";

/**
 * `memo` compares `item` by reference, so a changed material must arrive as a new object: one
 * altered in place would keep its old row.
 */
export const StockRow = memo(({ item }: { item: InventoryItem }) => {
  const { isAr } = useStaff();
  const { name, nameAr, unit, notes, quantity } = item;
  // The second line is left out when both its texts are empty. The quantity has no such condition,
  // so 0 is shown as 0.
  return (
    <li className={styles.row} data-inv-row={item.id}>
      <div className={styles.what}>
        <p className={styles.name}>
          <span {...AUTO_DIR}>{name}</span>
          {isDevice(item) && (
            <span className={styles.device} data-inv-row-device="">
              {kindLabel("device", isAr)}
            </span>
          )}
        </p>
        {(nameAr || notes) && (
          <p className={styles.second} data-inv-row-secondary="">
            {joinParts([nameAr, notes])}
          </p>
        )}
      </div>
      <p className={styles.amount}>
        <strong dir="ltr">{quantity}</strong>
        <span className={styles.unit}>
          <bdi>{unit}</bdi>
        </span>
      </p>
    </li>
  );
});
