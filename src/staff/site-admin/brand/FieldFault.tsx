import type { ReactNode } from "react";
import styles from "./FieldFault.module.css";

/** Says under a field why it can't be saved. The field names it in `aria-describedby`. */
export const FieldFault = ({ id, children }: { id: string; children: ReactNode }) => (
  <p id={id} role="status" className={styles.fault}>
    {children}
  </p>
);
