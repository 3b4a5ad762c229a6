// The foot of a dialog that asks: one button does it, the other leaves everything as it is.
import type { MouseEvent } from "react";
import type { Marks } from "../../kit/marks.ts";
import { ppBtnGhost, ppBtnPrimary } from "../look/style-tokens.ts";
import styles from "./TwoButtons.module.css";

type TwoButtonsProps = {
  /** Left out where there is nothing to confirm. */
  yes: string | false | null;
  no: string;
  busy?: boolean;
  /** False while something has to be chosen first. */
  isReady?: boolean;
  /** It can't be taken back. */
  isGrave?: boolean;
  onYes: () => void;
  onNo: (event: MouseEvent) => void;
  /** The first button takes the focus, for a question that comes up in an open dialog. */
  takesFocus?: boolean;
  yesMarks?: Marks;
  noMarks?: Marks;
};

export function TwoButtons(props: TwoButtonsProps) {
  const { yes, no, busy = false, isReady = true, isGrave, onYes, onNo } = props;
  return (
    <div className={styles.buttons}>
      {yes && (
        <button
          type="button"
          className={styles.yes}
          data-btn="solid"
          aria-disabled={busy || !isReady}
          // biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it
          autoFocus={props.takesFocus}
          style={ppBtnPrimary({
            ...(busy && { opacity: 0.7 }),
            ...(isGrave && { background: "var(--danger)" }),
          })}
          onClick={() => busy || !isReady || onYes()}
          {...props.yesMarks}
        >
          {yes}
        </button>
      )}
      <button
        type="button"
        data-btn="ghost"
        aria-disabled={busy || undefined}
        style={ppBtnGhost({ minHeight: 48 })}
        onClick={(event) => busy || onNo(event)}
        {...props.noMarks}
      >
        {no}
      </button>
    </div>
  );
}
