// The title at the top of a screen.
import type { ReactNode } from "react";
import styles from "./ScreenHead.module.css";

type ScreenHeadProps = {
  eyebrow?: string;
  title: string;
  lede?: string | false;
  /** The screen's buttons. They stand at its end, or below it in a narrow window. */
  children?: ReactNode;
};

export const ScreenHead = ({ eyebrow, title, lede, children }: ScreenHeadProps) => (
  <header className={styles.head}>
    <div>
      {eyebrow && <p className={styles.eyebrow}>{eyebrow}</p>}
      <h2>{title}</h2>
      {lede && <p>{lede}</p>}
    </div>
    {children}
  </header>
);
