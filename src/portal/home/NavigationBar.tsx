// The four pages that are always one press away, at the bottom of the screen.

import { useId } from "react";
import { Icon } from "../../kit/Icon.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import styles from "./NavigationBar.module.css";

export type TabKey = "visits" | "plan" | "chat" | "alerts" | "account";

const ITEMS = [
  { key: "visits", label: "navVisits", name: "upcomingTitle", icon: "calendar" },
  { key: "plan", label: "navPlan", name: "planTitle", icon: "shield" },
  { key: "chat", label: "navChat", name: "askTitle", icon: "speech" },
  { key: "alerts", label: "navAlerts", name: "alertsTitle", icon: "bell" },
] as const;

type NavigationBarProps = {
  t: PortalTexts;
  activeTab: TabKey;
  unreadAlerts: number;
  onSelect: (tab: TabKey) => void;
};

export function NavigationBar({ t, activeTab, unreadAlerts, onSelect }: NavigationBarProps) {
  const badgeId = useId();
  return (
    <nav className={styles.bar} aria-label={t.tabsName} data-portal-nav="">
      {ITEMS.map(({ key, label, name, icon }) => {
        const badge = key === "alerts" ? unreadAlerts : 0;
        return (
          <button
            key={key}
            type="button"
            className={styles.item}
            aria-label={t[name]}
            aria-current={key === activeTab ? "page" : undefined}
            aria-describedby={badge > 0 ? badgeId : undefined}
            data-portal-nav-item={key}
            onClick={() => onSelect(key)}
          >
            <span className={styles.icon}>
              <Icon name={icon} size={22} />
              {badge > 0 && (
                <span id={badgeId} className={styles.badge} data-portal-nav-badge={key}>
                  {badge}
                </span>
              )}
            </span>
            <span className={styles.label}>{t[label]}</span>
          </button>
        );
      })}
    </nav>
  );
}
