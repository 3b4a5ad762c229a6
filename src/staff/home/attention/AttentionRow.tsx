// The frame of a note's or an alert's row. The text always shows; an open row also shows its links.
import type { CSSProperties, ReactNode } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./attention.module.css";

/** What the list passes to each row. */
export type RowState = { isOpen: boolean; onToggle: () => void };

type AttentionRowProps = RowState & {
  kind: "note" | "alert";
  color: string;
  text: ReactNode;
  /** Shown after the text. */
  chips: ReactNode;
  dismiss: ReactNode;
  /** Shown while the row is open. */
  children: ReactNode;
  [mark: `data-${string}`]: unknown;
};

export function AttentionRow(props: AttentionRowProps) {
  const { isOpen, onToggle, kind, color, text, chips, dismiss, children, ...marks } = props;
  const { t } = useStaff();
  return (
    <li
      className={styles.row}
      style={{ "--mark": color } as CSSProperties}
      data-role="home-attn-row"
      data-attn-kind={kind}
      data-attn-open={isOpen ? "1" : "0"}
      {...marks}
    >
      <div className={styles.line}>
        <button
          type="button"
          className={styles.toggle}
          aria-expanded={isOpen}
          title={isOpen ? undefined : t.homeOpenSource}
          onClick={onToggle}
          data-attn-toggle=""
        >
          <i className={styles.dot} />
          <span className={styles.said}>
            {text}
            {chips}
          </span>
        </button>
        {dismiss}
      </div>
      {isOpen && (
        <div ref={openedIntoView} className={styles.actions}>
          {children}
        </div>
      )}
    </li>
  );
}

type OpenButtonProps = {
  label: string;
  onClick: () => void;
  /** The alert's time, where one row has several links. */
  children?: ReactNode;
  [mark: `data-${string}`]: unknown;
};

export const OpenButton = ({ label, onClick, children, ...marks }: OpenButtonProps) => (
  <button type="button" className={styles.open} onClick={onClick} {...marks}>
    <span>
      {label} <Icon name="go" />
    </span>
    {children}
  </button>
);
