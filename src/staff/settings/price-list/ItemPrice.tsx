/*
 * Shows a price through Money in the language of the staff, or a text in its place for null; the
 * check is for null itself, so 0 still shows as a price.
 */
import { fmtIqdParts } from "../../../data/tables/money.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ItemPrice.module.css";

/** Null is "not priced yet", and 0 is free. */
export function ItemPrice({ dinars }: { dinars: number | null }) {
  const { t, isAr } = useStaff();
  if (dinars !== null) return <Money className={styles.price} parts={fmtIqdParts(dinars, isAr)} plain />;
  return (
    <em className={styles.unset} data-role="price-unset">
      {t.billCatalogPriceUnset}
    </em>
  );
}
