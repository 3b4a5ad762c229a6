/*
 * Shows one material as a row for reading: its name in the language of the screen, the other name
 * and the notes beneath, and the quantity with its unit. Whatever isn't a disposable also gets a
 * tag with its kind.
 */
import { memo } from "react";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { bucketOf, kindLabel } from "../../../data/tables/stock-kinds.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./StockRow.module.css";
import { nameOf } from "./stock-texts.ts";

export const StockRow = memo(({ item }: { item: InventoryItem }) => {
  const { isAr } = useStaff();
  const { unit, notes, quantity } = item;
  const kind = bucketOf(item);
  const name = nameOf(item, isAr);
  // The name that isn't shown above. If both are the same, nothing is found. If the Arabic one is
  // missing, the missing value itself is found, which counts as no name, so the second line then
  // depends on the notes alone.
  const otherName = [item.name, item.nameAr].find((other) => other !== name);
  return (
    <li className={styles.row} data-inv-row={item.id}>
      <div className={styles.what}>
        <p className={styles.name}>
          <span {...AUTO_DIR}>{name}</span>
          {kind !== "disposable" && (
            <span className={styles.device} data-inv-row-device="">
              {kindLabel(kind, isAr)}
            </span>
          )}
        </p>
        {(otherName || notes) && (
          <p className={styles.second} data-inv-row-secondary="">
            {joinParts([otherName, notes])}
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
