// The first line of a notification, in the drawer and in the archive: its type and its time.
import type { ReactNode } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./NotificationFacts.module.css";
import { NotificationTime } from "./NotificationTime.tsx";
import { notifTypeMeta } from "./notif-types.ts";

/** `children` stand between the two. */
export function NotificationFacts({ n, children }: { n: Notification; children?: ReactNode }) {
  const { lang, t } = useStaff();
  const { label, color } = notifTypeMeta(n.type, lang, t);
  return (
    <span className={styles.facts}>
      <b style={{ color: n.urgent ? "var(--danger)" : color }}>{label}</b>
      {children}
      <NotificationTime iso={n.createdAt} />
    </span>
  );
}

export const FactChip = ({ children }: { children: ReactNode }) => (
  <span className={styles.chip}>{children}</span>
);
