// The four pages that are always one press away, at the bottom of the screen.

import { useId } from "react";
import { fmtQty } from "../../data/tables/money.ts";
import { Icon } from "../../kit/Icon.tsx";
import { usePortal } from "../portal-context.ts";
import styles from "./NavigationBar.module.css";

/** For screen readers. */
const COPY = {
  en: { sections: "Patient sections", unread: "Unread" },
  ar: { sections: "أقسام التطبيق", unread: "غير المقروء" },
};

/**
 * `account` is a page without a button in `ITEMS`. While it is open, no button in the bar is
 * marked as the current page.
 */
export type TabKey = "visits" | "plan" | "chat" | "alerts" | "account";

/**
 * `as const` keeps each `label` a literal key of the dictionary, so `t[label]` type-checks, and
 * each `key` can be passed to `onSelect` as a `TabKey`.
 */
const ITEMS = [
  { key: "visits", label: "navVisits", icon: "calendar" },
  { key: "plan", label: "navPlan", icon: "shield" },
  { key: "chat", label: "navChat", icon: "speech" },
  { key: "alerts", label: "navAlerts", icon: "bell" },
] as const;

type NavigationBarProps = {
  activeTab: TabKey;
  /**
   * At zero there is no badge, and the button has no description either.
   */
  unreadAlerts: number;
  onSelect: (tab: TabKey) => void;
};

export function NavigationBar({ activeTab, unreadAlerts, onSelect }: NavigationBarProps) {
  const { t, lang } = usePortal();
  const copy = COPY[lang];
  const badgeId = useId();
  return (
    <nav className={styles.bar} aria-label={copy.sections} data-portal-nav="">
      {ITEMS.map(({ key, label, icon }) => {
        // This is either false or the formatted number. With 2 unread alerts in English, the
        // alerts button gets "2", while the other three get false. As one button at most has a
        // badge, a single `badgeId` is enough for the whole bar.
        const badge = key === "alerts" && unreadAlerts > 0 && fmtQty(unreadAlerts, lang === "ar");
        // The `aria-label` replaces the button's content as its name, so the number in the badge
        // would go unheard. It is therefore given as a description, through an element that may
        // stay `hidden` because `aria-describedby` can still refer to it.
        return (
          <button
            key={key}
            type="button"
            className={styles.item}
            aria-label={t[label]}
            aria-current={key === activeTab ? "page" : undefined}
            aria-describedby={badge ? badgeId : undefined}
            data-portal-nav-item={key}
            onClick={() => onSelect(key)}
          >
            <span className={styles.icon}>
              <Icon name={icon} size={22} />
              {badge && (
                <>
                  <span className={styles.badge} data-portal-nav-badge={key}>
                    {badge}
                  </span>
                  <span id={badgeId} hidden>
                    {copy.unread}: {badge}
                  </span>
                </>
              )}
            </span>
            <span className={styles.label}>{t[label]}</span>
          </button>
        );
      })}
    </nav>
  );
}
