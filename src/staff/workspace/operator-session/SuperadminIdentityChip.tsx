// Shows below a screen's title in whose seat the operator is.
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import styles from "./operator-session.module.css";
import { roleLabel } from "./role-label.ts";

type ChipProps = { seatName?: string; role?: string; isAr: boolean; t: StaffTexts };

export function SuperadminIdentityChip({ seatName, role, isAr, t }: ChipProps) {
  // An empty name counts as missing, so no empty chip is drawn.
  if (!seatName) return null;
  // Without a role this is an empty string, and the dot is left out along with it. "sub_admin"
  // gives "Dr. Zainab · subscription admin" with the English texts.
  const label = roleLabel(role, t);
  return (
    <span className={styles.chip} dir={isAr ? "rtl" : "ltr"} data-superadmin-identity-chip="">
      <Icon name="eye" />
      <b {...AUTO_DIR}>{seatName}</b>
      {label && <span>{` · ${label}`}</span>}
    </span>
  );
}
