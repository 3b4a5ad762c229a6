// The frame of the portal's dialogs. Title, close button and foot stay in view while the rest scrolls.
import type { ReactNode } from "react";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import { ppType } from "../look/style-tokens.ts";
import styles from "./PortalDialog.module.css";

type PortalDialogProps = {
  titleId: string;
  title: string;
  /** What it does can't be taken back: the title says so by its colour. */
  isGrave?: boolean;
  closeLabel: string;
  onClose: () => void;
  /** While something is being sent, nothing closes the dialog. */
  busy: boolean;
  className?: string;
  foot?: ReactNode;
  children: ReactNode;
  [mark: `data-${string}`]: unknown;
};

export function PortalDialog(props: PortalDialogProps) {
  const { titleId, title, isGrave, closeLabel, onClose, busy, className, foot, children, ...marks } = props;
  return (
    <Layer
      kind="dialog"
      aria-labelledby={titleId}
      onClose={onClose}
      busy={busy}
      className={[styles.panel, className].join(" ")}
      {...marks}
    >
      <LayerFrame
        title={<span style={{ ...ppType.h1, color: isGrave ? "var(--danger)" : undefined }}>{title}</span>}
        close={{ "aria-label": closeLabel, "data-btn": "ghost", "data-first-focus": "" }}
        foot={foot}
        className={styles.body}
      >
        {/* What is on its way can't be changed any more. */}
        <div className={styles.content} inert={busy}>
          {children}
        </div>
      </LayerFrame>
    </Layer>
  );
}
