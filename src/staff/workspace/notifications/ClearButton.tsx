// Clears a notification, or several that say the same. One that is addressed to this person is cleared for everybody,
// any other one only from their own list.

import type { MouseEvent } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../staff-context.tsx";
import { clearNotificationOptimistic } from "./clear-notification.ts";

const NOT_CLEARED = { en: "Could not complete this action", ar: "تعذّر تنفيذ العملية" };

type ClearButtonProps = {
  n: Notification;
  /** All that say the same, `n` included. */
  all?: Notification[];
  className?: string;
  [mark: `data-${string}`]: unknown;
};

export function ClearButton({ n, all = [n], className, ...marks }: ClearButtonProps) {
  const { db, lang, t, session, removeNotifications, restoreNotifications, showFailure } = useStaff();
  const isOwn = n.toStaffId === session.clinician.id;
  const word = isOwn ? (n.type === "arrived" ? t.arrivedGotIt : t.alertClose) : t.alertArchive;
  const label = all.length > 1 ? `${word} (${all.length})` : word;
  const onError = () => showFailure(NOT_CLEARED[lang]);
  const clear = (event: MouseEvent) => {
    if (isSecondPress(event)) return;
    for (const each of all) {
      clearNotificationOptimistic({ db, n: each, removeNotifications, restoreNotifications, onError });
    }
  };
  return (
    <button
      type="button"
      className={className}
      aria-label={label}
      title={label}
      onClick={clear}
      data-week-band-dismiss=""
      data-notif-owner={isOwn ? "1" : "0"}
      {...marks}
    >
      <Icon name="cross" />
    </button>
  );
}
