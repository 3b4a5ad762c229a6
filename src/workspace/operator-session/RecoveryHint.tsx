import type { StaffTexts } from "../dictionary/en.ts";

/** Over the spinner, while the session of the seat that the operator sits in has not loaded. */
export const RecoveryHint = ({ t }: { t: StaffTexts }) => (
  <p role="status" data-superadmin-recovery-hint="">
    {t.saRecoveryHint}
  </p>
);
