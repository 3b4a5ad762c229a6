// A chip at the bottom of every staff screen. It shows without a network, while writes wait, and when one of them needs
// attention.
import { useEffect, useRef, useState } from "react";
import type { SyncSnapshot } from "../../../data/offline/sync-status.ts";
import { drain } from "../../../data/offline/writes/drain.ts";
import { refreshDepth } from "../../../data/offline/writes/queue-depth.ts";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { chipBottomOffset, useBottomChrome } from "../../../shell/boot/bottom-chrome.ts";
import { tellMissingPart } from "../../../shell/boot/old-page.ts";
import { useLatePart } from "../../../shell/boot/use-late-part.ts";
import { useOutOfTheWay } from "../layout/use-out-of-the-way.ts";
import { useSyncStatus } from "../reads/use-sync-status.ts";
import { useStaff } from "../staff-context.tsx";
import { SYNC_COPY, type SyncCopy } from "./sync-copy.ts";
import styles from "./sync-status.module.css";

/**
 * The dynamic import keeps the panel's code out of the chip's own bundle until it is asked for.
 * Being outside the component, the function stays the same from one render to the next.
 */
const loadPanel = async () => (await import("./SyncPanel.tsx")).SyncPanel;

export function SyncStatusChip() {
  const staff = useStaff();
  const { lang, closeFailure } = staff;
  const sync = useSyncStatus();
  const isTyping = useKeyboardOpen();
  const { isWide, isLow } = usePhoneTier();
  const hasBarBelow = !isWide && !isLow;
  const chrome = useBottomChrome(hasBarBelow, isTyping);
  const [isOpen, setIsOpen] = useState(false);
  // If the panel can't be loaded, the chip goes back to closed. Otherwise aria-expanded would
  // claim an open panel that isn't there, and the next press would close it instead of trying
  // again.
  const SyncPanel = useLatePart(loadPanel, isOpen, (isOldPage) => {
    setIsOpen(false);
    tellMissingPart(staff, isOldPage, staff.t.staffLoadFailed);
  });
  // Counts the writes that were left from an earlier visit, and sends them.
  useEffect(() => void refreshDepth().then(() => drain()), []);

  const t = SYNC_COPY[lang];
  const { connectivity, disputed, queued, attention, syncing, lastSyncAt } = sync;
  const isOffline = connectivity === "offline";
  // Typing hides the chip even when something needs attention. The open state is kept meanwhile,
  // so an open panel is back once the keyboard has gone.
  const isShown = !isTyping && (isOffline || queued > 0 || attention > 0);
  const place = useRef<HTMLDivElement>(null);
  useOutOfTheWay(place, isShown, "up");
  // The order must match labelOf, or the colour and the words would disagree. "syncing" is also
  // the fallback when nothing waits, but the chip is hidden then.
  const state = attention > 0 ? "attention" : isOffline ? "offline" : "syncing";
  return (
    <div
      ref={place}
      className={styles.place}
      style={{ bottom: chipBottomOffset(chrome, hasBarBelow) }}
      hidden={!isShown}
      data-sync-status=""
      data-sync-online={isOffline ? "0" : "1"}
      data-sync-disputed={disputed ? "1" : "0"}
      data-sync-queued={queued}
      data-sync-attention={attention}
      data-sync-syncing={syncing ? "1" : "0"}
      data-sync-lastsync={lastSyncAt}
      data-sync-visible={isShown ? "1" : "0"}
    >
      {isOpen && SyncPanel && <SyncPanel sync={sync} />}
      <button
        type="button"
        className={`${styles.chip} ${styles[state]}`}
        aria-expanded={isOpen}
        aria-live="polite"
        onClick={() => {
          closeFailure();
          setIsOpen(!isOpen);
        }}
        data-sync-chip=""
      >
        <span data-sync-chip-label="">{labelOf(sync, t)}</span>
      </button>
    </div>
  );
}

/**
 * Attention outranks the rest: offline with 2 waiting and 1 refused gives needAttention(1), and
 * the 2 go unmentioned. Online with nothing waiting yields syncing(0), which nobody sees because
 * the root is hidden in that case.
 */
function labelOf({ connectivity, queued, attention }: SyncSnapshot, t: SyncCopy): string {
  if (attention > 0) return t.needAttention(attention);
  if (connectivity === "online") return t.syncing(queued);
  return queued > 0 ? t.offlineWaiting(queued) : t.offline;
}
