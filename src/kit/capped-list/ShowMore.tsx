// The button under a shortened list that shows the rest.
import { Icon } from "../Icon.tsx";
import styles from "./ShowMore.module.css";

const REST = { en: "Show the rest", ar: "عرض الباقي" };

type ShowMoreProps = {
  hidden: number;
  onClick: () => void;
  isAr: boolean;
  /** Instead of "Show the rest". */
  label?: string;
};

export function ShowMore({ hidden, onClick, isAr, label }: ShowMoreProps) {
  if (hidden <= 0) return null;
  return (
    <button type="button" className={styles.more} data-capped-more={hidden} onClick={() => onClick()}>
      {label ?? `${REST[isAr ? "ar" : "en"]} (${hidden})`}
      <Icon name="down" />
    </button>
  );
}
