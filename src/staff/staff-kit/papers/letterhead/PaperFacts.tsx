// What an invoice or a receipt is about, under its masthead: number, date and patient side by side.
import type { ReactNode } from "react";
import styles from "./PaperFacts.module.css";

export const PaperFacts = ({ children }: { children: ReactNode }) => (
  <dl className={styles.facts}>{children}</dl>
);

export const PaperFact = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children}</dd>
  </div>
);
