// An amount with its unit. It keeps its order and stays on one line, in Arabic and in English text.
import type { ComponentProps } from "react";
import type { MoneyParts } from "../../../data/tables/money.ts";
import styles from "./Money.module.css";

/** Hebrew, Arabic and related scripts, with their digits and presentation forms. */
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;

type MoneyProps = Omit<ComponentProps<"span">, "children"> & {
  parts: MoneyParts;
  /** The unit looks like the amount, not smaller. */
  plain?: boolean;
  [mark: `data-${string}`]: unknown;
};

export const Money = ({ parts: { amount, unit }, plain = false, className = "", ...rest }: MoneyProps) => (
  <span
    {...rest}
    className={`${styles.money} ${className}`}
    dir={RIGHT_TO_LEFT.test(amount + unit) ? "rtl" : "ltr"}
  >
    {amount}{" "}
    <span data-money-unit="" className={plain ? undefined : styles.unit}>
      {unit}
    </span>
  </span>
);
