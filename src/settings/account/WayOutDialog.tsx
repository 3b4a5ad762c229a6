// Asks before somebody leaves their account. While that is under way, the dialog can't be closed.
import type { ReactNode } from "react";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import type { Marks } from "../../kit/marks.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./WayOutDialog.module.css";

/**
 * The parent owns the whole course: it sets busy while the request runs and unmounts the dialog
 * afterwards. Nothing in here closes it.
 */
export type WayOutProps = { busy: boolean; onConfirm: () => void; onCancel: () => void };

type WayOutDialogProps = WayOutProps & {
  titleId: string;
  title: string;
  /**
   * Also the name of a class in the stylesheet, so a new tone needs a class of the same name
   * there.
   */
  tone: "warn" | "danger";
  /**
   * The label of the confirm button, not its action. Callers swap it themselves while busy.
   */
  confirm: string;
  /** The marks of the dialog and of its two buttons. */
  marks: { dialog: Marks; confirm: Marks; cancel: Marks };
  children: ReactNode;
};

/**
 * Closing the layer and pressing the back button both end in onCancel, so the parent has one way
 * back to handle. Both buttons are disabled while busy, which keeps a second confirm from
 * starting.
 */
export function WayOutDialog(props: WayOutDialogProps) {
  const { titleId, title, tone, confirm, marks, busy, onConfirm, onCancel, children } = props;
  // The word for cancelling is the same entry for each way out, so a new wording shows in all of
  // them.
  const texts = useSettingsTexts();
  return (
    <Layer
      kind="dialog"
      onClose={onCancel}
      busy={busy}
      className={styles[tone]}
      aria-labelledby={titleId}
      {...marks.dialog}
    >
      <LayerFrame
        title={title}
        close={{ "aria-label": texts.deleteAccountCancel, "data-first-focus": "" }}
        className={styles.body}
        foot={
          <>
            <button
              type="button"
              className={styles.confirm}
              data-btn="solid"
              disabled={busy}
              onClick={onConfirm}
              {...marks.confirm}
            >
              {confirm}
            </button>
            <button type="button" data-btn="back" disabled={busy} onClick={onCancel} {...marks.cancel}>
              {texts.deleteAccountCancel}
            </button>
          </>
        }
      >
        {children}
      </LayerFrame>
    </Layer>
  );
}
