// Notices below the header: this device can't store anything, or a new change waits to be sent. The first may hold for
// hours, so it scrolls away with the screen. The other stays in view for its few seconds.

import { useEffect, useRef, useState } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useOutOfTheWay } from "../layout/use-out-of-the-way.ts";
import { useSyncStatus } from "../reads/use-sync-status.ts";
import { useStaff } from "../staff-context.tsx";
import { SYNC_COPY } from "./sync-copy.ts";
import styles from "./sync-status.module.css";

const ANNOUNCED_MS = 6000;

export function OfflineHonestyNotice() {
  const { lang } = useStaff();
  const { storeBlocked, queuedPulse } = useSyncStatus();
  const isWaiting = useAnnounced(queuedPulse);
  const t = SYNC_COPY[lang];
  const box = useRef<HTMLDivElement>(null);
  useOutOfTheWay(box, isWaiting && !storeBlocked, "down");
  if (!storeBlocked && !isWaiting) return null;
  return (
    <div ref={box} className={styles.notices} data-offline-honesty="">
      {storeBlocked && (
        <p role="status" aria-live="polite" className={styles.blocked} data-store-degraded={storeBlocked}>
          <Icon name="warning" /> {t.storeBlocked[storeBlocked]}
        </p>
      )}
      {isWaiting && (
        <p role="status" aria-live="polite" className={styles.waiting} data-offline-queued="">
          <Icon name="clock" /> {t.waiting}
        </p>
      )}
    </div>
  );
}

/** Whether a write was queued in the last seconds. Those from before this was mounted don't count. */
function useAnnounced(pulse: number): boolean {
  const [past, setPast] = useState(pulse);
  useEffect(() => {
    if (pulse === past) return;
    const timer = setTimeout(() => setPast(pulse), ANNOUNCED_MS);
    return () => clearTimeout(timer);
  }, [pulse, past]);
  return pulse !== past;
}
