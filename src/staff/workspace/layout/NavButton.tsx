// An entry of the navigation. Entries that this person may not use are hidden, not removed.

import type { ReactNode } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useWaitingRequests } from "../../../shell/services/waiting-requests.ts";
import { SCREENS } from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./NavButton.module.css";
import type { NavItem } from "./nav-items.ts";
import type { Navigation } from "./use-navigation.ts";

const COPY = { en: "The booking requests couldn’t be read", ar: "تعذّرت قراءة طلبات الحجز" };

type NavButtonProps = {
  item: NavItem;
  label: string;
  isActive: boolean;
  navigation: Navigation;
  className?: string;
  /** Replaces the screen's own icon. */
  icon?: ReactNode;
};

/**
 * Pressing down already prefetches the screen and the click then opens it, so loading can begin
 * before the finger or the mouse button is lifted. Both use the same `screen`, which also picks
 * the default icon.
 */
export function NavButton({ item, label, isActive, navigation, className, icon }: NavButtonProps) {
  const { screen, isShown } = item;
  return (
    <button
      type="button"
      className={`${styles.item} ${className}`}
      hidden={!isShown}
      aria-current={isActive ? "page" : undefined}
      onPointerDown={() => navigation.prefetch(screen)}
      onClick={() => navigation.goTo(screen)}
      data-nav={screen}
    >
      <span className={styles.icon} data-nav-icon="">
        {icon ?? <Icon name={SCREENS[screen].icon} size={22} />}
      </span>
      <span className={styles.label} data-nav-label="">
        {label}
      </span>
      {screen === "reservations" && <WaitingBadge />}
    </button>
  );
}

/**
 * Tells three cases apart: 0 shows nothing, a number shows itself, and null, a count that couldn't
 * be read, shows `t.unknownMark` with the text from `COPY` as its name.
 */
function WaitingBadge() {
  const { t, lang } = useStaff();
  const waiting = useWaitingRequests();
  // Compared strictly with 0, because null has to reach the badge. A test such as `!waiting` would
  // also drop null, and a failed read would look like no requests.
  if (waiting === 0) return null;
  return (
    <span
      role="img"
      className={styles.badge}
      aria-label={waiting === null ? COPY[lang] : t.navResWaiting(waiting)}
      data-nav-badge="reservations"
    >
      {waiting ?? t.unknownMark}
    </span>
  );
}
