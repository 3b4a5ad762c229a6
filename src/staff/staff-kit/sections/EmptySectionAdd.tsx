// The button that adds something to a section. It stands alone where the section is empty.
import type { CSSProperties, Ref } from "react";
import { isPressed } from "../../../kit/is-pressed.ts";
import { rest } from "../../../kit/moved-rows.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import styles from "./EmptySectionAdd.module.css";
import "./tap44.css";

type SectionAddButtonProps = {
  ref?: Ref<HTMLButtonElement>;
  label: string;
  onClick: () => void;
  role?: string;
  /** Puts it at the end of its row. */
  compact?: boolean;
  disabled?: boolean;
  style?: CSSProperties;
};

export function SectionAddButton({
  ref,
  label,
  onClick,
  role,
  compact,
  disabled,
  style,
}: SectionAddButtonProps) {
  return (
    <button
      ref={ref}
      type="button"
      className={compact ? styles.compact : styles.add}
      style={style}
      disabled={disabled}
      data-tap44=""
      data-add-button="1"
      data-role={role}
      aria-label={label}
      onClick={(event) => isSecondPress(event) || onClick()}
    >
      {/* Many devices draw an empty box for the wide sign of the Arabic texts. */}
      {label.replace("＋", "+")}
    </button>
  );
}

type EmptySectionAddProps = Pick<SectionAddButtonProps, "ref" | "label" | "onClick" | "role"> & {
  sectionId?: string;
};

/**
 * The button and the section's records take each other's place, once they are read or when a colleague adds the first one.
 * Somebody may be about to press what stood there.
 */
function restInTurn(alone: HTMLDivElement) {
  const place = alone.parentElement;
  if (!isPressed()) rest(alone);
  return () => {
    if (place && !isPressed()) rest(place);
  };
}

export const EmptySectionAdd = ({ sectionId, ...button }: EmptySectionAddProps) => (
  <div ref={restInTurn} className={styles.alone} data-role="empty-section-add" data-section={sectionId}>
    <SectionAddButton {...button} />
  </div>
);
