// A card of the data-security screen: its title, and what can be done.
import { type ReactNode, useEffect, useId, useRef } from "react";
import { watchFocusAgain } from "../../kit/layers/focus-again.ts";
import type { Marks } from "../../kit/marks.ts";
import styles from "./DataCard.module.css";

type DataCardProps = Marks & { title: string; children: ReactNode };

/**
 * The heading's generated id names the section for screen readers, and the marks end up as
 * attributes on that section.
 */
export function DataCard({ title, children, ...marks }: DataCardProps) {
  const titleId = useId();
  const card = useRef<HTMLElement>(null);
  // Starts once per mount. What watchFocusAgain returns becomes the effect's cleanup.
  useEffect(() => (card.current ? watchFocusAgain(card.current) : undefined), []);
  return (
    <section ref={card} className={styles.card} aria-labelledby={titleId} {...marks}>
      <h2 id={titleId}>{title}</h2>
      {children}
    </section>
  );
}
