// The attention panel: its first rows, and a button that opens all of them in a window. Folded, it still shows colleagues'
// warnings. With one it stands above the day, because on a phone the day is several screens long.

import { useRef, useState } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { unfoldedIntoView } from "../../../kit/into-view.ts";
import { readAttnOpen, writeAttnOpen } from "../../staff-kit/board/attention-open.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import card from "../home-card.module.css";
import styles from "./attention.module.css";
import { warns } from "./attention-items.ts";
import { FoldingHead } from "./FoldingHead.tsx";
import { HomeAlertsWindow } from "./HomeAlertsWindow.tsx";
import { HomeAttentionList, type HomeAttentionListProps } from "./HomeAttentionList.tsx";

/**
 * The limit for the panel only; the window gets the whole list.
 */
const SHOWN = 5;

/**
 * `onNavigate` is left out because the panel has nothing to close when a link is followed. The
 * window supplies its own.
 */
type HomeAlertsStripProps = Omit<HomeAttentionListProps, "onNavigate"> & {
  /** Counts repeated alerts one by one. */
  totalItems: number;
  /**
   * Until it is true the count is taken as 0 and no list is drawn, even if groups are already
   * there.
   */
  loaded: boolean;
};

/**
 * The groups feed two views: a short one here, cut and perhaps filtered, and the full one in the
 * window. Whether the panel is folded and whether the window is open are separate states.
 */
export function HomeAlertsStrip({ totalItems, loaded, ...list }: HomeAlertsStripProps) {
  const { t } = useStaff();
  // Passed without a call, so React reads the stored choice only when the component mounts.
  const [isOpen, setOpen] = useState(readAttnOpen);
  const [isWindowOpen, setWindowOpen] = useState(false);
  const head = useRef<HTMLButtonElement>(null);
  // Counts groups, not alerts: three alerts in one group add 1. At 0 the head shows the unknown
  // mark if the list is unread, otherwise no number.
  const count = loaded ? list.groups.length : 0;
  const first = list.groups.slice(0, SHOWN);
  // The cut comes before the filter. If the second and fourth of the first five warn, the folded
  // panel shows those two; if none does, the rows' container isn't drawn at all.
  const rows = isOpen ? first : first.filter(({ item }) => warns(item));

  // Both calls use the `isOpen` of this render, so the state and the stored choice get the same
  // value.
  const toggle = () => {
    setOpen(!isOpen);
    writeAttnOpen(!isOpen);
  };
  // For the button under the rows, which disappears when the panel folds. Focus moves to the head
  // so that a keyboard user doesn't lose their place, and `preventScroll` leaves the scrolling to
  // `unfoldedIntoView`.
  const closeFromBelow = () => {
    toggle();
    head.current?.focus({ preventScroll: true });
    unfoldedIntoView(head.current);
  };

  // The tail depends on the count while the panel is open: with 4 groups there is none, with 5
  // only the button that folds, with 6 also the one that opens the window.
  return (
    <div
      className={first.some(({ item }) => warns(item)) ? styles.warning : ""}
      data-role="home-alerts-strip"
    >
      <section className={card.card} data-role="home-attn-section" data-attn-open={isOpen ? "1" : "0"}>
        <FoldingHead
          ref={head}
          title={t.m_unread}
          count={count || (list.isUnread ? t.unknownMark : null)}
          isAlarming
          isOpen={isOpen}
          onToggle={toggle}
          aria-label={isOpen ? t.homeHideAlerts : t.homeShowAlerts}
          data-role="home-board-head"
          data-attn-panel-toggle=""
        />
        {(isOpen || rows.length > 0) && (
          <div className={styles.unfolded} data-role="home-attn-rows">
            {loaded && <HomeAttentionList {...list} groups={rows} isUnread={isOpen && list.isUnread} />}
            {isOpen && count >= SHOWN && (
              <div className={styles.tail}>
                {count > SHOWN && (
                  <button
                    type="button"
                    className={styles.more}
                    data-btn="back"
                    aria-haspopup="dialog"
                    onClick={() => setWindowOpen(true)}
                    data-role="home-attn-see-all"
                  >
                    {t.homeSeeAllAlerts(count)}
                  </button>
                )}
                <button
                  type="button"
                  className={styles.more}
                  data-btn="back"
                  aria-label={t.homeHideAlerts}
                  onClick={closeFromBelow}
                  data-attn-collapse-tail=""
                >
                  <Icon name="up" /> {t.homeHideAlerts} ({count})
                </button>
              </div>
            )}
          </div>
        )}
      </section>
      {isWindowOpen && (
        <HomeAlertsWindow {...list} totalItems={totalItems} onClose={() => setWindowOpen(false)} />
      )}
    </div>
  );
}
