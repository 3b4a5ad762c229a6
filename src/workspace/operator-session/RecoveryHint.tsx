import type { StaffTexts } from "../dictionary/en.ts";
import styles from "./operator-session.module.css";

/** Over the spinner, while the session of the seat that the operator sits in has not loaded. */
export const RecoveryHint = ({ t }: { t: StaffTexts }) => (
  <p role="status" className={styles.hint} data-superadmin-recovery-hint="">
    {t.saRecoveryHint}
  </p>
);
