import { fmtIqd, inDinars } from "../../../data/tables/money.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DiscountWarning.module.css";

const COPY = {
  en: { tooMuch: (bill: string) => `This discount is more than the bill (${bill}).` },
  ar: { tooMuch: (bill: string) => `هذا الخصم أكبر من الفاتورة نفسها (${bill}).` },
};

type DiscountWarningProps = {
  /** As it is typed, in thousands; null is no price. */
  price: number | null;
  /** What the other lines of the bill come to. */
  othersIqd: number;
};

/** Stands beside the field of a price. */
export function DiscountWarning({ price, othersIqd }: DiscountWarningProps) {
  const { lang, isAr } = useStaff();
  const isTooMuch = price !== null && price < 0 && othersIqd + inDinars(price) < 0;
  return (
    <span className={styles.warning} aria-live="polite" data-print-hide="">
      {isTooMuch && COPY[lang].tooMuch(fmtIqd(Math.max(0, othersIqd), isAr))}
    </span>
  );
}
