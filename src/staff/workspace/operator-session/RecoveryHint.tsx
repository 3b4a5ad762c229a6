import type { StaffTexts } from "../dictionary/en.ts";
import styles from "./operator-session.module.css";

/** Shows above the spinner while the session of the operator's seat in a clinic is loading. */
export const RecoveryHint = ({ t }: { t: StaffTexts }) => (
  <p role="status" className={styles.hint} data-superadmin-recovery-hint="">
    {t.saRecoveryHint}
  </p>
);
