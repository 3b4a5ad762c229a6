// A group of chips. On a phone they stay on one line that scrolls sideways.
import type { ReactNode } from "react";
import styles from "./ChipLine.module.css";

export const ChipLine = ({ children }: { children: ReactNode }) => (
  <div className={styles.line}>{children}</div>
);
