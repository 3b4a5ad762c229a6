// The buttons that pause a transfer and let it go on, and beside them the one that gives it up.
import type { ReactNode } from "react";
import { canGoOn, isMoving, type TransferProgress } from "./archive/transfer-parts.ts";
import styles from "./TransferButtons.module.css";
import { useDataSecurityTexts } from "./use-data-security-texts.ts";

type TransferButtonsProps = {
  transfer: { progress: TransferProgress; busy: boolean; pause: () => void; resume: () => Promise<void> };
  /** The beginning of the attributes by which the buttons are found. */
  mark: `data-${string}`;
  /** The source no longer has the archive. */
  isGone?: boolean;
  /** The button that gives it up. */
  children: ReactNode;
};

export function TransferButtons({ transfer, mark, isGone = false, children }: TransferButtonsProps) {
  const texts = useDataSecurityTexts();
  const { progress, busy, pause, resume } = transfer;
  return (
    <div className={styles.buttons}>
      {isMoving(progress) && (
        <button type="button" data-btn="back" onClick={pause} {...{ [`${mark}-pause`]: "" }}>
          {texts.dsArchPause}
        </button>
      )}
      {canGoOn(progress) && !isGone && !progress.isSourceDamaged && (
        <button
          type="button"
          data-btn="solid"
          disabled={busy}
          onClick={() => void resume()}
          {...{ [`${mark}-resume`]: "" }}
        >
          {texts.dsArchResume}
        </button>
      )}
      {children}
    </div>
  );
}
