// Everything that needs attention, in a window over the home screen.
import { useId } from "react";
import { Layer } from "../../kit/layers/Layer.tsx";
import { useStaff } from "../../staff-context.tsx";
import styles from "./HomeAlertsWindow.module.css";
import { HomeAttentionList, type HomeAttentionListProps } from "./HomeAttentionList.tsx";

/**
 * `onNavigate` is left out because the window sets it itself: following an entry also closes the
 * window.
 */
type HomeAlertsWindowProps = Omit<HomeAttentionListProps, "onNavigate"> & {
  /** Before repeated ones were folded. */
  totalItems: number;
  /**
   * The window keeps no open state, so whoever renders it has to take it away on this call.
   */
  onClose: () => void;
};

/**
 * The line under the title gives both counts. Five items of which three are alike make three
 * groups, with `totalItems` at 5. The remaining props go to the list unchanged.
 */
export function HomeAlertsWindow({ totalItems, onClose, ...list }: HomeAlertsWindowProps) {
  const { t } = useStaff();
  const ledeId = useId();
  return (
    <Layer
      kind="dialog"
      className={styles.panel}
      aria-label={t.homeAlertsWindowTitle}
      aria-describedby={ledeId}
      onClose={onClose}
      data-role="home-alerts-window"
    >
      <header className={styles.head}>
        <div>
          <h2>{t.homeAlertsWindowTitle}</h2>
          <p id={ledeId}>{t.homeAlertsWindowLede(list.groups.length, totalItems)}</p>
        </div>
        <button
          type="button"
          className={styles.close}
          aria-label={t.alertClose}
          title={t.alertClose}
          onClick={onClose}
          data-first-focus=""
          data-role="home-alerts-window-close"
        >
          ×
        </button>
      </header>
      <div className={styles.rows} data-role="home-alerts-window-rows">
        <HomeAttentionList {...list} onNavigate={onClose} />
      </div>
    </Layer>
  );
}
