// The button that adds something to a section. It stands alone where the section is empty.
import type { CSSProperties } from "react";
import styles from "./EmptySectionAdd.module.css";
import "./tap44.css";

type SectionAddButtonProps = {
  label: string;
  onClick: () => void;
  role?: string;
  /** Puts it at the end of its row. */
  compact?: boolean;
  disabled?: boolean;
  style?: CSSProperties;
};

export function SectionAddButton({ label, onClick, role, compact, disabled, style }: SectionAddButtonProps) {
  return (
    <button
      type="button"
      className={compact ? styles.compact : styles.add}
      style={style}
      disabled={disabled}
      data-tap44=""
      data-add-button="1"
      data-role={role}
      onClick={onClick}
    >
      {label}
    </button>
  );
}

type EmptySectionAddProps = Pick<SectionAddButtonProps, "label" | "onClick" | "role"> & {
  sectionId?: string;
};

export const EmptySectionAdd = ({ sectionId, ...button }: EmptySectionAddProps) => (
  <div className={styles.alone} data-role="empty-section-add" data-section={sectionId}>
    <SectionAddButton {...button} />
  </div>
);
