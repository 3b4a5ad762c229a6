/*
 * Clears the whole list that it is given, once the person has confirmed it. The first button only
 * opens the question; its yes button hands `clear` to the caller's `run`, and the caller's `busy`
 * disables the first button meanwhile. `clear` waits for the number of notifications that are left
 * over and reports either a failure with that number or a success.
 */
import { useRef, useState } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import type { useOneWrite } from "../../../kit/use-one-write.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./ClearAll.module.css";
import { clearAllNotifications } from "./clear-notification.ts";

const COPY = {
  en: {
    cleared: "All notifications cleared",
    left: (count: number, total: number) => `Could not clear ${count} of ${total}`,
  },
  ar: {
    cleared: "تم مسح كل الإشعارات",
    left: (count: number, total: number) => `تعذّر مسح ${count} من ${total}`,
  },
};

type ClearAllProps = {
  /** They are cleared in this order. */
  notifications: Notification[];
  /**
   * Belongs to the caller, so `busy` also covers whatever else the caller runs through the same
   * object.
   */
  clearing: ReturnType<typeof useOneWrite>;
};

export function ClearAll({ notifications, clearing: { busy, run } }: ClearAllProps) {
  const { db, lang, t, removeNotifications, restoreNotifications, showToast, showFailure } = useStaff();
  const [isAsking, ask] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);

  async function clear(): Promise<void> {
    // The question goes before the wait begins, so yes can't be pressed again meanwhile.
    ask(false);
    const total = notifications.length;
    // Works on the list of the render in which yes was pressed: a notification that arrives during
    // the wait is neither cleared nor counted. With 2 of 5 left over, the message says "Could not
    // clear 2 of 5".
    const left = await clearAllNotifications(
      { db, removeNotifications, restoreNotifications },
      notifications,
    );
    if (left > 0) showFailure(COPY[lang].left(left, total));
    else showToast(COPY[lang].cleared);
  }
  function cancel(): void {
    ask(false);
    // The cancel button disappears with the question, and the focus would be lost with it.
    opener.current?.focus();
  }
  return (
    <>
      <button
        ref={opener}
        type="button"
        data-btn="back"
        aria-expanded={isAsking}
        disabled={busy}
        onClick={() => ask(true)}
        data-notif-clear-all=""
      >
        {t.notifClearAll}
      </button>
      {isAsking && (
        <div className={styles.confirm} data-notif-clear-all-confirm="">
          <p>{t.notifClearAllConfirm}</p>
          <button
            type="button"
            className={styles.yes}
            data-btn="solid"
            onClick={() => run(clear)}
            data-notif-clear-all-confirm-btn=""
          >
            {t.notifClearAllYes}
          </button>
          <button type="button" data-btn="danger" onClick={cancel} data-notif-clear-all-cancel="">
            {t.cancel}
          </button>
        </div>
      )}
    </>
  );
}
