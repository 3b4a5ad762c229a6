/*
 * Wraps its children in a span and passes the tone on as `data-tone`, with one class for all
 * tones.
 */
import type { ReactNode } from "react";
import styles from "./admin-form.module.css";

type PillProps = { tone: "live" | "draft" | "archived"; children: ReactNode };

/** Says whether visitors see a record. */
export const Pill = ({ tone, children }: PillProps) => (
  <span className={styles.pill} data-tone={tone}>
    {children}
  </span>
);
