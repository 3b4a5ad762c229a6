// Shows who is signed in, and opens their account.

import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { OwnBadge } from "../account/OwnBadge.tsx";
import type { OwnPhoto } from "../account/use-own-photo.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./AccountButton.module.css";

type AccountButtonProps = { isWide: boolean; photo: OwnPhoto; onClick: () => void };

/**
 * The label replaces the button's own text for screen readers, so the wide form has to repeat the
 * name and the role that it shows. The narrow form shows just the badge and is labelled as the
 * account alone.
 */
export function AccountButton({ isWide, photo, onClick }: AccountButtonProps) {
  const { t, isAr, role, session } = useStaff();
  const { fullName, fullNameAr, avatar } = session.clinician;
  const name = inLanguage(fullName, fullNameAr, isAr);
  // Every role other than receptionist is shown as dentist, so a new role would get that label
  // until it has a case here.
  const seat = role === "receptionist" ? t.roleReceptionist : t.roleDentist;
  return (
    <button
      type="button"
      className={isWide ? styles.wide : styles.account}
      aria-label={isWide ? `${t.account}: ${name} ${seat}` : t.account}
      aria-haspopup="dialog"
      onClick={onClick}
    >
      <OwnBadge
        size={38}
        name={fullName}
        nameAr={fullNameAr}
        avatar={avatar ?? undefined}
        photoUrl={photo.url}
        data-header-avatar-img=""
      />
      {isWide && (
        <>
          <span className={styles.who}>
            <b {...AUTO_DIR}>{name}</b>
            <span>{seat}</span>
          </span>
          <Icon name="down" size={22} />
        </>
      )}
    </button>
  );
}
