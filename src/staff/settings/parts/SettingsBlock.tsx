// One subject of the settings: its title, what it is for, and what can be set. It is a card of its own, or one of several
// blocks in a card.

import { type ReactNode, useEffect, useId, useRef } from "react";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import { watchFocusAgain } from "../../../kit/layers/focus-again.ts";
import type { Marks } from "../../../kit/marks.ts";
import styles from "./SettingsBlock.module.css";

type SettingsBlockProps = Marks & {
  isCard?: boolean;
  icon?: IconName;
  title: ReactNode;
  /** Beside the title. */
  tag?: ReactNode;
  hint?: ReactNode;
  children?: ReactNode;
};

export function SettingsBlock({ isCard, icon, title, tag, hint, children, ...marks }: SettingsBlockProps) {
  const titleId = useId();
  const block = useRef<HTMLElement>(null);
  useEffect(() => (block.current ? watchFocusAgain(block.current) : undefined), []);
  return (
    <section
      ref={block}
      className={isCard ? `${styles.block} ${styles.card}` : styles.block}
      aria-labelledby={titleId}
      {...marks}
    >
      <header className={styles.head}>
        <h3 id={titleId}>
          {icon && <Icon name={icon} size={22} />}
          {title}
        </h3>
        {tag}
      </header>
      {hint && <p className={styles.hint}>{hint}</p>}
      {children}
    </section>
  );
}
