// Over every page of the home: whose it is, and the clinic's name.

import type { PatientHeader } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { Icon } from "../../kit/Icon.tsx";
import { LangToggle } from "../../kit/LangToggle.tsx";
import { nameInitial } from "../../kit/name-initial.ts";
import { ppBtnText, ppType } from "../look/style-tokens.ts";
import { englishEnabled, usePortal } from "../portal-context.ts";
import styles from "./HomeHeader.module.css";

type HomeHeaderProps = {
  patientLite?: PatientHeader | null;
  /** The account is on the screen. */
  isAccountOpen?: boolean;
  /** Left out as long as there is nothing to open. */
  onOpenAccount?: () => void;
  /**
   * Still called while `isSigningOut`: the button is only `aria-disabled`, which keeps its focus
   * but doesn't stop a press. The caller has to cope with a second one.
   */
  onSignOut: () => void;
  isSigningOut: boolean;
};

/**
 * Without `onOpenAccount` the avatar is a plain span, so neither keyboard nor screen reader meets
 * a button that does nothing.
 */
export function HomeHeader(props: HomeHeaderProps) {
  const { patientLite, isAccountOpen, onOpenAccount, onSignOut, isSigningOut } = props;
  // `brand` may be missing, so the name is read with care. The language switch appears only if the
  // clinic has English enabled.
  const { isAr, t, brand, toggleLang } = usePortal();
  const initial = nameInitial(patientLite?.displayNameAr, patientLite?.displayNameEn, isAr, "");
  // Without a name to take an initial from, such as before the patient's record is there, the icon
  // of a person fills the circle.
  const sign = initial || <Icon name="person" size={22} />;
  // The extra letter spacing is for English only, as Arabic letters are joined and spacing would
  // pull them apart.
  return (
    <header className={styles.header}>
      {onOpenAccount ? (
        <button
          type="button"
          className={styles.avatar}
          aria-label={t.ppAccountTitle}
          aria-current={isAccountOpen ? "page" : undefined}
          data-portal-account-open=""
          onClick={onOpenAccount}
        >
          {sign}
        </button>
      ) : (
        <span className={styles.avatar}>{sign}</span>
      )}
      <div className={styles.clinic}>
        <p className={styles.name}>{inLanguage(brand?.nameEn, brand?.nameAr, isAr)}</p>
        <p style={{ ...ppType.eyebrow(isAr), ...(!isAr && { letterSpacing: "0.06em" }) }}>{t.portalTag}</p>
      </div>
      {englishEnabled(brand) && <LangToggle isAr={isAr} onClick={toggleLang} />}
      <button
        type="button"
        className={styles.signOut}
        style={ppBtnText({ padding: 8, marginInlineEnd: -8 })}
        data-btn="text"
        data-portal-logout=""
        aria-disabled={isSigningOut}
        onClick={onSignOut}
      >
        {t.logout}
      </button>
    </header>
  );
}
