// Everything that needs attention, in a window over the home screen.
import { useId } from "react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./HomeAlertsWindow.module.css";
import { HomeAttentionList, type HomeAttentionListProps } from "./HomeAttentionList.tsx";

/**
 * Callers can't pass `onNavigate`, because here it is always `onClose`.
 */
type HomeAlertsWindowProps = Omit<HomeAttentionListProps, "onNavigate"> & {
  /** Counts repeated alerts one by one. */
  totalItems: number;
  /**
   * Called when the layer closes and also when the list reports navigation, so the window doesn't
   * stay over the place a link leads to. The parent must then stop rendering it.
   */
  onClose: () => void;
};

/**
 * Shows each group it is given, without the panel's limit or filter. The lede names both numbers:
 * two groups of one and four alerts give 2 and 5.
 */
export function HomeAlertsWindow({ totalItems, onClose, ...list }: HomeAlertsWindowProps) {
  const { t } = useStaff();
  // Ties the dialog to its lede, so a screen reader can read the numbers as its description.
  const ledeId = useId();
  return (
    <Layer
      kind="dialog"
      className={styles.panel}
      aria-describedby={ledeId}
      onClose={onClose}
      data-role="home-alerts-window"
    >
      <LayerFrame
        title={t.homeAlertsWindowTitle}
        lede={<span id={ledeId}>{t.homeAlertsWindowLede(list.groups.length, totalItems)}</span>}
        close={{
          "aria-label": t.alertClose,
          title: t.alertClose,
          "data-first-focus": "",
          "data-role": "home-alerts-window-close",
        }}
      >
        <div ref={restMovedRows} data-role="home-alerts-window-rows">
          <HomeAttentionList {...list} onNavigate={onClose} />
        </div>
      </LayerFrame>
    </Layer>
  );
}
