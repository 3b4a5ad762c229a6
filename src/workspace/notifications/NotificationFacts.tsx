// The first line of a notification, in the drawer and in the archive: what kind it is and when it came.
import type { ReactNode } from "react";
import type { Notification } from "../../data/records/alerts.ts";
import { notifWhen } from "../../data/tables/notif-when.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./NotificationFacts.module.css";
import { notifTypeMeta } from "./notif-types.ts";

/** Between the two stands what else is to be said of it. */
export function NotificationFacts({ n, children }: { n: Notification; children?: ReactNode }) {
  const { isAr, lang, t } = useStaff();
  const { label, color } = notifTypeMeta(n.type, isAr, t);
  const { day, isRecent, time } = notifWhen(lang, n.createdAt);
  return (
    <span className={styles.facts}>
      <b style={{ color: n.urgent ? "var(--danger)" : color }}>{label}</b>
      {children}
      <time dateTime={n.createdAt} data-notif-when="">
        <bdi dir={isRecent ? undefined : "ltr"}>{day}</bdi> · <bdi dir="ltr">{time}</bdi>
      </time>
    </span>
  );
}

export const FactChip = ({ children }: { children: ReactNode }) => (
  <span className={styles.chip}>{children}</span>
);
