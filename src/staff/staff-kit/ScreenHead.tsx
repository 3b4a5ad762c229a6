// The title at the top of a screen.
import type { ReactNode } from "react";
import styles from "./ScreenHead.module.css";

type ScreenHeadProps = { eyebrow?: string; title: ReactNode; lede?: string | false };

export const ScreenHead = ({ eyebrow, title, lede }: ScreenHeadProps) => (
  <header className={styles.head}>
    {eyebrow && <p className={styles.eyebrow}>{eyebrow}</p>}
    <h2>{title}</h2>
    {lede && <p>{lede}</p>}
  </header>
);
