// Asks before somebody leaves their account. While that is under way, the dialog can't be closed.
import type { ReactNode } from "react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./WayOutDialog.module.css";

/**
 * What the caller has to bring: it sets `busy` while its work runs, and closes the dialog itself
 * by no longer rendering it.
 */
export type WayOutProps = { busy: boolean; onConfirm: () => void; onCancel: () => void };

type WayOutDialogProps = WayOutProps & {
  /** Begins the names by which the parts are found, as in "data-delete-account-cancel". */
  name: "signout-all" | "delete-account";
  title: string;
  /**
   * Also the name of a class in the stylesheet, by which `styles[tone]` finds the look. Another
   * tone needs a class of that name.
   */
  tone: "warn" | "danger";
  /**
   * The words on the confirm button. The caller swaps them while `busy`, as the button itself
   * shows no progress.
   */
  confirm: string;
  children: ReactNode;
};

export function WayOutDialog(props: WayOutDialogProps) {
  const { name, title, tone, confirm, busy, onConfirm, onCancel, children } = props;
  const texts = useSettingsTexts();
  // With the name "signout-all", `mark("confirm")` gives `{ "data-signout-all-confirm": "" }`, to
  // be spread onto an element.
  const mark = (part: string) => ({ [`data-${name}-${part}`]: "" });
  // `onCancel` serves both the layer's own closing and the back button. That is why `busy` goes to
  // the layer as well as to the two buttons.
  return (
    <Layer
      kind="dialog"
      onClose={onCancel}
      busy={busy}
      className={styles[tone]}
      aria-labelledby={`staff-${name}-title`}
      {...mark("dialog")}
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
              {...mark("confirm")}
            >
              {confirm}
            </button>
            <button type="button" data-btn="back" disabled={busy} onClick={onCancel} {...mark("cancel")}>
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
