// The head of a card that folds: the title, the number of rows, and whether it is open.

import { type Ref, useId } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { unfoldedIntoView } from "../../../kit/into-view.ts";
import { countPill } from "../../staff-kit/board/board-styles.ts";
import card from "../home-card.module.css";
import styles from "./FoldingHead.module.css";

type FoldingHeadProps = {
  title: string;
  /** Null: nothing is shown. */
  count: number | string | null;
  isOpen: boolean;
  onToggle: () => void;
  ref?: Ref<HTMLButtonElement>;
  "aria-label"?: string;
  /** Shows the number in the colour of danger. */
  isAlarming?: boolean;
  [mark: `data-${string}`]: unknown;
};

const alarmPill = { ...countPill, background: "var(--danger)", color: "var(--on-status)" };

export function FoldingHead(props: FoldingHeadProps) {
  const { title, count, isOpen, onToggle, isAlarming, "aria-label": label, ...marks } = props;
  const countId = useId();
  return (
    <h2 className={card.title}>
      <button
        type="button"
        className={styles.head}
        data-btn="disclosure"
        aria-expanded={isOpen}
        aria-label={label}
        // The label takes the place of all that stands in the button.
        aria-describedby={label && count !== null ? countId : undefined}
        title={label}
        onClick={({ currentTarget }) => {
          onToggle();
          unfoldedIntoView(currentTarget.closest("h2")?.parentElement);
        }}
        {...marks}
      >
        <span>{title}</span>
        {count !== null && (
          <span id={countId} style={isAlarming ? alarmPill : countPill} data-attn-badge={isAlarming}>
            {count}
          </span>
        )}
        <Icon name="fold" />
      </button>
    </h2>
  );
}
