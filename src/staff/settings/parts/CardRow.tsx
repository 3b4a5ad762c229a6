// A card in one row: an icon on a coloured square, and beside it what a press does.

import type { ReactNode } from "react";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import styles from "./CardRow.module.css";

type CardRowProps = Marks & {
  icon: IconName;
  /** On a corner of the icon. */
  badge?: ReactNode;
  title: string;
  hint: string;
  className?: string;
  onPress: () => void;
  /** At the end of the row. */
  children?: ReactNode;
};

export function CardRow(props: CardRowProps) {
  const { icon, badge, title, hint, className = "", onPress, children, ...marks } = props;
  return (
    <button
      type="button"
      className={`${styles.row} ${className}`}
      onClick={onPress}
      data-btn="card"
      {...marks}
    >
      <span className={styles.icon}>
        <Icon name={icon} size={22} />
        {badge}
      </span>
      <span className={styles.text}>
        <strong>{title}</strong>
        <span>{hint}</span>
      </span>
      {children}
    </button>
  );
}
