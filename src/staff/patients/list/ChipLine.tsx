// A group of chips. On a phone they stay on one line that scrolls sideways.
import type { ReactNode, Ref } from "react";
import styles from "./ChipLine.module.css";

type ChipLineProps = { children: ReactNode; ref?: Ref<HTMLDivElement> };

export const ChipLine = ({ children, ref }: ChipLineProps) => (
  <div ref={ref} className={styles.line}>
    {children}
  </div>
);
